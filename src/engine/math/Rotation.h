// Rotations as unit quaternions. Positive yaw (y) turns right, positive pitch (x) lowers the nose, positive roll (z)
// turns right towards up. `a * b` turns by b first, then by a.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

constexpr Quat operator*(const Quat& a, const Quat& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

constexpr Vec3 operator*(const Quat& rotation, const Vec3& vector) {
    Vec3 axis{rotation.x, rotation.y, rotation.z};
    Vec3 turn = Cross(axis, vector) * 2;
    return vector + turn * rotation.w + Cross(axis, turn);
}

constexpr Quat Inverse(const Quat& rotation) { return {-rotation.x, -rotation.y, -rotation.z, rotation.w}; }

constexpr float Dot(const Quat& a, const Quat& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// The same rotation with length 1 again, which rounding or a file may have changed. All zeros give no rotation.
inline Quat Unit(const Quat& rotation) {
    float length = std::sqrt(Dot(rotation, rotation));
    if (!(length > 0)) return {};
    return {rotation.x / length, rotation.y / length, rotation.z / length, rotation.w / length};
}

// Returns the rotation that turns about z first, then x, then y, always about the axes of the parent.
Quat FromEuler(const Vec3& degrees);

// Returns the angles for FromEuler, each from 0 up to 360; x is at most 90 or at least 270. For a rotation that looks
// straight up or down, y has the whole turn about the vertical, and z is 0.
Vec3 ToEuler(const Quat& rotation);

// 90 degrees about up turn forward into right: clockwise, as seen with the axis pointing at you.
Quat FromAngleAxis(float degrees, const Vec3& axis);

// Returns the rotation that turns forward into `direction` and keeps the head up. A zero direction gives no rotation.
Quat FromLook(const Vec3& direction);

// Returns the shortest rotation from one direction to the other.
Quat RotationBetween(const Vec3& from, const Vec3& to);

// Returns the angle between two rotations, from 0 to 180 degrees.
float Angle(const Quat& a, const Quat& b);

// Returns `a` for a share of 0, `b` for 1, and between them a rotation on the shorter way, at even speed. A share
// outside counts as 0 or 1.
Quat Slerp(const Quat& a, const Quat& b, float share);

}  // namespace engine
