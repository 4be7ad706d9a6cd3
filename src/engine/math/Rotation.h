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

// Takes out what many multiplications or a file left of a wrong length; all zeros give no turn.
inline Quat Unit(const Quat& rotation) {
    float length = std::sqrt(Dot(rotation, rotation));
    if (!(length > 0)) return {};
    return {rotation.x / length, rotation.y / length, rotation.z / length, rotation.w / length};
}

// Turns by z first, then x, then y, about the axes of the parent.
Quat FromEuler(const Vec3& degrees);

// The angles for FromEuler, each from 0 up to 360; x is at most 90 or at least 270. Looking straight up or down, the
// whole turn about the vertical is in y, and z is 0.
Vec3 ToEuler(const Quat& rotation);

// The right-hand rule in numbers: 90 degrees about up turn forward into right.
Quat FromAngleAxis(float degrees, const Vec3& axis);

// Turns forward into `direction` and keeps the head up. A zero direction gives no turn.
Quat FromLook(const Vec3& direction);

// The shortest turn from one direction into the other.
Quat FromTo(const Vec3& from, const Vec3& to);

// 0 to 180 degrees that lead from one rotation to the other.
float Angle(const Quat& a, const Quat& b);

// The shorter way at even speed, from `a` at 0 to `b` at 1, and no farther.
Quat Slerp(const Quat& a, const Quat& b, float t);

}  // namespace engine
