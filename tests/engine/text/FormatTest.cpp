/*
 * Checks the filling of numbered placeholders, with optional width and number pattern, by
 * comparing whole results. The first test covers the placeholder syntax, the second the number
 * patterns, and the last the forms that must throw FormatError.
 */
#include "engine/text/Format.h"

#include <gtest/gtest.h>

#include <limits>
#include <vector>

namespace engine {
namespace {

TEST(Format, FillsPlaceholders) {
    EXPECT_EQ(Format("{1}:{0}:{1}", 1, "二"), "二:1:二");
    EXPECT_EQ(Format("{0} {1} {2} {3}", true, 1.5f, uint64_t{18446744073709551615u}, FormatValue()),
              "True 1.5 18446744073709551615 ");
    EXPECT_EQ(Format("{{{0}}}", std::string("x")), "{x}");
    // Without arguments the text comes back as it is, so even doubled braces stay doubled.
    EXPECT_EQ(Format("as {it} is {{0}}"), "as {it} is {{0}}");
    // Width counts characters, not bytes: "中a" is 2 wide, so 4 adds two spaces, on the left or, if
    // negative, on the right. A width that is too small cuts nothing.
    EXPECT_EQ(Format("[{0,4}][{0,-4}][{0,1}]", "中a"), "[  中a][中a  ][中a]");
    std::vector<FormatValue> arguments = {3, "ten"};
    EXPECT_EQ(Format("{0} of {1}", arguments), "3 of ten");
}

TEST(Format, NumbersFollowPattern) {
    struct {
        const char* form;
        FormatValue value;
        const char* text;
    } cases[] = {
        {"{0:D2}", 7, "07"},
        {"{0:D2}", -7, "-07"},
        {"{0:D2}", 123, "123"},
        {"{0,2:D2}", 5, "05"},
        {"{0:d}", 42, "42"},
        {"{0:D3}", 5.0, "005"},
        {"{0:D2}", std::numeric_limits<int64_t>::min(), "-9223372036854775808"},
        {"{0:D2}", "text", "text"},
        {"{0:00.000}", 3.14159f, "03.142"},
        {"{0:00.000}", 0, "00.000"},
        {"{0:0.00}", 0.005, "0.01"},
        {"{0:0.00}", 1.005, "1.01"},  // rounds the number as it is written, not as it is stored
        {"{0:0.00}", -0.001, "0.00"},
        {"{0:0.00}", 99.995, "100.00"},
        {"{0:0.00}", 1e20, "100000000000000000000.00"},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.0#}", 2, "2.0"},
        {"{0:#,##0.0}", 1234567.25, "1,234,567.3"},
        {"{0:0.0%}", 0.1234, "12.3%"},
        {"{0:约0.0万}", 3.25, "约3.3万"},
        {"{0:F1}", 2.25, "2.3"},
        {"{0:F0}", 0.5, "1"},
        {"{0:F0}", 0.4, "0"},
        {"{0:N0}", -1234567, "-1,234,567"},
        {"{0:0.00}", std::numeric_limits<double>::infinity(), "Infinity"},
    };
    // Halves round away from zero: 2.25 gives 2.3 with F1. A result that rounds to zero loses its
    // minus sign.
    for (const auto& [form, value, text] : cases) EXPECT_EQ(Format(form, value), text) << form;
}

TEST(Format, InvalidPlaceholdersThrow) {
    // One argument is passed because a call without arguments would not look at the braces at all.
    // It also makes {1} an index past the end.
    for (const char* text : {"{1}", "{-1}", "{}", "{a}", "{0", "}", "{0}}", "{0,x}", "{0:Q}", "{0:0;1}", "{0:0-0}"}) {
        EXPECT_THROW(Format(text, 1), FormatError) << text;
    }
    // D takes a floating-point value only if it is whole: 5.0 passes above, 1.5 does not.
    EXPECT_THROW(Format("{0:D2}", 1.5), FormatError);
}

}  // namespace
}  // namespace engine
