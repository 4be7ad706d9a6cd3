// The part of the ground that something covers: the smallest upright box around it, in any direction.
#pragma once

#include <cmath>
#include <ranges>

#include "engine/math/Bounds.h"

namespace engine {

struct Footprint {
    Footprint(const Bounds& box, float radians = 0) : sine(std::sin(radians)), cosine(std::cos(radians)), box(box) {}

    float sine, cosine;  // of the angle by which the box is turned about the vertical
    Bounds box;          // before it is turned about the world's origin

    // Returns a place of the world as the box has it before its turn.
    constexpr Vec3 RotateToBoxAxes(const Vec3& point) const {
        return {point.x * cosine - point.z * sine, point.y, point.x * sine + point.z * cosine};
    }
    // Whether the box covers a place, as seen from above: x and y are the world's x and z.
    bool Covers(const Vec2& point) const {
        const Vec3 offset = RotateToBoxAxes({point.x, 0, point.y}) - box.center;
        return std::abs(offset.x) <= box.extent.x && std::abs(offset.z) <= box.extent.z;
    }
};

template <class Points>
Footprint FootprintOf(const Points& points) {
    auto area = [](const Footprint& footprint) { return footprint.box.extent.x * footprint.box.extent.z; };
    Footprint tightest(BoundsOf(points));
    for (int degrees = 1; degrees < 90; ++degrees) {
        Footprint candidate({}, ToRadians(static_cast<float>(degrees)));
        candidate.box = BoundsOf(
            points | std::views::transform([&](const Vec3& point) { return candidate.RotateToBoxAxes(point); }));
        // A box along the axes is kept unless a turned one is clearly tighter.
        if (area(candidate) < area(tightest) * 0.999f) tightest = candidate;
    }
    return tightest;
}

}  // namespace engine
