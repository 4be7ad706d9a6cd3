// Plain vectors, rotation, colour and rectangle of the engine, and the arithmetic of vectors and colours: x right, y
// up, z forward, angles in degrees. Rotation.h has the functions for rotations, Color.h colour names and texts.
#pragma once

#include <cmath>
#include <concepts>

#include "engine/math/Number.h"

namespace engine {

// A point or a direction on a plane, such as the screen.
struct Vec2 {
    float x = 0, y = 0;
    bool operator==(const Vec2&) const = default;
};

// A point or a direction in the world: x right, y up, z forward.
struct Vec3 {
    float x = 0, y = 0, z = 0;
    bool operator==(const Vec3&) const = default;
};

// Four numbers, such as a value for a shader.
struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vec4&) const = default;
};

// A rotation as a quaternion of length 1.
struct Quat {
    float x = 0, y = 0, z = 0, w = 1;
    bool operator==(const Quat&) const = default;
};

// A colour; each part goes from 0 to 1.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
};

// A rectangle: one corner and its size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
};

// Leaves out w.
constexpr Vec3 Xyz(const Vec4& v) { return {v.x, v.y, v.z}; }

namespace axis {
inline constexpr Vec3 Right{1, 0, 0};
inline constexpr Vec3 Up{0, 1, 0};
inline constexpr Vec3 Forward{0, 0, 1};
}  // namespace axis

template <class V>
concept Vector = std::same_as<V, Vec2> || std::same_as<V, Vec3> || std::same_as<V, Vec4>;

// Types that are added and scaled component by component.
template <class V>
concept Linear = Vector<V> || std::same_as<V, Color>;

// Calls `operation` for each pair of components.
template <Linear V, class Operation>
constexpr V Combine(const V& a, const V& b, Operation operation) {
    if constexpr (std::same_as<V, Vec2>) {
        return {operation(a.x, b.x), operation(a.y, b.y)};
    } else if constexpr (std::same_as<V, Vec3>) {
        return {operation(a.x, b.x), operation(a.y, b.y), operation(a.z, b.z)};
    } else if constexpr (std::same_as<V, Vec4>) {
        return {operation(a.x, b.x), operation(a.y, b.y), operation(a.z, b.z), operation(a.w, b.w)};
    } else {
        return {operation(a.r, b.r), operation(a.g, b.g), operation(a.b, b.b), operation(a.a, b.a)};
    }
}

template <Linear V>
constexpr V operator+(const V& a, const V& b) {
    return Combine(a, b, [](float p, float q) { return p + q; });
}
template <Linear V>
constexpr V operator-(const V& a, const V& b) {
    return Combine(a, b, [](float p, float q) { return p - q; });
}
template <Linear V>
constexpr V operator-(const V& a) {
    return Combine(a, a, [](float p, float) { return -p; });
}
// Multiplies component by component, as for a scale or a tint.
template <Linear V>
constexpr V operator*(const V& a, const V& b) {
    return Combine(a, b, [](float p, float q) { return p * q; });
}
template <Linear V>
constexpr V operator*(const V& a, float factor) {
    return Combine(a, a, [factor](float p, float) { return p * factor; });
}
template <Linear V>
constexpr V operator*(float factor, const V& a) {
    return a * factor;
}
template <Linear V>
constexpr V operator/(const V& a, float divisor) {
    return Combine(a, a, [divisor](float p, float) { return p / divisor; });
}
template <Linear V>
constexpr V& operator+=(V& a, const V& b) {
    return a = a + b;
}
template <Linear V>
constexpr V& operator-=(V& a, const V& b) {
    return a = a - b;
}
template <Linear V>
constexpr V& operator*=(V& a, float factor) {
    return a = a * factor;
}
template <Linear V>
constexpr V& operator/=(V& a, float divisor) {
    return a = a / divisor;
}

template <Vector V>
constexpr float Dot(const V& a, const V& b) {
    if constexpr (std::same_as<V, Vec2>) {
        return a.x * b.x + a.y * b.y;
    } else if constexpr (std::same_as<V, Vec3>) {
        return a.x * b.x + a.y * b.y + a.z * b.z;
    } else {
        return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    }
}

// With the left-handed axes, Cross(up, forward) is right.
constexpr Vec3 Cross(const Vec3& a, const Vec3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <Vector V>
constexpr float SquaredLength(const V& a) {
    return Dot(a, a);
}
template <Vector V>
float Length(const V& a) {
    return std::sqrt(SquaredLength(a));
}
template <Vector V>
float Distance(const V& a, const V& b) {
    return Length(a - b);
}

// Whether two points are less than 0.00001 apart; `==` is exact.
template <Vector V>
constexpr bool NearlyEqual(const V& a, const V& b) {
    return SquaredLength(a - b) < 1e-10f;
}

// Returns the same direction with length 1. A vector that is nearly zero has no direction and gives zero.
template <Vector V>
V Unit(const V& a) {
    float length = Length(a);
    return length > 1e-5f ? a / length : V();
}

// Returns the angle between two directions, from 0 to 180 degrees; 0 if one of them is zero.
inline float Angle(const Vec3& a, const Vec3& b) { return ToDegrees(std::atan2(Length(Cross(a, b)), Dot(a, b))); }
inline float Angle(const Vec2& a, const Vec2& b) {
    return ToDegrees(std::atan2(std::abs(a.x * b.y - a.y * b.x), Dot(a, b)));
}

// Returns `a` for a share of 0, `b` for 1, and a value between them for a share between. A share outside counts as 0 or
// 1.
template <Linear V>
constexpr V Lerp(const V& a, const V& b, float share) {
    return Combine(a, b, [share](float p, float q) { return Lerp(p, q, share); });
}

}  // namespace engine
