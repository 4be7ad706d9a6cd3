/*
 * Evaluates curves and gradients at chosen times and compares the results with values worked out
 * by hand. A curve key holds a time, a value and the slopes on arrival and departure; between two
 * keys these shape a cubic. Keys are kept sorted by time whatever way they come in, and outside
 * them the nearest end holds unless the curve loops.
 */
#include "engine/math/Curve.h"

#include <gtest/gtest.h>

#include <limits>
#include <stdexcept>

#include "engine/math/Color.h"
#include "engine/math/Gradient.h"

namespace engine {
namespace {

TEST(Curve, FollowsItsKeysAndHoldsTheEnds) {
    EXPECT_EQ(Curve().Evaluate(1), 0);
    EXPECT_EQ(Curve({{3, 5}}).Evaluate(1), 5);

    Curve flat({{3, 7}, {1, 5}});  // Given out of order.
    EXPECT_EQ(flat.LastTime(), 3);
    EXPECT_EQ(flat.Evaluate(0), 5);
    // A quarter of the way with level slopes: 3 * 0.25² - 2 * 0.25³ = 0.15625 of the difference 2,
    // added to 5.
    EXPECT_FLOAT_EQ(flat.Evaluate(1.5f), 5.3125f);
    EXPECT_FLOAT_EQ(flat.Evaluate(2), 6);
    EXPECT_EQ(flat.Evaluate(9), 7);

    // A cubic is met exactly by its own values and slopes: t³ - t.
    Curve cubic({{-1, 0, 0, 2}, {1, 0, 2, 0}, {3, 24, 26, 0}});
    // The slope of t³ - t is 3t² - 1, so 2 at time 1. The key was made with 0 on its way out,
    // which would bend the second half.
    cubic.ReplaceKey(1, {1, 0, 2, 2});
    for (float t : {-0.5f, 0.25f, 1.0f, 1.5f, 2.75f}) EXPECT_NEAR(cubic.Evaluate(t), t * t * t - t, 1e-5f) << t;
}

TEST(Curve, JumpsBetweenKeysWithSameTime) {
    Curve steps({{0, 1}, {1, 1}, {1, 5}, {2, 5}});
    EXPECT_FLOAT_EQ(steps.Evaluate(0.999f), 1);
    // At the shared time the later of the two keys counts.
    EXPECT_FLOAT_EQ(steps.Evaluate(1), 5);
    EXPECT_EQ(steps.ReplaceKey(1, {1, 3}), 1u);  // Stays before its twin.
    EXPECT_FLOAT_EQ(steps.Evaluate(1), 5);
}

TEST(Curve, LoopsFromTheFirstKey) {
    Curve curve({{1, 0, 1, 1}, {3, 2, 1, 1}});
    EXPECT_FLOAT_EQ(curve.Evaluate(4), 2);
    curve.SetLoops(true);
    // The end of the loop still gives the last value, not the first one again.
    EXPECT_FLOAT_EQ(curve.Evaluate(3), 2);
    EXPECT_FLOAT_EQ(curve.Evaluate(4), 1);
    // The loop is 2 long and starts at 1: 7.5 is 6.5 after the start, which leaves 0.5 after three
    // rounds, so time 1.5.
    EXPECT_FLOAT_EQ(curve.Evaluate(7.5f), 0.5f);
    // Times before the first key aren't wrapped; that would give 1.
    EXPECT_FLOAT_EQ(curve.Evaluate(0), 0);
    curve.SetKeys({{2, 8}});
    // A single key makes a loop of length 0, which must not be divided by.
    EXPECT_EQ(curve.Evaluate(5), 8);
}

TEST(Curve, ChangedKeysStaySortedByTime) {
    Curve curve;
    EXPECT_EQ(curve.AddKey({2, 20}), 0u);
    EXPECT_EQ(curve.AddKey({1, 10}), 0u);
    EXPECT_EQ(curve.AddKey({3, 30}), 2u);
    // The returned index is the key's new place: time 1 becomes 4 and moves behind 2 and 3.
    EXPECT_EQ(curve.ReplaceKey(0, {4, 40}), 2u);
    EXPECT_EQ(curve.ReplaceKey(1, {1, 50}), 0u);
    EXPECT_EQ(curve.Keys(), (std::vector<CurveKey>{{1, 50}, {2, 20}, {4, 40}}));
    EXPECT_THROW(curve.ReplaceKey(3, {}), std::out_of_range);
}

TEST(Curve, SmoothsTangents) {
    Curve curve({{0, 0}, {1, 4}, {3, 0}});  // Lines with slopes 4 and -2.
    // The weight runs from -1, only the line after the key, to 1, only the line before it. For 0.5
    // this is 0.75 * 4 + 0.25 * -2 = 2.5.
    auto slope = [&](size_t index, float weight) {
        curve.SmoothTangents(index, weight);
        EXPECT_EQ(curve.Keys()[index].inTangent, curve.Keys()[index].outTangent);
        return curve.Keys()[index].inTangent;
    };
    EXPECT_FLOAT_EQ(slope(1, 0), 1);
    EXPECT_FLOAT_EQ(slope(1, 0.5f), 2.5f);
    EXPECT_FLOAT_EQ(slope(1, -1), -2);
    EXPECT_FLOAT_EQ(slope(0, 0.5f), 4);  // The ends have one line only.
    EXPECT_FLOAT_EQ(slope(2, 0.5f), -2);
}

TEST(Gradient, BlendsBetweenKeys) {
    EXPECT_EQ(Gradient().Evaluate(0.5f), color::White);
    Gradient gradient({{1, color::Blue}, {0.5f, color::Red}, {0.5f, color::Green}});
    EXPECT_EQ(gradient.Evaluate(0), color::Red);
    // Halfway from 0.5 to 1. Of the two keys at 0.5 the later one, green, starts this blend, while
    // red holds before them.
    EXPECT_EQ(gradient.Evaluate(0.75f), (Color{0, 0.5f, 0.5f, 1}));
    EXPECT_EQ(gradient.Evaluate(1), color::Blue);
}

TEST(Curve, InfiniteSlopesAreSteps) {
    constexpr float step = std::numeric_limits<float>::infinity();
    // An infinite slope on either side of a section makes it hold its first value up to the next
    // key.
    Curve curve({{0, 1, 0, step}, {1, 2, 0, 0}, {2, 3, step, 0}});
    EXPECT_EQ(curve.Evaluate(0.9f), 1);
    EXPECT_EQ(curve.Evaluate(1), 2);
    EXPECT_EQ(curve.Evaluate(1.9f), 2);
}

}  // namespace
}  // namespace engine
