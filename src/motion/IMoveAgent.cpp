#include "motion/IMoveAgent.h"

#include "actor/ActorObj.h"
#include "engine/object/Runtime.h"
#include "motion/WayPointPathFinder.h"

namespace QEND {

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
    if (!pathFinder) pathFinder = engine::New<WayPointPathFinder>();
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
