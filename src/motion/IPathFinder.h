// Answers what a walking character has to know about the ground: whether a place is free, how far a straight way leads,
// which way leads somewhere, and how high the ground is.
#pragma once

#include <optional>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/type/Type.h"

namespace QEND {

class IPathFinder : public engine::Record {
public:
    static void Describe(engine::Type<IPathFinder>& type) {
        type.Methods<&IPathFinder::IsBlocked, &IPathFinder::FindPath, &IPathFinder::LineSegmentDetection>()
            .Method<IPathFinder, float, const engine::Vec2&>("GetTerrainHeight", &IPathFinder::GetTerrainHeight)
            .Method<IPathFinder, float, float, float>("GetTerrainHeight", &IPathFinder::GetTerrainHeight);
    }

    virtual bool IsBlocked(const engine::Vec3& position) = 0;
    // Returns the points to walk through, the destination last; empty if no way leads there.
    virtual std::vector<engine::Vec3> FindPath(const engine::Vec3& srcPosition, const engine::Vec3& destPosition) = 0;
    // Returns the farthest point on the way from the start to the end. Beside a wall that stands right ahead it is a
    // point along the wall, and `bSlider` becomes true.
    virtual engine::Vec3 LineSegmentDetection(const engine::Vec3& segmentStart, const engine::Vec3& segmentEnd,
                                              bool& bSlider) = 0;
    // Returns the height of the ground; 0 where there is none.
    virtual float GetTerrainHeight(const engine::Vec2& xzPosition) = 0;
    virtual float GetTerrainHeight(float x, float y) = 0;
    // Returns the height of the ground under somebody whose feet are at this place; things well above him don't count.
    // None where there is no ground.
    virtual std::optional<float> FindGroundHeight(const engine::Vec3& feetPosition) {
        const float height = GetTerrainHeight(feetPosition.x, feetPosition.z);
        return height != 0 ? std::optional(height) : std::nullopt;
    }
};

}  // namespace QEND
