/*
 * Answers questions about walls, heights and ways from the data that SceneDataMgr holds. FindPath
 * turns both places into grid nodes and, if a barrier lies between them, lines up way points to
 * pass. Its goTo then joins the legs one by one, each straight or along the turns of a grid
 * search. A single leg that can't be walked makes the whole result empty.
 */
#include "motion/WayPointPathFinder.h"

#include "motion/SceneDataMgr.h"

namespace QEND {

using engine::Vec2;
using engine::Vec3;

bool WayPointPathFinder::IsBlocked(const Vec3& position) { return SceneDataMgr::Instance().IsBlocked(position); }

Vec3 WayPointPathFinder::LineSegmentDetection(const Vec3& segmentStart, const Vec3& segmentEnd, bool& bSlider) {
    return SceneDataMgr::Instance().LineSegementDection(segmentStart, segmentEnd, true, bSlider);
}

float WayPointPathFinder::GetTerrainHeight(const Vec2& xzPosition) {
    return SceneDataMgr::Instance().GetHeight(xzPosition.x, xzPosition.y);
}

std::optional<float> WayPointPathFinder::FindGroundHeight(const Vec3& feetPosition) {
    return SceneDataMgr::Instance().FindGroundHeight(feetPosition);
}

std::vector<Vec3> WayPointPathFinder::FindPath(const Vec3& srcPosition, const Vec3& destPosition) {
    const Grid* grid = SceneDataMgr::Instance().SceneGrid();
    if (!grid) return {};
    Node source = grid->GetNodeByPosition(srcPosition), destination = grid->GetNodeByPosition(destPosition);
    // Only a blocked start is moved to a free node; a blocked destination has no way at all.
    if (!destination.canWalk) return {};
    if (!source.canWalk) source = grid->NearestFree({srcPosition.x, srcPosition.z});  // leads out of a wall

    std::vector<Vec3> path;
    Node here = source;
    // This stays the real starting place even if the source node was moved, so the first leg is
    // tested from where the character stands.
    Vec2 position{srcPosition.x, srcPosition.z};
    bool isReachable = true;
    auto append = [&](const Vec2& place) {
        AddPointOnGround(path, place);
        position = place;
    };
    // Adds the way to a node: straight on, or around what is between.
    auto goTo = [&](const Node& node, const Vec2& place) {
        // The flag is only ever cleared, so a later good leg can't make up for a blocked one.
        isReachable &= !grid->CrossesBlockedArea(here, node);  // or a door is closed there
        if (!grid->CanWalkStraight(position, place)) {
            const auto turns = grid->FindPath(here, node);
            // No turns are acceptable only if no barrier lies between the nodes; the leg then goes
            // directly to the place.
            isReachable &= !turns.empty() || !grid->HasBarrier(here, node);
            // The turns were searched from the node here, not from the exact position, so its
            // middle is added first if the first turn can't be reached straight.
            if (!turns.empty() && !grid->CanWalkStraight(position, grid->MiddleOf(turns.front())))
                append(grid->MiddleOf(here));
            for (const Node& turn : turns) {
                // The middle of the target node is left out when the place itself can be reached
                // straight from the last point; otherwise the way would make a needless bend.
                if (turn != node || !grid->CanWalkStraight(position, place)) append(grid->MiddleOf(turn));
            }
        }
        append(place);
        here = node;
    };
    if (grid->HasBarrier(source, destination)) {
        const WayPoints& points = SceneDataMgr::Instance().SceneWayPoint();
        auto sees = [&](const Node& node, const WayPoint& point) {
            return !grid->HasBarrier(node, grid->GetNodeByPosition(point.pos));
        };
        auto nearest = [&](const Node& node, const Vec3& place) {
            const WayPoint* seen = nullptr;
            for (const WayPoint& point : points.wayPointsData) {
                auto distance = [&](const WayPoint& candidate) {
                    return engine::Distance(candidate.pos, Vec2{place.x, place.z});
                };
                if (sees(node, point) && (!seen || distance(point) < distance(*seen))) seen = &point;
            }
            // With no point in sight the nearest one is taken anyway, and goTo has to find a way
            // round to it. This is null only if the map has no points.
            return seen ? seen : points.GetNearPoint(place);
        };
        const WayPoint *first = nearest(source, srcPosition), *last = nearest(destination, destPosition);
        if (!first) return {};
        auto wayPoints = points.FindPath(*first, *last);
        if (wayPoints.empty()) return {};
        // Nobody walks back to the nearest point when he sees the next one.
        if (wayPoints.size() > 1 && sees(source, *wayPoints[1])) wayPoints.erase(wayPoints.begin());
        // The size is tested again because the line before may have left a single point, which has
        // no last but one.
        if (wayPoints.size() > 1 && sees(destination, *wayPoints[wayPoints.size() - 2])) wayPoints.pop_back();
        for (const WayPoint* point : wayPoints) goTo(grid->GetNodeByPosition(point->pos), point->pos);
    }
    // The way ends at the corner of the destination's node, not exactly at destPosition.
    goTo(destination, grid->MinCornerOf(destination));
    return isReachable ? path : std::vector<Vec3>();
}

void WayPointPathFinder::AddPointOnGround(std::vector<Vec3>& path, const Vec2& place) {
    // The y of a Vec2 is the z of the world; the height goes between the two.
    path.push_back({place.x, GetTerrainHeight(place), place.y});
}

}  // namespace QEND
