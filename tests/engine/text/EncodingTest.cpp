/*
 * Checks how bytes in UTF-8 and GB18030 become valid UTF-8 text, and how positions in UTF-16 units
 * map onto that text. Damaged input is expected to give U+FFFD marks in the result, not an
 * exception. The position helpers take any index, even one inside a surrogate pair or past the
 * end.
 */
#include "engine/text/Encoding.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Encoding, BadUtf8BecomesReplacementCharacters) {
    struct {
        std::string_view bytes, text;
    } cases[] = {
        {"", ""},
        {"plain text, longer than a block of eight", "plain text, longer than a block of eight"},
        {"战斗 \xF0\x9F\x98\x80!", "战斗 😀!"},
        {"a\xFFz", "a\uFFFDz"},
        {"a\x80\x80z", "a\uFFFD\uFFFDz"},
        {"\xE6\x88", "\uFFFD"},                           // cut off: one for the whole rest
        {"\xE6\x88z", "\uFFFDz"},                         // the next character survives
        {"\xC0\x80", "\uFFFD\uFFFD"},                     // overlong zero
        {"\xE0\x9F\xBF", "\uFFFD\uFFFD\uFFFD"},           // overlong
        {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},           // half a surrogate pair
        {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"}  // behind the last character
    };
    for (const auto& [bytes, text] : cases) EXPECT_EQ(ToValidUtf8(BytesOf(bytes)), text) << bytes;
}

TEST(Encoding, FieldsEndAtTheFirstZero) {
    using namespace std::string_view_literals;
    // The sv suffix keeps the zeros in the view; built from a plain literal, it would stop at the
    // first one and the junk would not be tested.
    EXPECT_EQ(DecodeUntilZero(BytesOf("名字\0\0junk"sv)), "名字");
    EXPECT_EQ(DecodeUntilZero(BytesOf("\0x"sv)), "");
    EXPECT_EQ(DecodeUntilZero(BytesOf("full")), "full");
    // Unlike DecodeUntilZero, ToValidUtf8 treats a zero as an ordinary character.
    EXPECT_EQ(ToValidUtf8(BytesOf("a\0b"sv)), "a\0b"sv);
}

TEST(Encoding, DecodesGb18030) {
    EXPECT_EQ(DecodeGb18030(std::vector<uint8_t>{0xD6, 0xD0, 0xCE, 0xC4, 'A'}), "中文A");
    // Four-byte characters, and more text than one conversion buffer holds.
    std::vector<uint8_t> longBytes;
    std::string longText;
    for (int i = 0; i < 3000; ++i) {
        // Each round adds 2 + 4 + 2 bytes, so the input reaches 24000 bytes and the UTF-8 result
        // 27000.
        longBytes.insert(longBytes.end(), {0xA8, 0xA6, 0x94, 0x39, 0xFC, 0x36, 0xD6, 0xD0});
        longText += "é😀中";
    }
    EXPECT_EQ(DecodeGb18030(longBytes), longText);

    // 0xFF starts no character, and the final 0xD6 lacks its second byte; each gives one mark.
    EXPECT_EQ(DecodeGb18030(std::vector<uint8_t>{'a', 0xFF, 'b', 0xD6}), "a\uFFFDb\uFFFD");
}

TEST(Encoding, Utf16PositionsMapToByteOffsets) {
    const std::string text = "a中😀z";  // 1 + 1 + 2 + 1 units, 1 + 3 + 4 + 1 bytes
    EXPECT_EQ(Utf16Length(text), 5u);
    size_t offsets[] = {0, 1, 4, 4, 8, 9, 9};  // position 3 is inside the pair, 6 behind the end
    for (size_t position = 0; position < std::size(offsets); ++position) {
        EXPECT_EQ(ByteOffsetOfUtf16(text, position), offsets[position]) << position;
    }
    // The third argument is a count: units 1 to 3 are bytes 1 to 7.
    EXPECT_EQ(Utf16Part(text, 1, 3), "中😀");
    EXPECT_EQ(Utf16Part(text, 4), "z");
    EXPECT_EQ(Utf16Part(text, 9), "");

    EXPECT_EQ(ToUtf16(text), u"a中😀z");
}

}  // namespace
}  // namespace engine
