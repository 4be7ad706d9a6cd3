/*
 * Checks integer arithmetic in which 10000 stands for 1, together with its conversions from
 * floats, texts and frames. The table pins down rounding and approximation errors as well as round
 * results, so a more accurate formula would fail here too.
 */
#include "core/scripts/SGMath.h"

#include <gtest/gtest.h>

#include "engine/text/ParseError.h"

namespace QEND {

TEST(SGMath, GivesExactFixedPointResults) {
    const SGMath math;
    struct Case {
        const char* what;
        int64_t got, expected;
    };
    // The weight of LerpD4 belongs to the first value: 100 * 0.25 + 200 * 0.75 is 175. Half of -7
    // is cut from -3.5 to -3. Angles count tenths of a degree, so 300 means 30 degrees.
    const Case cases[] = {
        {"one second", math.TimeD4ToFrames(10000), 17},
        {"17 frames", math.FramesToTimeD4(17), 10000},
        {"a frame is lost", math.TimeD4ToFrames(math.FramesToTimeD4(1)), 0},
        {"1.5", math.FloatD3ToIntD4(1.5f), 15000},
        {"-1.5, with the bias upwards", math.FloatD3ToIntD4(-1.5f), -14990},
        {"text 1.5", math.StringD3ToIntD4(" 1.5 "), 15000},
        {"text 2", math.StringD3ToIntD4("2"), 20000},
        {"text -0.25", math.StringD3ToIntD4("-0.25"), -2500},
        {"five decimals stay", math.StringD3ToIntD4("1.23456"), 123456},
        {"a quarter of the first", math.LerpD4(100, 200, 2500), 175},
        {"half of -7", math.LerpD4(-7, 0, 5000), -3},
        {"root of 1", math.SqrtD4(10000), 10000},
        {"root of 4", math.SqrtD4(40000), 20000},
        {"root of 0.01", math.SqrtD4(100), 1000},
        {"a rough root", math.SqrtD4(0), 97},
        {"another one", math.SqrtD4(1), 129},
        {"a far one", math.SqrtD4(1'000'000'000'000), 129619159},
        {"sin 30", math.SinD4(300), 5000},
        {"sin 150", math.SinD4(1500), 5000},
        {"sin 270", math.SinD4(2700), -10000},
        {"sin 359.9", math.SinD4(3599), -17},
        {"sin -30", math.SinD4(-300), -5000},
        {"sin 450", math.SinD4(4500), 10000},
        {"cos 0", math.CosD4(0), 10000},
        {"cos 150", math.CosD4(1500), -8660},
        {"cos 90", math.CosD4(900), 0},
    };
    for (const Case& row : cases) EXPECT_EQ(row.got, row.expected) << row.what;
    // The fourth decimal is cut, not rounded: -1.2345 becomes -1.234.
    EXPECT_FLOAT_EQ(math.IntD4ToFloatD3(-12345), -1.234f);
    // A direction along negative z gives 270 rather than -90.
    EXPECT_NEAR(math.DirToAngleFloat({0, 0, -10000}), 270, 0.001);
    EXPECT_THROW(math.StringD3ToIntD4("far"), engine::ParseError);
}

}  // namespace QEND
