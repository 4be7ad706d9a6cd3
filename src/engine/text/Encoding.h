// Texts are UTF-8 everywhere. These functions make such texts from bytes that came from outside, and count and cut them
// in UTF-16 units, the measure of the game's stored and displayed text positions.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

inline constexpr char32_t ReplacementCharacter = 0xFFFD;

// The same memory seen as bytes or as characters.
inline std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view CharsOf(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Returns the bytes as valid UTF-8: those that aren't become U+FFFD.
std::string ToValidUtf8(std::span<const uint8_t> bytes);
// The text in a field of fixed size: it ends before the first zero byte.
std::string DecodeUntilZero(std::span<const uint8_t> bytes);
std::string_view WithoutByteOrderMark(std::string_view text);

// Converts text from GB18030, which includes GB2312 and GBK. Bad bytes become U+FFFD.
std::string DecodeGb18030(std::span<const uint8_t> bytes);

std::u16string ToUtf16(std::string_view text);

// Reads the character at `offset` and moves `offset` behind it; bad bytes read as U+FFFD.
char32_t NextCharacter(std::string_view text, size_t& offset);
void AppendCharacter(std::string& text, char32_t character);

// Convert between positions in UTF-16 units and byte offsets. A position inside a surrogate pair counts as the start of
// its character, one behind the end as the end.
size_t Utf16Length(std::string_view text);
size_t ByteOffsetOfUtf16(std::string_view text, size_t position);
std::string_view Utf16Part(std::string_view text, size_t position, size_t length = std::string_view::npos);

}  // namespace engine
