/*
 * Checks reading numbers from text and writing them back. TryParse answers a failure with nullopt,
 * ParseOr with a given default, and Parse with a ParseError that says what is wrong. ToText must
 * give text that Parse turns into the same value again.
 */
#include "engine/text/Numbers.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <limits>
#include <string>

#include "engine/text/ParseError.h"

namespace engine {
namespace {

TEST(Numbers, ParseTakesWholeNumbersThatFit) {
    EXPECT_EQ(TryParse<int16_t>("-32768"), -32768);
    EXPECT_EQ(TryParse<int16_t>("32768"), std::nullopt);
    // White space around the number and a single plus sign are accepted, but not white space
    // within it.
    EXPECT_EQ(TryParse<int32_t>(" +17\r\n"), 17);
    EXPECT_EQ(TryParse<int64_t>("9223372036854775807"), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(TryParse<int64_t>("9223372036854775808"), std::nullopt);
    for (const char* text : {"", " ", "+", "+-1", "--1", "1.0", "1e3", "0x10", "12a", "1 2"}) {
        EXPECT_EQ(TryParse<int32_t>(text), std::nullopt) << text;
    }
    EXPECT_EQ(ParseOr("x", 5), 5);
    EXPECT_EQ(Parse<int>("12"), 12);
    EXPECT_THROW(Parse<int>("12.5"), ParseError);
}

TEST(Numbers, ParseErrorsExplainProblem) {
    // Returns an empty text if nothing is thrown, which matches none of the expected messages.
    auto problem = [](auto parse, const char* text) -> std::string {
        try {
            parse(text);
        } catch (const ParseError& failure) {
            return failure.what();
        }
        return "";
    };
    for (const char* text : {"", "1,5", "1.0", "1e3"})
        EXPECT_EQ(problem(Parse<int>, text), '"' + std::string(text) + "\" is not a whole number");
    EXPECT_EQ(problem(Parse<int16_t>, "40000"), "\"40000\" is out of range");
    // A negative number for an unsigned type is well formed, so it counts as out of range.
    EXPECT_EQ(problem(Parse<uint16_t>, "-5"), "\"-5\" is out of range");
    EXPECT_EQ(problem(Parse<float>, "1e39"), "\"1e39\" is out of range");
    // A single comma between digits is taken for a decimal comma, and the hint shows the corrected
    // number. "1,2,3" below gets no hint.
    EXPECT_EQ(problem(Parse<float>, "0,4"), "\"0,4\" is not a number; write decimals with a point, such as 0.4");
    for (const char* text : {"fast", "1,2,3"})
        EXPECT_EQ(problem(Parse<float>, text), '"' + std::string(text) + "\" is not a number");
}

TEST(Numbers, ParseReadsFractionsWithAPoint) {
    EXPECT_EQ(TryParse<float>(" 1.5 "), 1.5f);
    EXPECT_EQ(TryParse<double>("+.5"), 0.5);
    EXPECT_EQ(TryParse<double>("-2e-3"), -0.002);
    for (const char* text : {"", "1,5", "1e400", "nan", "inf", "1.5f"})
        EXPECT_EQ(TryParse<double>(text), std::nullopt) << text;
    // 1e39 fits a double but exceeds the largest float, about 3.4e38; the range is that of the
    // requested type.
    EXPECT_EQ(TryParse<float>("1e39"), std::nullopt);
}

TEST(Numbers, ToTextWritesShortestFormThatReadsBack) {
    EXPECT_EQ(ToText(1.0f), "1");
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(0.1), "0.1");
    // The type decides how many digits are needed: 0.1 is enough to find the float again, but the
    // same value as a double needs all of these.
    EXPECT_EQ(ToText(double{0.1f}), "0.10000000149011612");
    EXPECT_EQ(ToText(-1234567.5), "-1234567.5");
    EXPECT_EQ(ToText(100000.0), "100000");
    // Negative zero loses its sign, so this value does not come back bit for bit.
    EXPECT_EQ(ToText(-0.0), "0");
    EXPECT_EQ(ToText(1e300), "1e+300");
    EXPECT_EQ(ToText(std::numeric_limits<float>::infinity()), "Infinity");
    // Includes 5e-324, the smallest positive double, where too few digits or a flush to zero would
    // show.
    for (double value : {1.0 / 3, 1e-6, -0.0000012345678901234567, 9999999999999998.0, 5e-324}) {
        EXPECT_EQ(Parse<double>(ToText(value)), value);
    }
}

}  // namespace
}  // namespace engine
