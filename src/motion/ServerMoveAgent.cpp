#include "motion/ServerMoveAgent.h"

#include <algorithm>

#include "actor/ActorObj.h"
#include "motion/MoveDispatcher.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;

constexpr float usualHaste = 1.1f;
constexpr float movedAside = 0.001f;  // squared
constexpr float latecomersHaste = 1.5f;
constexpr float there = 0.1f;

}  // namespace

void ServerMoveAgent::Describe(engine::Type<ServerMoveAgent>& type) {
    using Self = ServerMoveAgent;
    type.Base<IMoveAgent>()
        .Constant("MaxSmoothSpeedTimes", MaxSmoothSpeedTimes)
        .States<&Self::destination, &Self::moveDirection, &Self::lastPosition, &Self::yaw>()
        .Methods<&Self::OnMoveTo, &Self::OnMonsterMoveTo, &Self::OnMoveStop, &Self::OnChangeDir>();
}

void ServerMoveAgent::DoInit(ActorObj* actor) {
    IMoveAgent::DoInit(actor);
    MoveDispatcher::Instance().RemoveHandler(m_id, *this);
    if (!actor) return;
    m_id = actor->ServerID;
    MoveDispatcher::Instance().AddMoveHandler(m_id, *this);
}

void ServerMoveAgent::OnDisabled() {
    status = m_wanted = MoveStatus::Stopped;
    MoveDispatcher::Instance().RemoveHandler(m_id, *this);
}

// --- Messages of the server

void ServerMoveAgent::OnMoveTo(const Vec2& from, const Vec2& to) {
    OnSynchronize(to, engine::Distance(from, to), MoveStatus::Running);
}

void ServerMoveAgent::OnMonsterMoveTo(const Vec2& to) {
    if (actorObj && !actorObj->IsDeath()) OnSynchronize(to, 0, MoveStatus::Running);
}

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

void ServerMoveAgent::Expect(const Vec2& place) {
    destination = {place.x, 0, place.y};
    yaw = engine::ToRadians(GetTransform().Angles().y);
    m_wanted = MoveStatus::PrepareStop;
    status = MoveStatus::Stopped;
}

void ServerMoveAgent::SetServerPosition(const Vec2& position) {
    IMoveAgent::SetServerPosition(position);
    m_wanted = MoveStatus::Stopped;
}

void ServerMoveAgent::OnSynchronize(const Vec2& to, float way, MoveStatus state) {
    SetStatus(state);
    m_wanted = state;
    destination = {to.x, 0, to.y};
    Aim();
    const float left = XZDistance(lastPosition, destination);
    m_haste = way > 0 ? std::clamp(left / way, usualHaste, MaxSmoothSpeedTimes) : usualHaste;
    if (state == MoveStatus::Running) FaceTo(destination);
}

// --- The walk

void ServerMoveAgent::Aim() {
    lastPosition = GetTransform().Position();
    moveDirection = engine::Unit(Vec3{destination.x - lastPosition.x, 0, destination.z - lastPosition.z});
}

void ServerMoveAgent::WalkAgain() {
    const MoveStatus wanted = m_wanted;
    if (actorObj->IsDeath() || XZDistance(GetTransform().Position(), destination) < there) {
        m_wanted = MoveStatus::Stopped;
    } else if (actorObj->IsStanding()) {
        SetStatus(wanted);
        Aim();
        m_haste = latecomersHaste;
        FaceTo(destination);
    }
}

void ServerMoveAgent::OnFrame() {
    if (status == MoveStatus::Stopped && m_wanted != MoveStatus::Stopped && actorObj) WalkAgain();
    IMoveAgent::OnFrame();
}

void ServerMoveAgent::UpdateImpl(float deltaTime) {
    if (!actorObj || actorObj->IsDeath()) return;
    if (!actorObj->IsRunning()) actorObj->Run();
    Vec3 position = GetTransform().Position();
    // A blow or a skill may have moved it.
    if (engine::SquaredLength(position - lastPosition) > movedAside) Aim();
    const float step = GetSpeed() * m_haste * deltaTime;
    const bool arrives = XZDistanceSqr(position, destination) <= step * step;
    position = arrives ? Vec3{destination.x, position.y, destination.z} : position + moveDirection * step;
    PlaceAt(position);
    lastPosition = GetTransform().Position();
    if (!arrives) return;
    m_wanted = MoveStatus::Stopped;
    if (status == MoveStatus::PrepareStop) OnChangeDir(yaw);
    Stop();
}

}  // namespace QEND
