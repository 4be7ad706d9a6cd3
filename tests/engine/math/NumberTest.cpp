#include "engine/math/Number.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Number, ToIntCutsAndSaturates) {
    constexpr float huge = std::numeric_limits<float>::infinity(), none = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(ToInt(2.9f), 2);
    EXPECT_EQ(ToInt(-2.9f), -2);
    EXPECT_EQ(ToInt(2147483648.0f), INT32_MAX);
    EXPECT_EQ(ToInt(2147483646.9), 2147483646);
    EXPECT_EQ(ToInt(-huge), INT32_MIN);
    EXPECT_EQ(ToInt(none), 0);
    EXPECT_EQ(ToInt<int64_t>(9.3e18), INT64_MAX);
    EXPECT_EQ(ToInt<int64_t>(-9.3e18f), INT64_MIN);
    EXPECT_EQ(ToInt<uint64_t>(1.8e19), 18000000000000000000u);
    EXPECT_EQ(ToInt<uint8_t>(255.9f), 255);
    EXPECT_EQ(ToInt<uint8_t>(256.0f), 255);
    EXPECT_EQ(ToInt<uint8_t>(-0.5f), 0);
    EXPECT_EQ(ToInt<uint32_t>(-5.0f), 0u);
}

TEST(Number, HalvesRoundToEven) {
    EXPECT_EQ(RoundToEven(0.5f), 0);
    EXPECT_EQ(RoundToEven(1.5f), 2);
    EXPECT_EQ(RoundToEven(-2.5), -2);
    EXPECT_EQ(RoundToEven(2.51), 3);
}

TEST(Number, SmoothApproachDoesNotDependOnTheFrameRate) {
    auto after = [](float seconds, int steps) {
        float value = 10, velocity = 0;
        for (int i = 0; i < steps; ++i) value = SmoothApproach(value, 2, velocity, 0.3f, seconds / steps);
        return value;
    };
    // With 2 / 0.3 per second, after 0.3 s 3 / e² of the way is left.
    EXPECT_NEAR(after(0.3f, 1), 2 + 8 * 3 * std::exp(-2.0f), 1e-4f);
    EXPECT_NEAR(after(0.3f, 60), after(0.3f, 1), 1e-3f);
    EXPECT_NEAR(after(10, 7), 2, 1e-4f);

    float velocity = 3;
    EXPECT_EQ(SmoothApproach(10, 2, velocity, 0.3f, 0), 10);  // A paused game.
    EXPECT_EQ(velocity, 3);
    EXPECT_FLOAT_EQ(SmoothApproach(10, 2, velocity, 0, 0.02f), 2);
}

}  // namespace
}  // namespace engine
