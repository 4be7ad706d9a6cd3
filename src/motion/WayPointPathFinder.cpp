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

std::vector<Vec3> WayPointPathFinder::FindPath(const Vec3& srcPosition, const Vec3& destPosition) {
    const Grid* grid = SceneDataMgr::Instance().SceneGrid();
    if (!grid) return {};
    Node source = grid->GetNodeByPosition(srcPosition), destination = grid->GetNodeByPosition(destPosition);
    if (!destination.canWalk) return {};

    std::vector<Vec3> path;
    auto add = [&](const Vec2& place) { path.push_back({place.x, GetTerrainHeight(place), place.y}); };
    if (grid->HasBarrier(source, destination)) {
        const WayPoints& points = SceneDataMgr::Instance().SceneWayPoint();
        const WayPoint *first = points.GetNearPoint(srcPosition), *last = points.GetNearPoint(destPosition);
        if (!first) return {};
        auto way = points.FindWay(*first, *last);
        if (way.empty()) return {};
        // Nobody walks back to the nearest point when he sees the next one.
        auto sees = [&](const Node& node, const WayPoint& point) {
            return !grid->HasBarrier(node, grid->GetNodeByPosition(point.pos));
        };
        if (way.size() > 1 && sees(source, *way[1])) way.erase(way.begin());
        if (way.size() > 1 && sees(destination, *way[way.size() - 2])) way.pop_back();
        Node from = source;
        for (const WayPoint* point : way) {
            const Node to = grid->GetNodeByPosition(point->pos);
            if (grid->HasBar(std::exchange(from, to), to)) return {};  // a door is closed there
            add(point->pos);
        }
        if (grid->HasBar(from, destination)) return {};
    }
    add(grid->CornerOf(destination));
    return path;
}

}  // namespace QEND
