/*
 * Two ways to walk a monster along the navigation mesh. MonsterMove lets the agent do the walking:
 * MovePos sets the goal, a scheduled BeginRun then lets OnFrame watch progress, and Stop ends the
 * walk. MonsterMoveEx only asks the agent for the corners and moves the transform itself, one leg
 * at a time. Both raise GE_ACTOR_MOVE_BEGIN when they set out and GE_ACTOR_MOVE_END on arrival.
 */
#include "motion/MonsterMove.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float monsterArrivalDistance = 0.01f;
constexpr float legSpeed = 2;

}  // namespace

// --- By the agent

void MonsterMove::Describe(engine::Type<MonsterMove>& type) {
    type.Base<IMove>().ScriptOnlyFields<&MonsterMove::m_dstPos>().Methods<&MonsterMove::BeginRun>();
}

void MonsterMove::OnCreated() { SetUpAgent(6, 20); }

void MonsterMove::Init() {
    SetUpAgent(6, 20);
    m_agent->SetEnabled(false);
    m_isRuning = false;
    fRemainPath = 0;
    m_ActorBase = GetComponent<ActorObj>();
    if (m_ActorBase) SetSpeed(m_ActorBase->GetSpeed());
}

// Without a running agent nothing can be asked, so the answer is yes.
bool MonsterMove::CanArrived(const Vec3& pos) { return !m_agent || !m_agent->Running() || !m_agent->Obstructed(pos); }

void MonsterMove::MovePos(const Vec3& pos) {
    if (!CoreEntry::GameStart() || !m_agent) return;
    m_agent->SetEnabled(true);
    m_agent->SetDestination(pos);
    m_dstPos = pos;
    // Until BeginRun sets this again, OnFrame neither looks for arrival nor for a stuck monster,
    // so a distance from before this order cannot end the new walk.
    m_isRuning = false;
    RaiseMoveEvent(GE_ACTOR_MOVE_BEGIN);
    Schedule<&MonsterMove::BeginRun>(0.01);
}

void MonsterMove::BeginRun() {
    // Scripts can call this too; a call that is still pending is then dropped.
    CancelScheduled<&MonsterMove::BeginRun>();
    m_isRuning = true;
}

void MonsterMove::Stop(bool isSendEvent) {
    // A BeginRun still pending would otherwise set m_isRuning again after the stop.
    CancelScheduled<&MonsterMove::BeginRun>();
    m_isRuning = false;
    SetAgentEnable(false);
    if (isSendEvent) RaiseMoveEvent(GE_ACTOR_MOVE_END);
}

void MonsterMove::OnDisabled() { Stop(false); }

void MonsterMove::SetSpeed(float speed) {
    if (m_agent) m_agent->speed = speed;
}

void MonsterMove::OnFrame() {
    if (!m_agent || !m_agent->Running()) return;
    if (m_ActorBase && m_ActorBase->IsDeath()) return Stop(true);
    if (FrameTime() == 0) return;  // nobody is stuck while the clock stands
    if (!m_isRuning || !m_agent->PathComplete() || (m_ActorBase && m_ActorBase->m_bFlee)) return;
    if (std::abs(fRemainPath - m_agent->RemainingDistance()) < 0.0001f) {
        // The monster is stuck: it takes a step aside.
        const Vec3 position = GetTransform().Position();
        const Vec3 ahead = engine::Unit(m_agent->Destination() - position);
        m_agent->SetDestination(position + engine::FromAngleAxis(90, engine::axis::Up) * ahead * 0.5f);
    }
    if (m_agent->RemainingDistance() <= monsterArrivalDistance) return Stop(true);
    fRemainPath = m_agent->RemainingDistance();
}

// --- By itself

void MonsterMoveEx::Describe(engine::Type<MonsterMoveEx>& type) {
    type.Base<IMove>().ScriptOnlyFields<&MonsterMoveEx::m_listPath>();
}

void MonsterMoveEx::OnCreated() {
    m_agent = GetComponent<engine::NavigationAgent>();
    SetAgentEnable(true);
}

void MonsterMoveEx::MovePos(const Vec3& pos) {
    if (!CoreEntry::GameStart() || !m_agent) return;
    m_listPath = m_agent->FindPath(pos);
    SetAgentEnable(false);
    // A leg needs two corners. With fewer, nothing moves and no event is raised.
    m_isRuning = m_listPath.size() >= 2;
    if (!m_isRuning) return;
    m_startTime = GameTime();
    RaiseMoveEvent(GE_ACTOR_MOVE_BEGIN);
}

void MonsterMoveEx::OnDisabled() {
    m_isRuning = false;
    m_listPath.clear();
}

void MonsterMoveEx::OnFrame() {
    if (!m_isRuning) return;
    const Vec3 from = m_listPath[0], to = m_listPath[1];
    // A leg of 3 units takes 1.5 seconds, so after 0.75 seconds he is halfway.
    const float legSeconds = engine::Distance(from, to) / legSpeed;
    const auto time = static_cast<float>(GameTime() - m_startTime);
    // Two equal corners give a leg of no length; going straight to its end avoids a division by
    // zero.
    const Vec3 position = legSeconds > 0 ? engine::Lerp(from, to, time / legSeconds) : to;
    GetTransform().SetPosition(position);
    // Looks at the corner from his own height, so that he does not tilt on slopes.
    GetTransform().LookAt({to.x, position.y, to.z});
    if (engine::Distance(position, to) > monsterArrivalDistance) return;
    // The corner just reached becomes the start of the next leg. With A, B, C the list shrinks to
    // B, C and he goes on; then only C is left and the walk ends.
    m_listPath.erase(m_listPath.begin());
    m_startTime = GameTime();
    if (m_listPath.size() >= 2) return;
    m_listPath.clear();
    m_isRuning = false;
    RaiseMoveEvent(GE_ACTOR_MOVE_END);
}

}  // namespace QEND
