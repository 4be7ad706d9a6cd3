// Fights for the main player while he lets it: drinks when he is low, and goes from one enemy to the next. What he does
// himself goes first.
#pragma once

#include "combat/AutoAIConfig.h"
#include "combat/AutoActions.h"
#include "core/EventMgr.h"

namespace QEND {

class AutoAIMgr : public engine::Component {
public:
    static void Describe(engine::Type<AutoAIMgr>& type);

    bool AutoFight() const { return m_AutoFight; }
    // Tells the game only when it changes.
    void SetAutoFight(bool fight) { Choose(fight, 0); }
    // The same for a player who changes into something else; for scripts.
    void MoorPhSetAuto(bool value) { Choose(value, 100); }
    // Only against those who attack the player, until none of them is left.
    void StrikeBack();
    bool StrikesBack() const { return m_strikesBack; }
    void NoteNobodyLeft() { m_nobodyLeft = true; }
    // Holds the fight while the player steers himself or a film plays; each has a hold of his own. It starts afresh, a
    // moment after the last one.
    enum Holder : uint8_t { Steering = 1, Film = 2, Scripts = 4 };
    void Hold(Holder who, bool holds);
    bool IsSuspend() const { return m_holders != 0; }
    void SetIsSuspend(bool suspend) { Hold(Scripts, suspend); }
    bool WatchesFilm() const { return (m_holders & Film) != 0; }
    // The same for what he has tapped: the fight waits until he has walked there, and a moment longer.
    void GiveWay();

    // When the player did something in the world himself last, with a finger or with keys, in real time since the
    // start. What he does in a window leaves the fight to the game.
    float LastOPTime() const { return m_LastOPTime; }
    void NoteOperation();
    static bool IsTouching();

    // The options of the present role.
    const engine::Ptr<AutoAI::AutoAIConfig>& Config();
    void ReloadConfig();

    void OnCreated() override;
    // Once the skills of the frame have ended: the next blow doesn't wait for another one.
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    static engine::Ptr<AutoAI::Action> CreateBehaviorTree();
    void Choose(bool fight, int32_t reason);
    void Switch(bool fight, int32_t reason);
    void Begin();
    void OnOwnAction(GameEvent, EventParameter*) { GiveWay(); }

    engine::Ptr<AutoAI::AutoAIConfig> m_Config;
    engine::Ptr<AutoAI::Action> m_FightBehavior;
    bool m_AutoFight = false;
    bool m_strikesBack = false;
    bool m_nobodyLeft = false;  // who attacks the player
    uint8_t m_holders = 0;
    float m_SuspendDelayCount = 0;
    float m_LastOPTime = 0;
};

}  // namespace QEND
