// Compares vectors with a small tolerance, as trigonometry isn't exact.
#pragma once

#include <gmock/gmock.h>

#include "engine/math/Rotation.h"

namespace engine {

inline void PrintTo(const Vec3& v, std::ostream* out) { *out << '(' << v.x << ", " << v.y << ", " << v.z << ')'; }

MATCHER_P2(WithinDistance, expected, tolerance, "is near " + testing::PrintToString(expected)) {
    return Distance(arg, expected) <= tolerance;
}
inline auto Near(const Vec3& expected, float tolerance = 1e-4f) { return WithinDistance(expected, tolerance); }

}  // namespace engine
