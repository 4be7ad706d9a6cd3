/*
 * Checks helpers for comparing, trimming, splitting, joining and cleaning UTF-8 text. Case and
 * white space are handled beyond ASCII. The trimming and splitting functions return views into a
 * named string but own their text when given a temporary one.
 */
#include "engine/text/Text.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using ::testing::ElementsAre;

TEST(Text, CaseIsIgnoredBeyondAscii) {
    EXPECT_EQ(LowerCase("UI/Atlas ÄÖ ПРИВЕТ 中 Ａ"), "ui/atlas äö привет 中 ａ");
    EXPECT_TRUE(EqualIgnoringCase("D41D8CD9", "d41d8cd9"));
    EXPECT_TRUE(EqualIgnoringCase("Ä", "ä"));
    EXPECT_FALSE(EqualIgnoringCase("abc", "abcd"));
    EXPECT_LT(CompareIgnoringCase("abc", "ABD"), 0);
    EXPECT_GT(CompareIgnoringCase("abcd", "ABC"), 0);
    EXPECT_TRUE(StartsWithIgnoringCase("UI/Atlas/en", "ui/atlas/"));
    EXPECT_TRUE(EndsWithIgnoringCase("face.PNG", "png"));
    // A suffix longer than the text must give false and not read before its start.
    EXPECT_FALSE(EndsWithIgnoringCase("g", "png"));
}

TEST(Text, TrimTakesAllWhiteSpaceOfBothEnds) {
    EXPECT_EQ(Trim(" \t\r\n  a b 　"), "a b");  // with a no-break space and a wide one
    EXPECT_EQ(Trim("　\n"), "");
    EXPECT_EQ(Trim(""), "");
    EXPECT_EQ(Trim("中"), "中");
}

TEST(Text, SplitKeepsEmptyParts) {
    // The number of parts is one more than that of separators: three commas give four parts, even
    // at the end.
    EXPECT_THAT(Split("1,,2,", ','), ElementsAre("1", "", "2", ""));
    EXPECT_THAT(Split("", ','), ElementsAre(""));
    // The separator counts as a whole, so the single bar stays in the second part.
    EXPECT_THAT(Split("a||b|c", "||"), ElementsAre("a", "b|c"));
    EXPECT_THAT(Split("名，字", "，"), ElementsAre("名", "字"));
    EXPECT_THAT(Split("abc", ""), ElementsAre("abc"));
    // Here each character separates on its own, so \r\n leaves an empty part between the two.
    EXPECT_THAT(SplitAny("a\r\nb\nc", "\r\n"), ElementsAre("a", "", "b", "c"));
}

TEST(Text, PartsOfTemporariesOwnTheirText) {
    // The text is too long for a string's inner buffer in the usual libraries, so a view left
    // behind would point to freed memory.
    auto make = [] { return std::string("a part that lies on the heap, another part that lies on the heap "); };
    auto parts = Split(make(), ',');
    static_assert(std::same_as<decltype(parts), std::vector<std::string>>);
    EXPECT_THAT(parts, ElementsAre("a part that lies on the heap", " another part that lies on the heap "));
    static_assert(std::same_as<decltype(Trim(make())), std::string>);
    std::string kept = make();
    // A named string outlives the call, so no copy is made; the view is valid only as long as the
    // string is unchanged.
    static_assert(std::same_as<decltype(Trim(kept)), std::string_view>);
}

TEST(Text, ReplaceAllReplacesEachOccurrence) {
    EXPECT_EQ(ReplaceAll("a\\nb\\nc", "\\n", "\n"), "a\nb\nc");
    // Inserted text is not searched again, or this replacement would never end.
    EXPECT_EQ(ReplaceAll("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
    EXPECT_EQ(Join(std::vector<std::string>{"1", "", "3"}, "#"), "1##3");
}

TEST(Text, StripMarkupLeavesOtherBrackets) {
    EXPECT_EQ(StripBracketMarkup("[ff0000]red[-] [b]fat[/b] [url=a]b[/url] [FF00FF80]x"), "red fat b x");
    // Two or four hex digits are no colour and stay. Taking [b] out of "[[b]x]" leaves "[x]", and
    // a tag without its closing bracket stays too.
    EXPECT_EQ(StripBracketMarkup("[12]Name [ffff] [[b]x] [/b"), "[12]Name [ffff] [x] [/b");
}

}  // namespace
}  // namespace engine
