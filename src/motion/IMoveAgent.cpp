/*
 * Ties the status of a walk to what the character shows, and puts the character onto the ground.
 * ApplyStatus stores a status and lets OnStatusChanged make the character run or stand; OnFrame
 * then calls UpdateImpl while the status is Running or PrepareStop. DoInit has to come first, as
 * it supplies the character and the path finder that the other methods use.
 */
#include "motion/IMoveAgent.h"

#include <limits>

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "motion/ServerPositionConverter.h"
#include "motion/WayPointPathFinder.h"

namespace QEND {

void IMoveAgent::Describe(engine::Type<IMoveAgent>& type) {
    using Self = IMoveAgent;
    type.Base<engine::Component>()
        .Property<&Self::Status, &Self::ApplyStatus>()
        .ScriptOnlyFields<&Self::actorObj, &Self::pathFinder>()
        .Constant("SyncPeriod", SyncPeriod)
        .Methods<&Self::DoInit, &Self::Stop, &Self::MovePosition, &Self::MoveDirection>()
        .Method("FaceTo", static_cast<void (IMoveAgent::*)(engine::SceneObject*)>(&Self::FaceTo))
        .Method("FaceTo", static_cast<void (IMoveAgent::*)(const engine::Vec3&)>(&Self::FaceTo))
        .Methods<&Self::SetServerPosition, &Self::SendDirection2Server, &Self::GetRestPath, &Self::GetPath,
                 &Self::GetSpeed, &Self::OnStatusChanged, &Self::UpdateImpl, &Self::IsBlocked, &Self::IsCanArrived>()
        .Statics<&Self::XZDistance, &Self::XZDistanceSqr>();
}

void IMoveAgent::DoInit(ActorObj* actor) {
    actorObj = actor;
    if (!actor) return;
    // A path finder that is already set is kept.
    if (!pathFinder) pathFinder = engine::New<WayPointPathFinder>();
    actor->SetAutoPathFind(false);
}

void IMoveAgent::ApplyStatus(MoveStatus value) {
    // OnStatusChanged reads the field, so it has to be set first.
    status = value;
    OnStatusChanged();
}

void IMoveAgent::OnStatusChanged() {
    if (!actorObj) return;
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop) {
        // A character that runs already is not told to run again.
        if (!actorObj->IsRunning()) actorObj->Run();
    } else if (status == MoveStatus::Stopped) {
        if (!actorObj->IsStanding()) actorObj->Stand();
        actorObj->SetAutoPathFind(false);
    }
}

void IMoveAgent::FaceTo(engine::SceneObject* target) {
    if (!target || !actorObj) return;
    if (actorObj->IsRunning() || actorObj->IsRunningToAttack()) FaceTo(target->GetTransform().Position());
}

void IMoveAgent::FaceTo(const engine::Vec3& position) {
    if (actorObj) actorObj->FaceTo(position);
}

void IMoveAgent::SetServerPosition(const engine::Vec2& position) {
    engine::Vec3 point = ServerPositionConverter::ConvertToClientPosition(position);
    // A position that converts to no finite place is dropped, and the character stays where it is.
    if (!std::isfinite(point.x) || !std::isfinite(point.z)) return;
    // The present height stands in if no ground is found there.
    point.y = GetTransform().Position().y;
    PlaceOnGround(point);
    // The field is set directly, so OnStatusChanged does not run and the character is not told to
    // stand.
    status = MoveStatus::Stopped;
}

void IMoveAgent::PlaceOnGround(engine::Vec3 point) {
    constexpr float maxStep = 3;  // whoever is put farther away stands on top of what is there
    const engine::Vec3 from = GetTransform().Position();
    // A move of 2 keeps the present feet height, so a floor overhead is not mistaken for the
    // ground. From 3 on, infinity makes nothing count as above him.
    const float feet = XZDistance(from, point) < maxStep ? from.y : std::numeric_limits<float>::infinity();
    if (const auto ground = pathFinder ? pathFinder->FindGroundHeight({point.x, feet, point.z}) : std::nullopt)
        point.y = *ground;
    GetTransform().SetPosition(point);
}

float IMoveAgent::GetSpeed() const { return actorObj ? actorObj->GetSpeed() : 4; }

void IMoveAgent::OnFrame() {
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop) UpdateImpl(FrameTime());
}

}  // namespace QEND
