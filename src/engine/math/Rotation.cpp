#include "engine/math/Rotation.h"

namespace engine {
namespace {

// Returns degrees from 0 up to 360. An angle that is below zero only by rounding gives 0, not a full circle.
float ToPositiveDegrees(double radians) {
    double degrees = radians * (180 / std::numbers::pi);
    if (degrees < -1e-4) return static_cast<float>(degrees + 360);
    return degrees < 0 ? 0 : static_cast<float>(degrees);
}

}  // namespace

Quat FromEuler(const Vec3& degrees) {
    Vec3 half = degrees * (std::numbers::pi_v<float> / 360);
    Quat x{std::sin(half.x), 0, 0, std::cos(half.x)};
    Quat y{0, std::sin(half.y), 0, std::cos(half.y)};
    Quat z{0, 0, std::sin(half.z), std::cos(half.z)};
    return y * x * z;
}

Vec3 ToEuler(const Quat& rotation) {
    double x = rotation.x, y = rotation.y, z = rotation.z, w = rotation.w;
    // The forward vector gives yaw and pitch; the heights of the right and up vectors give the roll.
    double forwardX = 2 * (x * z + w * y), forwardY = 2 * (y * z - w * x), forwardZ = w * w - x * x - y * y + z * z;
    double level = std::hypot(forwardX, forwardZ);
    double pitch = std::atan2(-forwardY, level);
    if (level < 1e-4) {
        double rightX = w * w + x * x - y * y - z * z, rightZ = 2 * (x * z - w * y);
        return {ToPositiveDegrees(pitch), ToPositiveDegrees(std::atan2(-rightZ, rightX)), 0};
    }
    double rightY = 2 * (x * y + w * z), upY = w * w - x * x + y * y - z * z;
    return {ToPositiveDegrees(pitch), ToPositiveDegrees(std::atan2(forwardX, forwardZ)),
            ToPositiveDegrees(std::atan2(rightY, upY))};
}

Quat FromAngleAxis(float degrees, const Vec3& axis) {
    float half = ToRadians(degrees) / 2;
    Vec3 part = Unit(axis) * std::sin(half);
    return Unit(Quat{part.x, part.y, part.z, std::cos(half)});
}

Quat FromLook(const Vec3& direction) {
    float level = std::hypot(direction.x, direction.z);
    float pitch = std::atan2(-direction.y, level);
    float yaw = level > 0 ? std::atan2(direction.x, direction.z) : 0;
    return FromEuler({ToDegrees(pitch), ToDegrees(yaw), 0});
}

Quat RotationBetween(const Vec3& from, const Vec3& to) {
    Vec3 a = Unit(from), b = Unit(to);
    if (a == Vec3() || b == Vec3()) return {};
    float cosine = Dot(a, b);
    if (cosine < -0.999999f) {
        // Half a turn about any axis that is square to the direction.
        Vec3 axis = Unit(Cross(a, std::abs(a.y) < 0.9f ? axis::Up : axis::Right));
        return {axis.x, axis.y, axis.z, 0};
    }
    Vec3 cross = Cross(a, b);
    return Unit(Quat{cross.x, cross.y, cross.z, 1 + cosine});
}

float Angle(const Quat& a, const Quat& b) {
    Quat turn = Inverse(a) * b;
    return ToDegrees(2 * std::atan2(Length(Vec3{turn.x, turn.y, turn.z}), std::abs(turn.w)));
}

Quat Slerp(const Quat& a, const Quat& b, float share) {
    float cosine = Dot(a, b);
    float sign = cosine < 0 ? -1.0f : 1.0f;
    share = Clamp(share, 0, 1);
    float first = 1 - share, second = share;
    // Close together the straight line is as good, and the sines would be too small to divide by.
    if (cosine * sign < 0.9995f) {
        float angle = std::acos(cosine * sign), sine = std::sin(angle);
        first = std::sin(first * angle) / sine;
        second = std::sin(second * angle) / sine;
    }
    second *= sign;
    return Unit(Quat{a.x * first + b.x * second, a.y * first + b.y * second, a.z * first + b.z * second,
                     a.w * first + b.w * second});
}

}  // namespace engine
