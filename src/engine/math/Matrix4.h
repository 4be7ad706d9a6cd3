// 4 by 4 matrix of column vectors, in the memory order that graphics interfaces take. `a * b` applies b first.
#pragma once

#include "engine/math/Rotation.h"

namespace engine {

struct Matrix4 {
    Vec4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0}, w{0, 0, 0, 1};
    bool operator==(const Matrix4&) const = default;
};

constexpr Vec4 operator*(const Matrix4& m, const Vec4& v) { return m.x * v.x + m.y * v.y + m.z * v.z + m.w * v.w; }
constexpr Matrix4 operator*(const Matrix4& a, const Matrix4& b) { return {a * b.x, a * b.y, a * b.z, a * b.w}; }

// Both functions are for matrices without perspective, such as those of poses.
constexpr Vec3 TransformPoint(const Matrix4& m, const Vec3& point) {
    return Xyz(m * Vec4{point.x, point.y, point.z, 1});
}
constexpr Vec3 TransformDirection(const Matrix4& m, const Vec3& direction) {
    return Xyz(m * Vec4{direction.x, direction.y, direction.z, 0});
}

// Whether the matrix swaps left and right, as a negative scale does. The corners of triangles then run the other way
// round.
constexpr bool IsMirrored(const Matrix4& m) { return Dot(Cross(Xyz(m.x), Xyz(m.y)), Xyz(m.z)) < 0; }

// Returns the matrix that scales, then turns, then moves. It leads from the space inside a pose to the one around it.
Matrix4 FromPose(const Vec3& position, const Quat& rotation, const Vec3& scale = {1, 1, 1});
// Returns `parent * FromPose(...)`, but faster. `parent` must have no perspective.
Matrix4 FromPose(const Matrix4& parent, const Vec3& position, const Quat& rotation, const Vec3& scale);

// Returns the way back, from the space around a pose into it. An axis that is scaled to 0 gives 0.
Matrix4 InverseFromPose(const Vec3& position, const Quat& rotation, const Vec3& scale = {1, 1, 1});

// Returns all zeros if there is no inverse.
Matrix4 Inverse(const Matrix4& m);

// Returns the matrix from the world into the view of a camera with this pose. There, x is right, y is up, and the
// camera looks along -z: graphics interfaces have right-handed axes, the world has left-handed ones.
Matrix4 ViewMatrix(const Vec3& position, const Quat& rotation);

// Both lead from the camera's view to the cube from -1 to 1, with `near` at -1 and `far` at 1.
Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);

}  // namespace engine
