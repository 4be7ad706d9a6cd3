#include "motion/IMoveAgent.h"

#include "actor/ActorObj.h"
#include "core/CommonTools.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Straight on, whatever stands there.
class StraightWays : public IPathFinder {
public:
    bool IsBlocked(const engine::Vec3&) override { return false; }
    std::vector<engine::Vec3> FindPath(const engine::Vec3&, const engine::Vec3& destPosition) override {
        return {destPosition};
    }
    engine::Vec3 LineSegmentDetection(const engine::Vec3&, const engine::Vec3& segmentEnd, bool&) override {
        return segmentEnd;
    }
    float GetTerrainHeight(const engine::Vec2& xz) override { return CommonTools::GetTerrainHeight(xz); }
    float GetTerrainHeight(float x, float y) override { return GetTerrainHeight(engine::Vec2{x, y}); }
};

}  // namespace

void IMoveAgent::Describe(engine::Type<IMoveAgent>& type) {
    type.Base<engine::Component>()
        .Property("Status", &IMoveAgent::Status, &IMoveAgent::SetStatus)
        .Method("Stop", &IMoveAgent::Stop)
        .Method("MovePosition", &IMoveAgent::MovePosition)
        .Method("MoveDirection", &IMoveAgent::MoveDirection)
        .Method("GetRestPath", &IMoveAgent::GetRestPath)
        .Method("GetSpeed", &IMoveAgent::GetSpeed)
        .Method("IsCanArrived", &IMoveAgent::IsCanArrived);
}

void IMoveAgent::DoInit(ActorObj* actor) {
    actorObj = actor;
    if (!pathFinder) pathFinder = engine::Ptr<IPathFinder>(new StraightWays);
    actor->SetAutoPathFind(false);
}

void IMoveAgent::SetStatus(MoveStatus value) {
    status = value;
    if (value == MoveStatus::Running || value == MoveStatus::PrepareStop) {
        actorObj->RequestChangeState(AS_RUN);
    } else if (value == MoveStatus::Stopped) {
        actorObj->RequestChangeState(AS_STAND);
        actorObj->SetAutoPathFind(false);
    }
}

float IMoveAgent::GetSpeed() const { return actorObj->GetSpeed(); }

void IMoveAgent::OnFrame() {
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop)
        UpdateImpl(static_cast<float>(engine::Runtime::Current().Time().step));
}

}  // namespace QEND
