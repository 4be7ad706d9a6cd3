/*
 * Draws many numbers from generators with fixed seeds and checks their limits and spread, so each
 * run sees the same draws. Only the generators of the threads are compared without a given seed.
 */
#include "engine/math/Random.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

namespace engine {
namespace {

TEST(Random, RangesStayWithinTheirLimits) {
    Random random(3);
    std::set<int> drawn;
    // The upper limit is left out for integers, so 2 never appears; 1000 draws are plenty to meet
    // the other four.
    for (int i = 0; i < 1000; ++i) drawn.insert(random.Range(-2, 2));
    EXPECT_EQ(drawn, (std::set<int>{-2, -1, 0, 1}));
    EXPECT_EQ(random.Range(5, 5), 5);
    // An empty or reversed range gives its first limit.
    EXPECT_EQ(random.Range(5, 2), 5);
    // The width of this range, 2³² - 1, doesn't fit into an int.
    EXPECT_LT(random.Range(INT32_MIN, INT32_MAX), INT32_MAX);

    // Both start outside the range, so the first draw replaces them.
    float least = 9, greatest = -9;
    for (int i = 0; i < 10000; ++i) {
        float value = random.Range(0.1f, 0.7f);
        least = std::min(least, value);
        greatest = std::max(greatest, value);
    }
    EXPECT_TRUE(least >= 0.1f && least < 0.101f) << least;
    EXPECT_TRUE(greatest <= 0.7f && greatest > 0.699f) << greatest;
}

TEST(Random, SameSeedGivesSameNumbers) {
    Random first(42), second(43);
    uint64_t start = first();
    EXPECT_NE(start, second());
    second.Seed(42);
    EXPECT_EQ(start, second());

    // Each thread has a generator of its own, and two of them must not give the same sequence.
    uint64_t here = Random::OfThread()(), there = 0;
    std::thread([&] { there = Random::OfThread()(); }).join();
    EXPECT_NE(here, there);
}

TEST(Random, PointsFillTheSphere) {
    Random random(1);
    Vec3 sum;
    int inner = 0;
    for (int i = 0; i < 8000; ++i) {
        Vec3 point = random.PointInUnitSphere();
        ASSERT_LE(Length(point), 1);
        inner += Length(point) < 0.5f;
        sum += point;
    }
    // 0.5³ * 8000 = 1000 points are expected, with a standard deviation of about 30, so 120 leaves
    // ample room.
    EXPECT_NEAR(inner, 1000, 120);  // An eighth of the volume.
    EXPECT_LT(Length(sum / 8000), 0.03f);
}

}  // namespace
}  // namespace engine
