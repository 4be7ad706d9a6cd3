#include "data/TaskMgr.h"

#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/CoreEntry.h"
#include "motion/MoveDispatcher.h"
#include "motion/MulScenesPathFinder.h"
#include "scene/MapMgr.h"

namespace QEND {

void TaskMgr::Describe(engine::Type<TaskMgr>& type) {
    type.StaticProperty("Instance", &TaskMgr::Instance)
        .StaticProperty("bRunAndTasking", &TaskMgr::bRunAndTasking, &TaskMgr::SetbRunAndTasking)
        .StaticProperty("RunTaskType", &TaskMgr::RunTaskType, &TaskMgr::SetRunTaskType)
        .StaticProperty("MyPlayPos", &TaskMgr::MyPlayPos)
        .State("npcList", &TaskMgr::npcList)
        .Static("CheckNpcWithTaskState", &TaskMgr::CheckNpcWithTaskState)
        .Method("MoveToPos", &TaskMgr::MoveToPos);
}

int32_t TaskMgr::CheckNpcWithTaskState(int32_t npcId) {
    const auto& people = Instance().npcList;
    auto quests = people.find(npcId);
    int32_t highest = 0;
    if (quests != people.end()) {
        for (auto [id, state] : quests->second) highest = std::max(highest, state);
    }
    return highest;
}

engine::Vec3 TaskMgr::MyPlayPos() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? player->GetPosition() : engine::Vec3();
}

void TaskMgr::MoveToPos(const engine::Vec3& end, int32_t mapId, bool autoFight) {
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return;
    if (MoveDispatcher::Instance().bFly()) return player->StopMove(true);
    if (end == engine::Vec3()) return;
    CoreEntry::gAutoAIMgr()->SetAutoFight(autoFight);
    player->StopMove(true);
    const engine::Vec3 way = end - player->GetPosition();
    // Right before it.
    const engine::Vec3 place{end.x - (way.x > 0 ? 1.0f : -1.0f), end.y, end.z - (way.z > 0 ? 1.0f : -1.0f)};
    MulScenesPathFinder::Instance().StartPathFinder(mapId == 0 ? MapMgr::Instance().EnterMapId : mapId, place);
}

}  // namespace QEND
