/*
 * Leads the player to a place, across maps if need be. StartPathFinder notes the target; in the
 * same map it walks straight there, otherwise AnalysePath finds the chain of portals and he walks
 * to the first. Only that first portal is used: after each change of map, OnMapEntered starts
 * again from the new map until the target's map is reached. IsUnderWay carries the intention from
 * map to map, and clearing it is enough to cancel.
 */
#include "motion/MulScenesPathFinder.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_set>

#include "actor/ActorMgr.h"
#include "config/ConfigManager.h"
#include "config/GameDBMgr.h"
#include "config/MapConfig.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

bool WalkTo(ActorObj* actor, const engine::Vec3& place) { return actor && actor->MoveToPos(place, true); }

// Returns the place if he can get there, else a free one up to 4 units beside it; the place itself if there is none.
engine::Vec3 FindFreePlaceBeside(const ActorObj* actor, const engine::Vec3& place) {
    constexpr int32_t sides = 8;
    if (!actor || actor->CanArrived(place)) return place;
    // Tries rings from near to far, each in steps of 45 degrees starting at +z, so a place 1 unit
    // away wins over one at 2. At worst this asks CanArrived 32 times more.
    for (float distance = 1; distance <= 4; ++distance) {
        for (int32_t side = 0; side < sides; ++side) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(side) / sides;
            const engine::Vec3 candidate = place + engine::Vec3{std::sin(angle), 0, std::cos(angle)} * distance;
            if (actor->CanArrived(candidate)) return candidate;
        }
    }
    return place;
}

// A map without scene data or without portals gives an empty list, which the search treats as a
// dead end.
MulScenesPathFinder::Portals PortalsOf(int32_t map) {
    const auto& sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(map);
    if (!sets) return {};
    const auto portals = engine::Find(*sets, ECT_PORTAL, &SceneEntitySet::type);
    return portals ? portals->entityList : MulScenesPathFinder::Portals();
}

}  // namespace

void MulScenesPathFinder::Describe(engine::Type<MulScenesPathFinder>& type) {
    type.StaticProperties<&MulScenesPathFinder::Instance>()
        .ScriptOnlyField("bUserMul", &MulScenesPathFinder::IsUnderWay)
        .Properties<&MulScenesPathFinder::TargetMapID, &MulScenesPathFinder::TargetPosition>()
        .Methods<&MulScenesPathFinder::StartPathFinder, &MulScenesPathFinder::NpcStartPathFinder,
                 &MulScenesPathFinder::CancelMove>();
}

MulScenesPathFinder::MulScenesPathFinder() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_AFTER_LOADSCENE, {this, &MulScenesPathFinder::OnMapEntered}, false);
    events->AddListener(GE_JOYSTICK_DOWN, {this, &MulScenesPathFinder::OnCancel}, false);
    events->AddListener(GE_CLEANUP_USER_DATA, {this, &MulScenesPathFinder::OnCancel}, false);
}

void MulScenesPathFinder::StartPathFinder(int32_t destMapID, const engine::Vec3& destPosition) {
    targetMapID_ = destMapID;
    targetPostion_ = destPosition;
    // While a map loads, only the target is noted and OnMapEntered begins the walk. Otherwise the
    // flag stays false unless a walk to a portal begins below, so a walk within one map does not
    // count as under way.
    IsUnderWay = m_startsAfterLoading = CurrentMap::Instance().IsChangingMap();
    if (m_startsAfterLoading) return;
    ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    int32_t map = CurrentMap::Instance().EnterMapId;
    if (destMapID == map) {
        WalkTo(player, FindFreePlaceBeside(player, destPosition));
    } else {
        const auto portals = AnalysePath(map, destMapID);
        if (!portals) return;
        // The list has at least one portal here, since it is empty only when both maps are the
        // same.
        m_firstPortal = portals->front()->configID;
        // If he cannot set out, nothing is under way and the next map will not continue the
        // journey.
        IsUnderWay = WalkTo(player, portals->front()->position);
    }
    if (player) player->ReqRideHorse();
}

// Looks for no portals and no free place beside the goal; for another map the call has no effect.
void MulScenesPathFinder::NpcStartPathFinder(int64_t serverId, int32_t destMapID, const engine::Vec3& destPosition) {
    if (destMapID == CurrentMap::Instance().EnterMapId)
        WalkTo(CoreEntry::gActorMgr()->GetActorByServerID(serverId), destPosition);
}

// A breadth-first search, so the first way found uses the fewest portals. If map 1 leads to 2 and
// 3, and 3 leads to 4, the nodes are 1, 2, 3, 4 with parents 0, 0, 0, 2. From 4 the parents lead
// back over 3 to 1, and reversing gives the portals 1 to 3 and 3 to 4.
std::optional<MulScenesPathFinder::Portals> MulScenesPathFinder::AnalysePath(int32_t startMapID, int32_t destMapID) {
    struct MapNodeInfo {
        int32_t id;
        engine::Ptr<SceneEntityConfig> portalCfg;  // leads here from the parent
        size_t parent;
    };
    std::vector<MapNodeInfo> nodes{{startMapID, nullptr, 0}};
    std::unordered_set<int32_t> seenMaps{startMapID};
    size_t index = 0;
    // The list grows while it is walked and may move in memory, which is why parents are kept as
    // indexes and not as pointers.
    for (; index < nodes.size() && nodes[index].id != destMapID; ++index) {
        for (const auto& portal : PortalsOf(nodes[index].id)) {
            auto row = ConfigManager::Instance().Map().GetPortalConfig(portal->configID);
            if (!row) continue;
            auto target = row->Get<int32_t>("targetMap");
            // Each map enters the list once, so portals that lead back cannot make the search run
            // in circles.
            if (seenMaps.insert(target).second) nodes.push_back({target, portal, index});
        }
    }
    // All maps within reach were looked at in vain. This differs from an empty list, which means
    // that he is already there.
    if (index == nodes.size()) return std::nullopt;
    Portals portals;
    // Node 0 is the start and has no portal, so the walk back ends before it.
    for (; index != 0; index = nodes[index].parent) portals.push_back(nodes[index].portalCfg);
    std::ranges::reverse(portals);
    return portals;
}

void MulScenesPathFinder::OnMapEntered(GameEvent, EventParameter*) {
    // Begins anew from where he is now: his team may have taken him into a dungeon, from which no portal leads on.
    const bool startsHere = m_startsAfterLoading;
    // This call sets m_startsAfterLoading and m_firstPortal anew. The old flag is therefore read
    // before it, and the portal cleared after it.
    if (IsUnderWay) StartPathFinder(targetMapID_, targetPostion_);
    if (!startsHere) m_firstPortal = 0;  // if that portal leads elsewhere, he would go to and fro through it
}

}  // namespace QEND
