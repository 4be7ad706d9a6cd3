/*
 * Makes valid UTF-8 from outside bytes and relates byte offsets to UTF-16 units. `NextCharacter`
 * is the decoder that the repair, the conversion to UTF-16 and the search for a position share, so
 * bad bytes count the same in them. `Utf16Length` looks only at single bytes, and GB18030 goes
 * through iconv instead. No state is kept between calls.
 */
#include "engine/text/Encoding.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <system_error>

namespace engine {
namespace {

constexpr std::string_view Replacement = "\uFFFD";

// Returns the offset of the next byte that is not ASCII, or the end. The mask tests the top bits
// of eight bytes at once, whatever the byte order; the second loop finds the exact byte and
// handles a rest shorter than eight.
size_t SkipAscii(std::string_view text, size_t offset) {
    uint64_t block;
    while (offset + sizeof(block) <= text.size()) {
        std::memcpy(&block, text.data() + offset, sizeof(block));
        if (block & 0x8080808080808080) break;
        offset += sizeof(block);
    }
    while (offset < text.size() && static_cast<uint8_t>(text[offset]) < 0x80) ++offset;
    return offset;
}

class Converter {
public:
    Converter(const char* to, const char* from) : handle_(iconv_open(to, from)) {
        // When this throws, the destructor does not run, so a failed handle is not closed.
        if (handle_ == reinterpret_cast<iconv_t>(-1)) {
            throw std::system_error(errno, std::generic_category(), "text conversion");
        }
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;
    ~Converter() { iconv_close(handle_); }

    std::string Convert(std::string_view input) {
        std::string output;
        char buffer[4096];
        // iconv does not write to its input.
        char* next = const_cast<char*>(input.data());
        size_t remaining = input.size();
        while (remaining > 0) {
            char* free = buffer;
            size_t space = sizeof(buffer);
            bool failed = iconv(handle_, &next, &remaining, &free, &space) == static_cast<size_t>(-1);
            // Saved before `append`, which may change `errno`.
            int error = errno;
            output.append(buffer, free);
            // E2BIG only means that the buffer is full, and the next round goes on from `next`.
            // After other errors `next` is at the bad or cut-off sequence; one byte of it is
            // skipped, so that the loop comes to an end.
            if (failed && error != E2BIG) {
                output += Replacement;
                ++next;
                --remaining;
            }
        }
        return output;
    }

private:
    iconv_t handle_;
};

}  // namespace

// Needs an `offset` below the size of the text. For the bytes E2 82 AC the value grows from 0x2 to
// 0x82 to 0x20AC.
char32_t NextCharacter(std::string_view text, size_t& offset) {
    auto lead = static_cast<uint8_t>(text[offset++]);
    if (lead < 0x80) return lead;

    // The bounds of the second byte keep out overlong forms, surrogates and what lies behind U+10FFFF.
    uint8_t lowest = 0x80, highest = 0xBF;
    int following;
    char32_t character;
    if (lead >= 0xC2 && lead <= 0xDF) {
        following = 1;
        character = lead & 0x1F;
    } else if (lead >= 0xE0 && lead <= 0xEF) {
        following = 2;
        character = lead & 0x0F;
        if (lead == 0xE0) lowest = 0xA0;
        if (lead == 0xED) highest = 0x9F;
    } else if (lead >= 0xF0 && lead <= 0xF4) {
        following = 3;
        character = lead & 0x07;
        if (lead == 0xF0) lowest = 0x90;
        if (lead == 0xF4) highest = 0x8F;
    } else {
        return ReplacementCharacter;
    }
    for (; following > 0; --following, ++offset) {
        if (offset == text.size()) return ReplacementCharacter;
        auto byte = static_cast<uint8_t>(text[offset]);
        // The byte that does not fit is not consumed, as it may begin a character: in E2 82 41 the
        // first two bytes give one U+FFFD, and 41 is then read as "A".
        if (byte < lowest || byte > highest) return ReplacementCharacter;
        character = character << 6 | (byte & 0x3F);
        lowest = 0x80;
        highest = 0xBF;
    }
    return character;
}

void AppendCharacter(std::string& text, char32_t character) {
    auto follow = [&](int shift) { text.push_back(static_cast<char>(0x80 | (character >> shift & 0x3F))); };
    if (character < 0x80) {
        text.push_back(static_cast<char>(character));
    } else if (character < 0x800) {
        text.push_back(static_cast<char>(0xC0 | character >> 6));
        follow(0);
    } else if (character > 0x10FFFF || (character >= 0xD800 && character <= 0xDFFF)) {
        // Surrogates lie below 0x10000, so their test has to come before the three-byte case.
        text += Replacement;
    } else if (character < 0x10000) {
        text.push_back(static_cast<char>(0xE0 | character >> 12));
        follow(6);
        follow(0);
    } else {
        text.push_back(static_cast<char>(0xF0 | character >> 18));
        follow(12);
        follow(6);
        follow(0);
    }
}

std::string ToValidUtf8(std::span<const uint8_t> bytes) {
    std::string_view input = CharsOf(bytes);
    std::string text;
    // Input before this offset is in `text` already, so good stretches are copied in one piece.
    // For "a", FF, "b" the loop appends "a" and U+FFFD, and the last line adds "b".
    size_t copied = 0;
    for (size_t offset = SkipAscii(input, 0); offset < input.size(); offset = SkipAscii(input, offset)) {
        size_t start = offset;
        if (NextCharacter(input, offset) != ReplacementCharacter) continue;
        // A U+FFFD that was in the input also gets here and is replaced by itself.
        text.append(input.substr(copied, start - copied)).append(Replacement);
        copied = offset;
    }
    return text.append(input.substr(copied));
}

std::string DecodeUntilZero(std::span<const uint8_t> bytes) {
    return ToValidUtf8(bytes.first(std::ranges::find(bytes, 0) - bytes.begin()));
}

std::string_view WithoutByteOrderMark(std::string_view text) {
    constexpr std::string_view mark = "\uFEFF";
    if (text.starts_with(mark)) text.remove_prefix(mark.size());
    return text;
}

std::string DecodeGb18030(std::span<const uint8_t> bytes) {
    return Converter("UTF-8", "GB18030").Convert(CharsOf(bytes));
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    // Enough for any text: a character of one to three bytes gives one unit, one of four bytes
    // gives two.
    units.reserve(text.size());
    for (size_t offset = 0; offset < text.size();) {
        char32_t character = NextCharacter(text, offset);
        if (character >= 0x10000) {
            // U+1F600 becomes D83D DE00. The lower half needs no subtraction, because the low ten
            // bits of 0x10000 are zero.
            units.push_back(static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10)));
            character = 0xDC00 + (character & 0x3FF);
        }
        units.push_back(static_cast<char16_t>(character));
    }
    return units;
}

// Counts the bytes that begin a character, and those from F0 up twice, for their surrogate pair.
// Needs valid UTF-8: a lone 80 counts 0 here but is one unit in `ToUtf16`.
size_t Utf16Length(std::string_view text) {
    size_t length = 0;
    for (char byte : text) {
        auto value = static_cast<uint8_t>(byte);
        length += (value & 0xC0) != 0x80;
        length += value >= 0xF0;
    }
    return length;
}

size_t ByteOffsetOfUtf16(std::string_view text, size_t position) {
    size_t offset = 0;
    while (offset < text.size() && position > 0) {
        size_t next = offset;
        size_t units = NextCharacter(text, next) >= 0x10000 ? 2 : 1;
        if (units > position) break;
        position -= units;
        offset = next;
    }
    return offset;
}

std::string_view Utf16Part(std::string_view text, size_t position, size_t length) {
    size_t begin = ByteOffsetOfUtf16(text, position);
    // Handled apart, because `position + length` would wrap around.
    if (length == std::string_view::npos) return text.substr(begin);
    return text.substr(begin, ByteOffsetOfUtf16(text, position + length) - begin);
}

}  // namespace engine
