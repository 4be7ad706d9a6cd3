/*
 * Checks regular expression search, named groups and replacement on UTF-8 text. A match reports
 * its place both in bytes and in UTF-16 units. Faulty patterns and searches that take too long
 * both end in ParseError.
 */
#include "engine/text/Pattern.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/text/ParseError.h"

namespace engine {
namespace {

TEST(Pattern, LazyRepeatsEndAtTheFirstClosingTag) {
    // SingleLine lets the dot match a line break; without it the last check of this test finds
    // nothing.
    const Pattern link("<href param=(.*?)>(.*?)</href>", Pattern::SingleLine);
    const std::string text = "中😀<href param=1>a\nb</href>x<href param=2></href>";
    auto matches = link.FindAll(text);
    ASSERT_EQ(matches.size(), 2u);
    EXPECT_EQ(matches[0][2], "a\nb");
    // 中 is 1 unit and 3 bytes, 😀 2 units and 4 bytes, hence 3 here and 7 below.
    EXPECT_EQ(matches[0].Utf16Index(), 3u);  // in UTF-16 units
    EXPECT_EQ(matches[0].ByteBegin(), 7u);
    EXPECT_EQ(matches[0].LengthInUtf16(), 24u);
    EXPECT_EQ(matches[1][1], "2");
    EXPECT_EQ(matches[1][2], "");
    // The first match ends at 3 + 24 = 27, and the x takes one more unit.
    EXPECT_EQ(matches[1].Utf16Index(), 28u);
    EXPECT_EQ(text.substr(matches[1].ByteBegin()), matches[1].Text());

    EXPECT_FALSE(Pattern("<href param=(.*?)>(.*?)</href>").Find("<href param=1>a\nb</href>"));
}

TEST(Pattern, FindsNamedGroups) {
    const Pattern model("(.*?[^a-zA-Z]|^)(mali)([^a-zA-Z].*?[\\D]|[^a-zA-Z0-9]{0,1})(?<ID>\\d{3})([\\D].*|$)",
                        Pattern::IgnoreCase);
    const std::string name = "ARM Mali-T880 MP4";
    auto match = model.Find(name);
    ASSERT_TRUE(match);
    EXPECT_EQ((*match)["ID"], "880");
    EXPECT_EQ((*match)[2], "Mali");
    // IgnoreCase applies to the searched text, not to the names of groups.
    EXPECT_THROW((*match)["id"], std::out_of_range);
    EXPECT_THROW((*match)[9], std::out_of_range);
    // "mali" occurs inside "Normalise", but the pattern wants no letter next to it.
    EXPECT_FALSE(model.Find("Normalise 880"));
}

TEST(Pattern, ReplaceKeepsTextBetweenMatches) {
    const Pattern emoji("{([0-9]+)}");
    auto wrap = [](const PatternMatch& match) { return "<" + std::string(match[1]) + ">"; };
    EXPECT_EQ(emoji.Replace("中{1}{a}{22}", wrap), "中<1>{a}<22>");
    EXPECT_EQ(emoji.Replace("", wrap), "");
    // Empty matches neither repeat for ever nor cut a character.
    EXPECT_EQ(Pattern("x*").Replace("中x", [](auto&) { return "-"; }), "-中--");
}

TEST(Pattern, InvalidPatternsAndEndlessSearchesThrow) {
    EXPECT_THROW(Pattern("a(b"), ParseError);
    // The nested repeats can split the a's in exponentially many ways before the search fails at
    // the "!".
    EXPECT_THROW(Pattern("(a+)+$").Find(std::string_view("aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa!")), ParseError);
    EXPECT_EQ(Pattern("b").FindAll("\xFF b \xE6").size(), 1u);
}

}  // namespace
}  // namespace engine
