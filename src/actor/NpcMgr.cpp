/*
 * Answers whether the main player is near a place, opens talks with NPCs, and leads patrolling
 * NPCs round their routes. dicNpcMovePath holds the whole routes, npcMovePath the points still
 * left of the present lap, and dicNpc the bodies, all under the id of the config row; the walking
 * itself goes by the server's id, RoleID. GetConfigPathData has to store a route before
 * SetAutoMovePos can find it. Each SetAutoMovePos then takes points from the queue, refills it
 * when it is empty, and hands one to MulScenesPathFinder through NpcAutoMoveToPos.
 */
#include "actor/NpcMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "engine/base/Find.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/ActorState.h"
#include "motion/IMoveAgent.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

namespace {

// Scripts also call it on the instance.
bool IsAutoMoveOfInstance(const NpcMgr&, int32_t configId) { return NpcMgr::isAutoMove(configId); }

}  // namespace

void NpcMgr::Describe(engine::Type<NpcMgr>& type) {
    type.StaticProperties<&NpcMgr::Instance, &NpcMgr::PlayerState>()
        .Methods<&NpcMgr::bInArea, &NpcMgr::OpenNpcTk>()
        .Statics<&NpcMgr::isAutoMove>()
        .Static("isAutoMove", &IsAutoMoveOfInstance)
        .Methods<&NpcMgr::GetConfigPathData, &NpcMgr::SetAutoMovePos, &NpcMgr::NpcAutoMoveToPos, &NpcMgr::InitMovePath,
                 &NpcMgr::AddNpcMovePath, &NpcMgr::AddQueneMovePath, &NpcMgr::GetMovePath, &NpcMgr::AdddicNpc,
                 &NpcMgr::IsHaveNpc, &NpcMgr::Clear>();
}

// --- Talks

bool NpcMgr::bInArea(const engine::Vec3& center, float radius) const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return false;
    engine::Vec3 offset = player->GetPosition() - center;
    // Compares squares, which saves the root. With a radius of 5 the limit is 50, so an offset of
    // 5 on x and 5 on z is just inside, about 7.07 away.
    return offset.x * offset.x + offset.z * offset.z <= 2 * radius * radius;
}

ACTOR_STATE NpcMgr::PlayerState() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? player->curActorState() : AS_NONE;
}

void NpcMgr::OpenNpcTk(int32_t npcId) {
    constexpr const char* panel = "NPCCommonTkPanel";
    // The player stops even if the panel turns out to be open already; in that case the event is
    // not raised a second time.
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->StopMove(true);
    engine::Ref<MainPanelMgr> panels = CoreEntry::gMainPanelMgr();
    if (panels->IsShow(panel)) return log::DebugError("isShow");
    panels->ShowPanel(panel, true, [npcId] {
        auto parameter = EventParameter::Get(npcId);
        // Monsters have ids of their own, which may be the same.
        const auto actors = CoreEntry::gActorMgr();
        // The NPC is looked up when the callback runs, not when the panel is asked for. NPC actors
        // are searched first, and only without a match does any actor with this config id do.
        ActorObj* npc = engine::Find(actors->GetAllNPCActors(), npcId, &ActorObj::ConfigID).Get();
        parameter->objParameter = engine::ToValue(npc ? npc : actors->GetActorByConfigID(npcId));
        RaiseEvent(GE_CC_OPENTONPCMSG, parameter);
    });
}

// --- Patrols

bool NpcMgr::isAutoMove(int32_t configId) {
    const ConfigRow& npc = ConfigManager::Instance().Actor().GetNPCConfig(configId);
    // Only asks whether the column has text. An NPC can thus count as patrolling before his route
    // is stored.
    return !Column<std::string>(npc, "potrolId").empty();
}

void NpcMgr::GetConfigPathData(const std::string& str, int64_t id) {
    // A stored route is not replaced. ForgetPatrolOf or Clear has to remove it before the id can
    // be read again.
    if (dicNpcMovePath.contains(id)) return log::Error("已经保存了路径。不要重复添加");
    std::vector<float> numbers;
    // Both separators lead into one flat list: "10,20#15.5,20" gives 10, 20, 15.5, 20, and so the
    // points (10, 0, 20) and (15.5, 0, 20). Text that is no number counts as 0 and keeps its
    // place, so the later pairs don't shift.
    for (const auto& group : engine::Split(str, '#')) {
        for (const auto& number : engine::Split(group, ',')) numbers.push_back(engine::ParseOr(number, 0.0f));
    }
    // Makes the entry even for a text without points, so the id counts as stored from here on.
    auto& route = dicNpcMovePath[id];
    // A last number without a partner is dropped: five numbers give two points.
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) route.push_back({numbers[i], 0, numbers[i + 1]});
}

