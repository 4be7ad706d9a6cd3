/*
 * Turns the server's messages into a walk. Moves and stops go through OnSynchronize, which sets
 * the goal, the direction and the speed factor, and UpdateImpl steps towards the goal until it
 * lies within one step. `status` is what the agent does now, m_serverStatus what the server still
 * wants. Where the first is stopped and the second is not, OnFrame calls ResumeWalk to take up the
 * walk again.
 */
#include "motion/ServerMoveAgent.h"

#include <algorithm>

#include "actor/ActorObj.h"
#include "motion/MoveDispatcher.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;

constexpr float defaultSpeedFactor = 1.1f;
// Squared, so a shift of about 0.03 units is enough to aim anew.
constexpr float squaredDriftLimit = 0.001f;
constexpr float catchUpSpeedFactor = 1.5f;
constexpr float nearGoalDistance = 0.1f;

}  // namespace

void ServerMoveAgent::Describe(engine::Type<ServerMoveAgent>& type) {
    using Self = ServerMoveAgent;
    type.Base<IMoveAgent>()
        .Constant("MaxSmoothSpeedTimes", MaxSmoothSpeedTimes)
        .ScriptOnlyFields<&Self::destination, &Self::moveDirection, &Self::lastPosition, &Self::yaw>()
        .Methods<&Self::OnMoveTo, &Self::OnMonsterMoveTo, &Self::OnMoveStop, &Self::OnChangeDir>();
}

void ServerMoveAgent::DoInit(ActorObj* actor) {
    IMoveAgent::DoInit(actor);
    // Must come before m_id changes, as the handler is registered under the old id. With a null
    // actor it ends there, and no messages come any more.
    MoveDispatcher::Instance().RemoveHandler(m_id, *this);
    if (!actor) return;
    m_id = actor->ServerID;
    MoveDispatcher::Instance().AddMoveHandler(m_id, *this);
}

void ServerMoveAgent::OnDisabled() {
    status = m_serverStatus = MoveStatus::Stopped;
    MoveDispatcher::Instance().RemoveHandler(m_id, *this);
}

// --- Messages of the server

void ServerMoveAgent::OnMoveTo(const Vec2& from, const Vec2& to) {
    OnSynchronize(to, engine::Distance(from, to), MoveStatus::Running);
}

void ServerMoveAgent::OnMonsterMoveTo(const Vec2& to) {
    if (actorObj && !actorObj->IsDeath()) OnSynchronize(to, 0, MoveStatus::Running);
}

// The distance passed on is what he walks in two sync periods. If he is four periods' way behind,
// the factor becomes 2, and he is there after about two.
void ServerMoveAgent::OnMoveStop(const Vec2& stopPos, float stopDir) {
    // On the server the character stands there already, so it hurries if that is far.
    OnSynchronize(stopPos, GetSpeed() * 2 * SyncPeriod, MoveStatus::PrepareStop);
    yaw = stopDir;
}

void ServerMoveAgent::OnChangeDir(float dir) {
    Vec3 angles = GetTransform().Angles();
    angles.y = engine::ToDegrees(dir);
    GetTransform().SetAngles(angles);
    // He may still be on his way to an earlier stop, and looks this way there, too.
    yaw = dir;
}

void ServerMoveAgent::SetExpectedPosition(const Vec2& position) {
    destination = {position.x, 0, position.y};
    // Keeps the way he looks now, so that he turns back to it if he has to walk to this place.
    yaw = engine::ToRadians(GetTransform().Angles().y);
    m_serverStatus = MoveStatus::PrepareStop;
    // Stopped here but not in m_serverStatus is the pair that OnFrame looks for. So ResumeWalk
    // checks the place and sends him there if he ends up elsewhere.
    status = MoveStatus::Stopped;
}

void ServerMoveAgent::SetServerPosition(const Vec2& position) {
    IMoveAgent::SetServerPosition(position);
    // Drops the pending walk, else ResumeWalk would lead him back to the old destination.
    m_serverStatus = MoveStatus::Stopped;
}

void ServerMoveAgent::OnSynchronize(const Vec2& to, float distance, MoveStatus state) {
    ApplyStatus(state);
    m_serverStatus = state;
    destination = {to.x, 0, to.y};
    UpdateMoveDirection();
    // lastPosition is up to date only because UpdateMoveDirection has just run.
    const float distanceLeft = XZDistance(lastPosition, destination);
    // If the server has 2 to go and he has 5, the factor is 2.5. With 2 left it would be 1 and is
    // raised to 1.1; with 10 left it would be 5 and is cut to 3.
    m_speedFactor = distance > 0 ? std::clamp(distanceLeft / distance, defaultSpeedFactor, MaxSmoothSpeedTimes)
                                 : defaultSpeedFactor;
    if (state == MoveStatus::Running) FaceTo(destination);
}

// --- The walk

void ServerMoveAgent::UpdateMoveDirection() {
    lastPosition = GetTransform().Position();
    moveDirection = engine::Unit(Vec3{destination.x - lastPosition.x, 0, destination.z - lastPosition.z});
}

void ServerMoveAgent::ResumeWalk() {
    const MoveStatus wanted = m_serverStatus;
    if (actorObj->IsDeath() || XZDistance(GetTransform().Position(), destination) < nearGoalDistance) {
        m_serverStatus = MoveStatus::Stopped;
    } else if (actorObj->IsStanding()) {
        ApplyStatus(wanted);
        UpdateMoveDirection();
        m_speedFactor = catchUpSpeedFactor;
        FaceTo(destination);
    }
}

void ServerMoveAgent::OnFrame() {
    if (status == MoveStatus::Stopped && m_serverStatus != MoveStatus::Stopped && actorObj) ResumeWalk();
    IMoveAgent::OnFrame();
}

void ServerMoveAgent::UpdateImpl(float deltaTime) {
    if (!actorObj || actorObj->IsDeath()) return;
    if (!actorObj->IsRunning()) actorObj->Run();
    Vec3 position = GetTransform().Position();
    // A blow or a skill may have moved it.
    if (engine::SquaredLength(position - lastPosition) > squaredDriftLimit) UpdateMoveDirection();
    const float step = GetSpeed() * m_speedFactor * deltaTime;
    // Within one step he is put on the goal, else he would overshoot it. At speed 5, factor 1.1
    // and 0.02 s the step is 0.11, so with 0.1 left he arrives.
    const bool arrives = XZDistanceSqr(position, destination) <= step * step;
    position = arrives ? Vec3{destination.x, position.y, destination.z} : position + moveDirection * step;
    PlaceOnGround(position);
    // Read back after PlaceOnGround, so that a height set there does not count as drift in the
    // next frame.
    lastPosition = GetTransform().Position();
    if (!arrives) return;
    // Cleared along with the stop, else the next OnFrame would find a walk to resume.
    m_serverStatus = MoveStatus::Stopped;
    if (status == MoveStatus::PrepareStop) OnChangeDir(yaw);
    Stop();
}

}  // namespace QEND
