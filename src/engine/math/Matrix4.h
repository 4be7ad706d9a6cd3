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

// For matrices without perspective, such as those of poses.
constexpr Vec3 TransformPoint(const Matrix4& m, const Vec3& point) {
    return Xyz(m * Vec4{point.x, point.y, point.z, 1});
}
constexpr Vec3 TransformDirection(const Matrix4& m, const Vec3& direction) {
    return Xyz(m * Vec4{direction.x, direction.y, direction.z, 0});
}

// Whether it turns left and right round, as a negative scale does: triangles then run the other way.
constexpr bool IsMirrored(const Matrix4& m) { return Dot(Cross(Xyz(m.x), Xyz(m.y)), Xyz(m.z)) < 0; }

// Scales, turns, then moves: from the space inside a pose to the one around it.
Matrix4 FromPose(const Vec3& position, const Quat& rotation, const Vec3& scale = {1, 1, 1});
// The same into the space that `around` leads to, which has no perspective: `around * FromPose(...)`, but faster.
Matrix4 FromPose(const Matrix4& around, const Vec3& position, const Quat& rotation, const Vec3& scale);

// The way back into the pose. An axis that is scaled to nothing reads 0.
Matrix4 IntoPose(const Vec3& position, const Quat& rotation, const Vec3& scale = {1, 1, 1});

// All zeros when there is no inverse.
Matrix4 Inverse(const Matrix4& m);

// What a camera at this pose sees, with x right, y up and the view along -z: here the left-handed world meets the
// right-handed habit of the graphics interface.
Matrix4 ViewMatrix(const Vec3& position, const Quat& rotation);

// From view space to the cube from -1 to 1: `near` lands on -1 and `far` on 1.
Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);

}  // namespace engine
