// The main player runs to his target, and casts when it is near enough.
#pragma once

#include "motion/FreeStates.h"

namespace QEND {

class RunToAttackState : public MovingState {
public:
    static void Describe(engine::Type<RunToAttackState>& type);
    RunToAttackState();

    int32_t m_curSkillID = 0;  // waits to be cast; 0 = none

    // Turns the main player to his target.
    void ChooseAttackAim(ActorObj* actorObj, int32_t skillID);

    // Runs whatever the present state is: the skill waits until the target is near.
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    // Returns whether he no longer runs to his target: he was sent elsewhere, or is dead, frightened or transformed.
    // The skill that waits is dropped then.
    bool IsChaseInterrupted() const;
    void Follow(const engine::Vec3& target);
    void GoTo(const engine::Vec3& target);

    engine::Vec3 m_vNavPos;    // the end of the way that it was sent on
    engine::Vec3 m_targetPos;  // where the target was then
    float m_Attackdistance = 0;
};

}  // namespace QEND
