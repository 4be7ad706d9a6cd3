// The automatic fight of the main player: it drinks potions when his health is low, and attacks one enemy after the
// other. It pauses while the player acts himself.
#pragma once

#include "combat/AutoAIConfig.h"
#include "combat/AutoActions.h"
#include "core/EventMgr.h"

namespace QEND {

class AutoAIMgr : public engine::Component {
public:
    static void Describe(engine::Type<AutoAIMgr>& type);

    bool AutoFight() const { return m_AutoFight; }
    // Raises GE_AUTO_FIGHT, but only if the value changes.
    void SetAutoFight(bool fight) { ChangeAutoFight(fight, 0); }
    // Like SetAutoFight, but GE_AUTO_FIGHT gives 100 as the reason: the player transforms. For scripts.
    void MoorPhSetAuto(bool value) { ChangeAutoFight(value, 100); }
    // Begins a fight against those who attack the player; it ends when none of them is left. Does nothing while an
    // automatic fight runs.
    void StartStrikingBack();
    bool StrikesBack() const { return m_strikesBack; }
    void NoteNoAttackersLeft() { m_noAttackersLeft = true; }
    // Pauses the automatic fight while the player steers, a film plays or a script wants it. `SuspendDelay` seconds
    // after the last of these it begins anew; a fight that only struck back ends instead.
    enum PauseReason : uint8_t { Steering = 1, Film = 2, Scripts = 4 };
    void SetPaused(PauseReason reason, bool paused);
    bool IsSuspend() const { return m_pauseReasons != 0; }
    void SetPausedByScripts(bool paused) { SetPaused(Scripts, paused); }
    bool IsPausedByFilm() const { return (m_pauseReasons & Film) != 0; }
    // Interrupts the automatic fight because the player has tapped something. It begins anew `SuspendDelay` seconds
    // after he has walked there.
    void GiveWay();

    // Returns when the player last did something in the world himself, by touch or keys: seconds of real time since the
    // start. Actions in windows don't count.
    float LastOPTime() const { return m_LastOPTime; }
    void NotePlayerInputTime();
    static bool IsTouching();

    // The options of the present role.
    const engine::Ptr<AutoAI::AutoAIConfig>& Config();
    void ReloadConfig();

    void OnCreated() override;
    // Updates the fight after the skills that end in this frame have ended, so that the next blow needs no further
    // frame.
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    static engine::Ptr<AutoAI::Action> CreateBehaviorTree();
    void ChangeAutoFight(bool fight, int32_t reason);
    void SetFightAndRaiseEvent(bool fight, int32_t reason);
    void StartFightBehavior();
    void OnPlayerTap(GameEvent, EventParameter*) { GiveWay(); }

    engine::Ptr<AutoAI::AutoAIConfig> m_Config;
    engine::Ptr<AutoAI::Action> m_FightBehavior;
    bool m_AutoFight = false;
    bool m_strikesBack = false;
    bool m_noAttackersLeft = false;  // none of those is left who attack the player
    uint8_t m_pauseReasons = 0;
    float m_SuspendDelayCount = 0;
    float m_LastOPTime = 0;
};

}  // namespace QEND
