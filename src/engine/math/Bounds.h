// A box around something, with sides along the world's axes. Drawing and searches test it before they look closer.
#pragma once

#include <algorithm>

#include "engine/math/Matrix4.h"

namespace engine {

struct Bounds {
    Vec3 center;
    Vec3 extent;  // from the centre to the sides
    bool operator==(const Bounds&) const = default;

    constexpr Vec3 MinCorner() const { return center - extent; }
    constexpr Vec3 MaxCorner() const { return center + extent; }
    constexpr bool Touches(const Bounds& other) const {
        Vec3 offset = center - other.center, extentSum = extent + other.extent;
        return std::max(offset.x, -offset.x) <= extentSum.x && std::max(offset.y, -offset.y) <= extentSum.y &&
               std::max(offset.z, -offset.z) <= extentSum.z;
    }
};

template <class Points>
constexpr Bounds BoundsOf(const Points& points) {
    if (std::begin(points) == std::end(points)) return {};
    Vec3 minCorner = *std::begin(points), maxCorner = minCorner;
    for (const Vec3& point : points) {
        minCorner = Combine(minCorner, point, [](float a, float b) { return std::min(a, b); });
        maxCorner = Combine(maxCorner, point, [](float a, float b) { return std::max(a, b); });
    }
    return {(minCorner + maxCorner) * 0.5f, (maxCorner - minCorner) * 0.5f};
}

// Returns the box around `bounds` after the matrix has turned and moved that.
constexpr Bounds operator*(const Matrix4& matrix, const Bounds& bounds) {
    auto size = [](const Vec4& axis, float extent) {
        return Vec3{std::max(axis.x, -axis.x), std::max(axis.y, -axis.y), std::max(axis.z, -axis.z)} * extent;
    };
    return {TransformPoint(matrix, bounds.center),
            size(matrix.x, bounds.extent.x) + size(matrix.y, bounds.extent.y) + size(matrix.z, bounds.extent.z)};
}

}  // namespace engine
