/*
 * Keeps the way points of one map and searches the links between them. LoadWayPoints fills the
 * list, and the other methods look up points in it without changing it. FindPath explores from the
 * start through GetNeighbours, noting for each point its cost and the point it was reached from,
 * and then follows these notes back from the goal.
 */
#include "motion/WayPoints.h"

#include <algorithm>
#include <unordered_map>

#include "config/GameDBMgr.h"
#include "core/CoreEntry.h"
#include "engine/base/Find.h"

namespace QEND {

void WayPoint::Describe(engine::Type<WayPoint>& type) {
    type.Constructor<>().Fields<&WayPoint::id, &WayPoint::pos, &WayPoint::neighbours>();
}

void WayPoints::Describe(engine::Type<WayPoints>& type) {
    type.Constructor<>()
        .Fields<&WayPoints::wayPointsData>()
        .Methods<&WayPoints::LoadWayPoints>()
        .Method("GetNearPoint", &WayPoints::CopyNearestPoint)
        .Method("GetNeighbours", &WayPoints::CopyNeighbours)
        .Statics<&WayPoints::GetDistance>();
}

void WayPoints::LoadWayPoints(int32_t mapID) {
    // Cleared before the data is looked up, so that a map without any leaves an empty list and not
    // the points of the map before.
    wayPointsData.clear();
    const auto& sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(mapID);
    if (!sets) return;
    for (const auto& set : *sets) {
        if (set->type != ECT_WAYPOINT) continue;
        for (const auto& entity : set->entityList)
            wayPointsData.push_back({entity->index,
                                     {entity->position.x, entity->position.z},
                                     entity->neighbours.value_or(std::vector<int32_t>())});
    }
}

const WayPoint* WayPoints::GetNearPoint(const engine::Vec2& pos) const {
    // Squared lengths have the same order as distances and need no square root.
    auto nearest = std::ranges::min_element(
        wayPointsData, {}, [&](const WayPoint& point) { return engine::SquaredLength(point.pos - pos); });
    return nearest == wayPointsData.end() ? nullptr : &*nearest;
}

std::optional<WayPoint> WayPoints::CopyNearestPoint(const engine::Vec3& pos) const {
    const WayPoint* nearest = GetNearPoint(pos);
    return nearest ? std::optional(*nearest) : std::nullopt;
}

std::vector<WayPoint> WayPoints::CopyNeighbours(const WayPoint& point) const {
    std::vector<WayPoint> copies;
    for (const WayPoint* neighbour : GetNeighbours(point)) copies.push_back(*neighbour);
    return copies;
}

std::vector<const WayPoint*> WayPoints::GetNeighbours(const WayPoint& point) const {
    std::vector<const WayPoint*> neighbours;
    for (const WayPoint& other : wayPointsData) {
        // Links go one way: a point that lists 5 leads to point 5, but not back unless 5 lists it
        // too. An id without a point is passed over, and the result has the order of
        // wayPointsData.
        if (engine::Contains(point.neighbours, other.id)) neighbours.push_back(&other);
    }
    return neighbours;
}

std::vector<const WayPoint*> WayPoints::FindPath(const WayPoint& start, const WayPoint& goal) const {
    struct Reached {
        float gCost, hCost;  // the way up to here, and the least that is left
        const WayPoint* parent;
        bool closed = false;
        float fCost() const { return gCost + hCost; }
    };
    // Points are told apart by address, so the goal must be an element of wayPointsData; a copy
    // would never be found.
    std::unordered_map<const WayPoint*, Reached> reached{{&start, {0, GetDistance(start, goal), nullptr}}};
    std::vector<const WayPoint*> open{&start};
    while (!open.empty()) {
        auto chosen = open.begin();
        for (auto other = chosen + 1; other != open.end(); ++other) {
            const Reached &a = reached.at(*other), &b = reached.at(*chosen);
            if (a.fCost() <= b.fCost() && a.hCost < b.hCost) chosen = other;
        }
        // Read before the erase, which makes the iterator invalid.
        const WayPoint* current = *chosen;
        open.erase(chosen);
        Reached& here = reached.at(current);
        here.closed = true;
        if (current == &goal) break;
        float costSoFar = here.gCost;
        for (const WayPoint* next : GetNeighbours(*current)) {
            float cost = costSoFar + GetDistance(*current, *next);
            // Inserts only if the point is new; a known one keeps its entry, which is then
            // compared below.
            auto [entry, isNew] = reached.try_emplace(next, Reached{cost, GetDistance(*next, goal), current});
            if (isNew) {
                open.push_back(next);
            } else if (!entry->second.closed && cost < entry->second.gCost) {
                // If a point was reached at cost 10 and this way costs 7, it gets 7 and the
                // present point as its parent. Closed points keep what they have.
                entry->second.gCost = cost;
                entry->second.parent = current;
            }
        }
    }
    std::vector<const WayPoint*> path;
    // The goal is missing only when all points that the links lead to have been tried.
    if (!reached.contains(&goal)) return path;
    // The start has no parent, which ends the loop. If start and goal are the same point, the path
    // is that one point.
    for (const WayPoint* point = &goal; point; point = reached.at(point).parent) path.push_back(point);
    std::ranges::reverse(path);
    return path;
}

}  // namespace QEND
