// A line that begins at a point of the world and has no end. Physics and the UI look for hits along it, as behind a
// pixel of a camera's picture.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

struct Ray {
    Vec3 origin;
    Vec3 direction{0, 0, 1};  // of length 1
    constexpr Vec3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace engine
