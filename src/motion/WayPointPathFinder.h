// Finds ways across the map that is entered: straight ahead where the walk grid allows it, else by the way points.
#pragma once

#include "motion/IPathFinder.h"

namespace QEND {

class WayPointPathFinder : public IPathFinder {
public:
    static void Describe(engine::Type<WayPointPathFinder>& type) { type.Base<IPathFinder>(); }

    bool IsBlocked(const engine::Vec3& position) override;
    std::vector<engine::Vec3> FindPath(const engine::Vec3& srcPosition, const engine::Vec3& destPosition) override;
    engine::Vec3 LineSegmentDetection(const engine::Vec3& segmentStart, const engine::Vec3& segmentEnd,
                                      bool& bSlider) override;
    float GetTerrainHeight(const engine::Vec2& xzPosition) override;
    float GetTerrainHeight(float x, float y) override { return GetTerrainHeight(engine::Vec2{x, y}); }
    std::optional<float> FindGroundHeight(const engine::Vec3& feetPosition) override;

private:
    void AddPointOnGround(std::vector<engine::Vec3>& path, const engine::Vec2& place);
};

}  // namespace QEND