bool NpcMgr::SetAutoMovePos(int32_t configId, int64_t RoleID, bool Init) {
    if (!isAutoMove(configId)) return false;
    if (Init) InitMovePath(configId);
    const ActorObj* npc = CoreEntry::gActorMgr()->GetActorByServerID(RoleID);
    // He stops somewhere in the cell that he was sent to.
    const float arrivalDistance = 1.5f * SceneDataMgr::Instance().NodeSize();
    const auto* route = engine::Find(dicNpcMovePath, configId);
    // Tries each point of the route at most once, so the loop ends even if the NPC is near them
    // all. On a route of A and B, an NPC standing at A skips A and is sent to B. A point is used
    // up even if he can't go there, so the next call tries the one after it.
    for (size_t points = route ? route->size() : 0; points > 0; --points) {
        AddQueneMovePath(configId);
        const engine::Vec3 next = GetMovePath(configId);
        if (!npc || IMoveAgent::XZDistance(npc->GetPosition(), next) > arrivalDistance)
            return NpcAutoMoveToPos(configId, RoleID, next);
    }
    return false;  // who has a single post stays there
}

bool NpcMgr::NpcAutoMoveToPos(int32_t, int64_t RoleID, const engine::Vec3& end) {
    const int32_t map = CurrentMap::Instance().EnterMapId;
    ActorObj* npc = CoreEntry::gActorMgr()->GetActorByServerID(RoleID);
    if (!npc) return false;
    engine::Vec3 destination;
    // The walk goes to `destination`, which may differ from the route's point; that is why
    // SetAutoMovePos allows for a distance on arrival.
    if (!SceneDataMgr::Instance().GetNearPoint(map, npc->GetPosition(), end, destination, 2)) {
        log::Error("不可以移动到这个点");
        return false;
    }
    MulScenesPathFinder::Instance().NpcStartPathFinder(RoleID, map, destination);
    return true;
}

void NpcMgr::InitMovePath(int64_t id) {
    const auto* route = engine::Find(dicNpcMovePath, id);
    // Looks with Find, because AddNpcMovePath would create an empty route for an unknown id, and
    // GetConfigPathData would then refuse the real one.
    if (route && !route->empty()) AddNpcMovePath(id);
}

void NpcMgr::AddNpcMovePath(int64_t id) {
    const auto& route = dicNpcMovePath[id];
    auto& pointsLeft = npcMovePath[id];
    pointsLeft.insert(pointsLeft.end(), route.begin(), route.end());
}

void NpcMgr::AddQueneMovePath(int64_t id) {
    // The order matters: the route is checked first, so that an unknown id gets no entry in
    // npcMovePath.
    if (dicNpcMovePath.contains(id) && npcMovePath[id].empty()) AddNpcMovePath(id);
}

engine::Vec3 NpcMgr::GetMovePath(int64_t id) {
    auto* pointsLeft = engine::Find(npcMovePath, id);
    // The zero vector can't be told from a real point there, so callers refill the queue first.
    if (!pointsLeft || pointsLeft->empty()) return {};
    engine::Vec3 next = pointsLeft->front();
    pointsLeft->pop_front();
    return next;
}

void NpcMgr::AdddicNpc(int32_t id, engine::SceneObject* obj) {
    if (isAutoMove(id) && !IsHaveNpc(id)) dicNpc[id] = obj;
}

bool NpcMgr::IsHaveNpc(int32_t id) const {
    const auto body = engine::Find(dicNpc, id);
    if (!body || !isAutoMove(id)) return false;
    const auto* npc = body->GetComponent<ActorObj>();
    // A body without an ActorObj counts as present, so AdddicNpc doesn't replace it; the body of a
    // dead NPC does get replaced.
    return !npc || !npc->IsDeath();
}

void NpcMgr::ForgetPatrolOf(const engine::SceneObject& body) {
    auto found = std::ranges::find_if(dicNpc, [&](const auto& npc) { return npc.second.Get() == &body; });
    if (found == dicNpc.end()) return;
    // dicNpc is erased last, since `found` supplies the key for the other two maps.
    npcMovePath.erase(found->first);
    dicNpcMovePath.erase(found->first);
    dicNpc.erase(found);
}

void NpcMgr::Clear() {
    npcMovePath.clear();
    dicNpcMovePath.clear();
    dicNpc.clear();
}

}  // namespace QEND
