/*
 * Chases the target for a skill that waits, and casts it within range. Enter takes the skill from
 * the actor's casts and sends him off; while enabled, OnFrame decides whether to drop the skill,
 * follow the target or cast. RunsToAttack is the shared switch: once it is cleared, the next
 * OnFrame ends the chase. m_vNavPos tells the path of this chase from one that was ordered
 * elsewhere.
 */
#include "motion/RunToAttackState.h"

#include "actor/ActorCasts.h"
#include "actor/ActorObj.h"
#include "config/SkillConfig.h"
#include "motion/ActorState.h"
#include "motion/IMoveAgent.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float castRangeFactor = 1.5f;  // times the skill's reach
constexpr float samePlaceDistance = 0.1f;
constexpr float minTargetMovement = 0.5f;  // a target that moves less is still where the way leads

}  // namespace

RunToAttackState::RunToAttackState() : MovingState(AS_RUN_TO_ATTACK) {}

void RunToAttackState::Describe(engine::Type<RunToAttackState>& type) {
    type.Base<MovingState>()
        .ScriptOnlyFields<&RunToAttackState::m_curSkillID, &RunToAttackState::m_vNavPos,
                          &RunToAttackState::m_Attackdistance>()
        .Methods<&RunToAttackState::ChooseAttackAim>();
}

void RunToAttackState::Enter() {
    MovingState::Enter();
    m_curSkillID = m_actor->Casts().SkillAfterRun;
    if (m_curSkillID == 0) return;
    ChooseAttackAim(m_actor.Get(), m_curSkillID);
    m_Attackdistance = Column<float>(SkillRow(m_curSkillID), "min_dis");
    m_actor->Casts().RunsToAttack = true;
    m_vNavPos = m_targetPos = {};
    SetEnabled(true);
    // A rooted actor is told to stand, but the chase stays enabled, so OnFrame sends him off once
    // he is free. Without a target, OnFrame drops the skill.
    const ActorObj* target = m_actor->GetAttackObj();
    if (target && !m_actor->IsRooted())
        GoTo(target->GetPosition());
    else
        m_actor->RequestChangeState(AS_STAND);
}

void RunToAttackState::ChooseAttackAim(ActorObj* actorObj, int32_t skillID) {
    const ActorObj* target = actorObj && actorObj->IsMainPlayer() ? actorObj->GetAttackObj() : nullptr;
    if (target && SkillRow(skillID)) actorObj->FaceTo(target->GetPosition());
}

void RunToAttackState::Exit(const StateParameter& next) {
    // A state that runs as well takes over the movement, so it is stopped only for the others.
    if (next.state != AS_RUN && next.state != AS_RUN_TO_ATTACK) m_actor->StopMove(false);
}

void RunToAttackState::OnDisabled() {
    MovingState::OnDisabled();
    m_curSkillID = 0;
    SetEnabled(false);
}

// --- While a skill waits

void RunToAttackState::OnFrame() {
    // Only clears the switch; the next line then ends the chase in the same way as when it was
    // cleared elsewhere.
    if (m_actor && IsChaseInterrupted()) m_actor->Casts().RunsToAttack = false;
    if (!m_actor || !m_actor->Casts().RunsToAttack || m_curSkillID == 0) return SetEnabled(false);
    // The skill goes on waiting while something else holds the character.
    if (m_actor->IsNonControl()) return;
    ActorObj* target = m_actor->GetAttackObj();
    const bool hasTarget = target && m_actor->Casts().IsValidTarget(m_curSkillID, *target);
    // With a reach of 4 he runs on while the target is farther than 6, and casts from there on.
    if (hasTarget &&
        engine::Distance(m_actor->GetPosition(), target->GetPosition()) > m_Attackdistance * castRangeFactor) {
        if (!m_actor->IsRooted()) Follow(target->GetPosition());
        return;
    }
    // Also reached when the target is gone or no longer valid for the skill; then the chase ends
    // without a cast.
    m_actor->Casts().RunsToAttack = false;
    // The id is 0 before Cast begins, so whatever the cast sets off finds no skill waiting here.
    if (hasTarget) m_actor->Casts().Cast(std::exchange(m_curSkillID, 0));
    // Else he would run on into his target.
    if (!m_actor->IsAttacking()) m_actor->StopMove(false);
}

bool RunToAttackState::IsChaseInterrupted() const {
    const ACTOR_STATE state = m_actor->curActorState();
    const auto restPath = m_actor->GetRestPathPos();
    // An empty path does not interrupt: he may have arrived, or found no way.
    return state == AS_DEATH || state == AS_FEAR || state == AS_SHEEP ||
           (!restPath.empty() && restPath.back() != m_vNavPos);
}

void RunToAttackState::Follow(const Vec3& target) {
    bool isOnTheWay = !m_actor->GetRestPathPos().empty() ||
                      IMoveAgent::XZDistance(m_actor->GetPosition(), m_vNavPos) < samePlaceDistance;
    // Measured from where the target was at the last order, so small moves add up: after 0.3 the
    // path is kept, after another 0.3 the same way it is 0.6 and a new one is ordered.
    if (!isOnTheWay || IMoveAgent::XZDistance(target, m_targetPos) > minTargetMovement) GoTo(target);
}

void RunToAttackState::GoTo(const Vec3& target) {
    m_targetPos = target;
    m_actor->MoveToPos(target, false);
    auto restPath = m_actor->GetRestPathPos();
    // The path may end short of the target, so its real end is kept. Without a path his own place
    // is kept, which Follow takes for having arrived; so it does not order a path again each frame
    // until the target moves.
    m_vNavPos = restPath.empty() ? m_actor->GetPosition() : restPath.back();
    // Where no way leads, one waits for the target to come.
    if (restPath.empty()) m_actor->RequestChangeState(AS_STAND);
}

}  // namespace QEND
