/*
 * Converts floating-point numbers to integers at the edges of each type, where a plain cast would
 * be undefined: fractions are cut towards zero, values out of range stop at the nearest limit and
 * NaN becomes 0. Rounding sends halves to the even neighbour.
 */
#include "engine/math/Number.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Number, ToIntCutsAndSaturates) {
    constexpr float huge = std::numeric_limits<float>::infinity(), none = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(ToInt(2.9f), 2);
    EXPECT_EQ(ToInt(-2.9f), -2);
    EXPECT_EQ(ToInt(2147483648.0f), INT32_MAX);
    // Needs the double: the nearest float is 2147483648, which would saturate.
    EXPECT_EQ(ToInt(2147483646.9), 2147483646);
    EXPECT_EQ(ToInt(-huge), INT32_MIN);
    EXPECT_EQ(ToInt(none), 0);
    EXPECT_EQ(ToInt<int64_t>(9.3e18), INT64_MAX);
    EXPECT_EQ(ToInt<int64_t>(-9.3e18f), INT64_MIN);
    // Above the largest int64_t but within uint64_t, so the limits must be those of the target
    // type.
    EXPECT_EQ(ToInt<uint64_t>(1.8e19), 18000000000000000000u);
    EXPECT_EQ(ToInt<uint8_t>(255.9f), 255);
    EXPECT_EQ(ToInt<uint8_t>(256.0f), 255);
    EXPECT_EQ(ToInt<uint8_t>(-0.5f), 0);
    EXPECT_EQ(ToInt<uint32_t>(-5.0f), 0u);
}

TEST(Number, HalvesRoundToEven) {
    EXPECT_EQ(RoundHalfToEven(0.5f), 0);
    EXPECT_EQ(RoundHalfToEven(1.5f), 2);
    EXPECT_EQ(RoundHalfToEven(-2.5), -2);
    EXPECT_EQ(RoundHalfToEven(2.51), 3);
}

}  // namespace
}  // namespace engine
