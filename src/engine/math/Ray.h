// A half-line through the world: what a camera sees behind a pixel, what physics and the UI test for hits.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

struct Ray {
    Vec3 origin;
    Vec3 direction{0, 0, 1};  // of length 1
    constexpr Vec3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace engine
