/*
 * Checks vector and colour arithmetic on values where rounding, zero lengths or limits matter.
 * Results that must be exact are compared with EXPECT_EQ, the others with a tolerance. Colours are
 * also read from hex text and written back.
 */
#include "engine/math/Vector.h"

#include <gtest/gtest.h>

#include "engine/math/Color.h"
#include "engine/math/Near.h"

namespace engine {
namespace {

// Three floats without padding that can be copied as bytes and set with braces; a constructor or
// another member would break this.
static_assert(std::is_trivially_copyable_v<Vec3> && std::is_aggregate_v<Vec3> && sizeof(Vec3) == 12);

TEST(Vector, ComputesUnitVectorsAnglesAndNearEquality) {
    EXPECT_THAT(Unit(Vec3{0, 3, -4}), Near({0, 0.6f, -0.8f}, 1e-6f));
    // Without a length there is no direction; the result is zero and not NaN.
    EXPECT_EQ(Unit(Vec3()), Vec3());
    EXPECT_FLOAT_EQ(Angle(Vec3{0, 0, 2}, {5, 0, 5}), 45);
    EXPECT_FLOAT_EQ(Angle(Vec3{1, 2, 3}, {-2, -4, -6}), 180);
    // 0.01 / 1000 is 1e-5 radians, and the cosine 1 - 5e-11 is 1 as a float.
    EXPECT_FLOAT_EQ(Angle(Vec3{1000, 0, 0}, {1000, 0.01f, 0}), 5.7295779e-4f);  // A cosine would lose it.
    EXPECT_EQ(Angle(Vec3{1, 2, 3}, {}), 0);
    EXPECT_FLOAT_EQ(Angle(Vec2{1, 0}, {0, -1}), 90);
    // The tolerance lies between these two differences, 0.000009 and 0.00002.
    EXPECT_TRUE(NearlyEqual(Vec3{1, 1, 1}, {1, 1, 1.000009f}));
    EXPECT_FALSE(NearlyEqual(Vec3{1, 1, 1}, {1, 1, 1.00002f}));
}

TEST(Vector, LerpStopsAtItsEnds) {
    Vec3 from{1, 2, 3}, to{0.1f, 1e8f, -3};
    EXPECT_EQ(Lerp(from, to, -1), from);
    EXPECT_EQ(Lerp(from, to, 1), to);  // To the bit, whatever the difference rounds to.
    EXPECT_EQ(Lerp(from, to, 2), to);
    EXPECT_EQ(Lerp(color::Black, color::White, 0.5f), (Color{0.5f, 0.5f, 0.5f, 1}));
}

TEST(Color, ConvertsHexTextBothWays) {
    EXPECT_EQ(ParseHexColor("ff0000"), color::Red);
    EXPECT_EQ(ParseHashHexColor("#00fF0080"), (Color{0, 1, 0, 128 / 255.0f}));
    // Exactly six or eight hex digits are accepted. Signs, blanks and 0x are refused, though
    // common number parsers take them.
    for (const char* text : {"", "#ff0000", "ff000", "ff00000", "ff00g0", "-f0000", "0xffff", " ff000", "ff0000ff0"}) {
        EXPECT_EQ(ParseHexColor(text), std::nullopt) << text;
    }
    for (const char* text : {"", "#", "ff0000", "##ff000"}) EXPECT_EQ(ParseHashHexColor(text), std::nullopt) << text;
    // Channels are limited to 0 to 1 first, then cut: 0.5 * 255 = 127.5 gives 7F.
    EXPECT_EQ(ToHexText({1, 0.5f, -1, 7}), "FF7F00FF");
    // Though fractions are cut, a parsed byte must not come back one lower.
    EXPECT_EQ(ToHexText(*ParseHexColor("01FE7F80")), "01FE7F80");
}

}  // namespace
}  // namespace engine
