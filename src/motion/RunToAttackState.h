// The main player runs to his target, and casts when it is near enough.
#pragma once

#include "motion/ActorStates.h"

namespace QEND {

class RunToAttackState : public MovingState {
public:
    static void Describe(engine::Type<RunToAttackState>& type);
    RunToAttackState() : MovingState(AS_RUN_TO_ATTACK) {}

    int32_t m_curSkillID = 0;  // waits to be cast; 0 = none

    // The main player turns to his target.
    void ChooseAttackAim(ActorObj* actorObj, int32_t skillID);

    // Whatever the present state is: the skill waits until the target is near.
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    void GoTo(const engine::Vec3& point);

    engine::Ref<engine::SceneObject> m_actorObject;  // the character's own, while a skill waits
    engine::Vec3 m_vNavPos;                          // where it is sent to
    float m_Attackdistance = 0;
};

}  // namespace QEND
