#include "motion/RunToAttackState.h"

#include "actor/ActorCasts.h"
#include "actor/ActorObj.h"
#include "config/SkillConfig.h"
#include "motion/ActorState.h"
#include "motion/IMoveAgent.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float nearEnough = 1.5f;  // times the skill's reach
constexpr float samePlace = 0.1f;
constexpr float farther = 0.5f;  // a target that moves less is still where the way leads

}  // namespace

RunToAttackState::RunToAttackState() : MovingState(AS_RUN_TO_ATTACK) {}

void RunToAttackState::Describe(engine::Type<RunToAttackState>& type) {
    type.Base<MovingState>()
        .States<&RunToAttackState::m_curSkillID, &RunToAttackState::m_vNavPos, &RunToAttackState::m_Attackdistance>()
        .Methods<&RunToAttackState::ChooseAttackAim>();
}

void RunToAttackState::Enter() {
    MovingState::Enter();
    m_curSkillID = m_actor->Casts().RunsFor;
    if (m_curSkillID == 0) return;
    ChooseAttackAim(m_actor.Get(), m_curSkillID);
    m_Attackdistance = Column<float>(SkillRow(m_curSkillID), "min_dis");
    m_actor->Casts().RunsToAttack = true;
    m_vNavPos = m_targetPos = {};
    SetEnabled(true);
    engine::Ref<ActorObj> target = m_actor->m_SelectTargetObject;
    if (!MayRun())
        m_actor->RequestChangeState(AS_STAND);
    else if (target)
        GoTo(target->GetPosition());
}

void RunToAttackState::ChooseAttackAim(ActorObj* actorObj, int32_t skillID) {
    if (!actorObj || !actorObj->IsMainPlayer() || !actorObj->m_SelectTargetObject || !SkillRow(skillID)) return;
    actorObj->FaceTo(actorObj->m_SelectTargetObject->GetPosition());
}

void RunToAttackState::Exit(const StateParameter& next) {
    if (next.state != AS_RUN && next.state != AS_RUN_TO_ATTACK) m_actor->StopMove(false);
}

void RunToAttackState::OnDisabled() {
    MovingState::OnDisabled();
    m_curSkillID = 0;
    SetEnabled(false);
}

// --- While a skill waits

void RunToAttackState::OnFrame() {
    if (m_actor && m_actor->IsDeath()) m_actor->Casts().RunsToAttack = false;
    if (!m_actor || !m_actor->Casts().RunsToAttack || m_curSkillID == 0) return SetEnabled(false);
    engine::Ref<ActorObj> target = m_actor->m_SelectTargetObject;
    // It goes on waiting while something else has the character in its power.
    if (!target || m_actor->IsNonControl()) return;
    if (engine::Distance(m_actor->GetPosition(), target->GetPosition()) > m_Attackdistance * nearEnough) {
        if (MayRun()) Follow(target->GetPosition());
        return;
    }
    m_actor->Casts().Cast(std::exchange(m_curSkillID, 0));
}

bool RunToAttackState::MayRun() const { return m_actor->TestCanDo(StateParameter(AS_RUN)); }

void RunToAttackState::Follow(const Vec3& target) {
    auto way = m_actor->GetRestPathPos();
    if (!way.empty() && way.back() != m_vNavPos) {
        // Somebody has sent the player elsewhere.
        m_actor->Casts().RunsToAttack = false;
        return;
    }
    bool goesOn = !way.empty() || IMoveAgent::XZDistance(m_actor->GetPosition(), m_vNavPos) < samePlace;
    if (!goesOn || IMoveAgent::XZDistance(target, m_targetPos) > farther) GoTo(target);
}

void RunToAttackState::GoTo(const Vec3& target) {
    m_targetPos = target;
    m_actor->MoveToPos(target, false);
    auto way = m_actor->GetRestPathPos();
    m_vNavPos = way.empty() ? m_actor->GetPosition() : way.back();
    // Where no way leads, one waits for the target to come.
    if (way.empty()) m_actor->RequestChangeState(AS_STAND);
}

}  // namespace QEND
