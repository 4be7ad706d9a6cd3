// What all have in common who can be led by a story: players, pets and the people of a map. All but pets come back to
// life.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class PersonObj : public ActorObj {
public:
    static constexpr float usualSpeed = 4;  // until somebody tells another one

    static void Describe(engine::Type<PersonObj>& type);

    int32_t LoadIndex = 0;  // for scripts

    // Led by a story: it runs or stands, and does nothing else by itself.
    bool NavGate() const { return m_bNavGate; }
    void SetNavGate(bool led);
    // What decides for it, if its body brings that along.
    engine::Ref<engine::BehaviorAgent> PlayerAgent();
    void InitPlayerPVPAgent();
    bool NeedAIMode() const { return false; }

    // Walks over the navigation mesh from now on, and the server hears nothing of it.
    void setAutoMove();
    void InitAutoMove();
    void AutoCancelTarget();

    // Alive again: if it may, and in any case.
    virtual void DoRevive();
    void ForceToRevive() override;

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void NavigateTo(const engine::Vec3& pos) override;

protected:
    bool m_bNavGate = false;
};

}  // namespace QEND
