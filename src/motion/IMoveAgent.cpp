#include "motion/IMoveAgent.h"

#include <limits>

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "motion/ServerPositionConverter.h"
#include "motion/WayPointPathFinder.h"

namespace QEND {

void IPathFinder::Describe(engine::Type<IPathFinder>& type) {
    type.Method("IsBlocked", &IPathFinder::IsBlocked)
        .Method("FindPath", &IPathFinder::FindPath)
        .Method("LineSegmentDetection", &IPathFinder::LineSegmentDetection)
        .Method("GetTerrainHeight",
                static_cast<float (IPathFinder::*)(const engine::Vec2&)>(&IPathFinder::GetTerrainHeight))
        .Method("GetTerrainHeight", static_cast<float (IPathFinder::*)(float, float)>(&IPathFinder::GetTerrainHeight));
}

void IMoveAgent::Describe(engine::Type<IMoveAgent>& type) {
    type.Base<engine::Component>()
        .Property("Status", &IMoveAgent::Status, &IMoveAgent::SetStatus)
        .State("actorObj", &IMoveAgent::actorObj)
        .State("pathFinder", &IMoveAgent::pathFinder)
        .Constant("SyncPeriod", SyncPeriod)
        .Method("DoInit", &IMoveAgent::DoInit)
        .Method("Stop", &IMoveAgent::Stop)
        .Method("MovePosition", &IMoveAgent::MovePosition)
        .Method("MoveDirection", &IMoveAgent::MoveDirection)
        .Method("FaceTo", static_cast<void (IMoveAgent::*)(engine::SceneObject*)>(&IMoveAgent::FaceTo))
        .Method("FaceTo", static_cast<void (IMoveAgent::*)(const engine::Vec3&)>(&IMoveAgent::FaceTo))
        .Method("SetServerPosition", &IMoveAgent::SetServerPosition)
        .Method("SendDirection2Server", &IMoveAgent::SendDirection2Server)
        .Method("GetRestPath", &IMoveAgent::GetRestPath)
        .Method("GetPath", &IMoveAgent::GetPath)
        .Method("GetSpeed", &IMoveAgent::GetSpeed)
        .Method("OnStatusChanged", &IMoveAgent::OnStatusChanged)
        .Method("UpdateImpl", &IMoveAgent::UpdateImpl)
        .Method("IsBlocked", &IMoveAgent::IsBlocked)
        .Method("IsCanArrived", &IMoveAgent::IsCanArrived)
        .Static("XZDistance", &IMoveAgent::XZDistance)
        .Static("XZDistanceSqr", &IMoveAgent::XZDistanceSqr);
}

void IMoveAgent::DoInit(ActorObj* actor) {
    actorObj = actor;
    if (!actor) return;
    if (!pathFinder) pathFinder = engine::New<WayPointPathFinder>();
    actor->SetAutoPathFind(false);
}

void IMoveAgent::SetStatus(MoveStatus value) {
    status = value;
    OnStatusChanged();
}

void IMoveAgent::OnStatusChanged() {
    if (!actorObj) return;
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop) {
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
    engine::Vec3 place = ServerPositionConverter::ConvertToClientPosition(position);
    if (!std::isfinite(place.x) || !std::isfinite(place.z)) return;
    place.y = GetTransform().Position().y;
    PlaceAt(place);
    status = MoveStatus::Stopped;
}

void IMoveAgent::PlaceAt(engine::Vec3 point) {
    constexpr float step = 3;  // whoever is put farther away stands on top of what is there
    const engine::Vec3 from = GetTransform().Position();
    const float feet = XZDistance(from, point) < step ? from.y : std::numeric_limits<float>::infinity();
    if (const auto ground = pathFinder ? pathFinder->FindGround({point.x, feet, point.z}) : std::nullopt)
        point.y = *ground;
    GetTransform().SetPosition(point);
}

float IMoveAgent::GetSpeed() const { return actorObj ? actorObj->GetSpeed() : 4; }

void IMoveAgent::OnFrame() {
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop) UpdateImpl(FrameTime());
}

}  // namespace QEND
