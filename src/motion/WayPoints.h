// The points of a map that lead around what stands in the way, and the links between them.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/type/Type.h"

namespace QEND {

struct WayPoint {
    static void Describe(engine::Type<WayPoint>& type);

    int32_t id = 0;
    engine::Vec2 pos;                 // x and z
    std::vector<int32_t> neighbours;  // the ids that one can go to from here
};

class WayPoints {
public:
    static void Describe(engine::Type<WayPoints>& type);

    std::vector<WayPoint> wayPointsData;

    // Loads the way points from the data of the map, which may have none.
    void LoadWayPoints(int32_t mapID);

    // Returns the nearest point, the first one of two at the same distance; null without points. The pointers that
    // these functions return stay valid until the next load.
    const WayPoint* GetNearPoint(const engine::Vec2& pos) const;
    const WayPoint* GetNearPoint(const engine::Vec3& pos) const { return GetNearPoint(engine::Vec2{pos.x, pos.z}); }
    std::vector<const WayPoint*> GetNeighbours(const WayPoint& point) const;
    // Do what GetNearPoint and GetNeighbours do, for scripts, which get copies.
    std::optional<WayPoint> CopyNearestPoint(const engine::Vec3& pos) const;
    std::vector<WayPoint> CopyNeighbours(const WayPoint& point) const;
    static float GetDistance(const WayPoint& a, const WayPoint& b) { return engine::Distance(a.pos, b.pos); }

    // Returns the way along the links, both ends included; empty if none leads there.
    std::vector<const WayPoint*> FindPath(const WayPoint& start, const WayPoint& goal) const;
};

}  // namespace QEND
