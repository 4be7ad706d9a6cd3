// Converts vectors and poses into those of the physics library, and back.
#pragma once

#include <LinearMath/btTransform.h>

#include "engine/math/Vector.h"

namespace engine {

inline btVector3 ToPhysics(const Vec3& v) { return {v.x, v.y, v.z}; }
inline btTransform ToPhysics(const Vec3& position, const Quat& rotation) {
    return btTransform({rotation.x, rotation.y, rotation.z, rotation.w}, ToPhysics(position));
}

inline Vec3 FromPhysics(const btVector3& v) { return {float(v.x()), float(v.y()), float(v.z())}; }
inline Quat FromPhysics(const btQuaternion& q) { return {float(q.x()), float(q.y()), float(q.z()), float(q.w())}; }

}  // namespace engine
