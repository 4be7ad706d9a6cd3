// Vectors as the physics library has them.
#pragma once

#include <LinearMath/btVector3.h>

#include "engine/math/Vector.h"

namespace engine {

inline btVector3 ToBullet(const Vec3& v) { return {v.x, v.y, v.z}; }

}  // namespace engine
