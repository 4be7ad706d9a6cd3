// Single numbers: conversion to integers, rounding, limits and interpolation.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <numbers>

namespace engine {

constexpr float ToRadians(float degrees) { return degrees * (std::numbers::pi_v<float> / 180); }
constexpr float ToDegrees(float radians) { return radians * (180 / std::numbers::pi_v<float>); }

// Rounds towards zero. A number that the integer type can't hold gives the nearest one that it can, and NaN gives 0.
template <std::integral Integer = int32_t, std::floating_point Number>
constexpr Integer ToInt(Number value) {
    using Limits = std::numeric_limits<Integer>;
    // One above the greatest integer is a power of two, which every floating type holds exactly.
    constexpr Number above = Number(Limits::max() / 2 + 1) * 2;
    if (value >= above) return Limits::max();
    if (value <= Number(Limits::min())) return Limits::min();
    return value == value ? Integer(value) : Integer(0);
}

// Returns the nearest whole number; halves go to the even neighbour: 0.5 to 0, 1.5 and 2.5 to 2.
template <std::floating_point Number>
Number RoundHalfToEven(Number value) {
    return std::nearbyint(value);
}

template <class Number>
constexpr Number Clamp(Number value, std::type_identity_t<Number> min, std::type_identity_t<Number> max) {
    return value < min ? min : value > max ? max : value;
}

// Converts a share from 0 to 1 into a byte, as pictures keep their colours.
constexpr uint8_t ToByte(float share) { return static_cast<uint8_t>(Clamp(share, 0, 1) * 255 + 0.5f); }

// Returns `a` for a share of 0, `b` for 1, and a number between them for a share between. A share outside counts as 0
// or 1.
constexpr float Lerp(float a, float b, float share) {
    if (share >= 1) return b;
    return share > 0 ? a + (b - a) * share : a;
}

}  // namespace engine
