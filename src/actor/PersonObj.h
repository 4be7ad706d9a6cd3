// The base of all characters that a story can lead: players, pets and NPCs. All but pets can come back to life.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class PersonObj : public ActorObj {
public:
    static constexpr float defaultSpeed = 4;  // units a second, until another speed is set

    static void Describe(engine::Type<PersonObj>& type);

    int32_t LoadIndex = 0;  // for scripts

    // Whether a story leads the character: it runs or stands then, and does nothing else by itself.
    bool NavGate() const { return m_bNavGate; }
    // Also plays the clip for running or for standing. NavigateTo makes the character walk.
    void SetScriptedWalk(bool isScriptedWalk);
    // Returns the BehaviorAgent on its body, which decides what it does by itself; null without one.
    engine::Ref<engine::BehaviorAgent> PlayerAgent();
    void InitPlayerPVPAgent();
    bool NeedAIMode() const { return false; }

    // Makes the character walk over the navigation mesh from now on. The server hears nothing of that.
    void setAutoMove();
    void InitAutoMove();
    void AutoCancelTarget();

    // DoRevive brings the character back to life if its present state allows that, ForceToRevive in any case.
    virtual void DoRevive();
    void ForceToRevive() override;

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void NavigateTo(const engine::Vec3& pos) override;

protected:
    bool m_bNavGate = false;
};

}  // namespace QEND
