/*
 * Cuts, compares and changes UTF-8 texts. Where letters or white space matter, whole characters
 * are decoded with NextCharacter; separators and brackets are searched as bytes, which works
 * because an ASCII byte is never part of a longer UTF-8 character. The Split functions share
 * SplitWhere and differ in the search they hand it, and ReplaceAll is a Split followed by a Join.
 * The tests for equality, start and end all rest on CompareIgnoringCase.
 */
#include "engine/text/Text.h"

#include <wctype.h>

#include <algorithm>
#include <array>
#include <clocale>

#include "engine/base/Find.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

char32_t LowerCase(char32_t character) {
    if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + ('a' - 'A') : character;
    // Made once, at the first character beyond ASCII, and kept for good. If the system lacks this
    // locale, such characters stay as they are.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode ? towlower_l(static_cast<wint_t>(character), unicode) : character;
}

bool IsWhiteSpace(char32_t character) {
    if (character <= 0x20) return character == ' ' || (character >= '\t' && character <= '\r');
    return character == 0x85 || character == 0xA0 || character == 0x1680 ||
           (character >= 0x2000 && character <= 0x200A) || character == 0x2028 || character == 0x2029 ||
           character == 0x202F || character == 0x205F || character == 0x3000;
}

// The start of the last character of a text that is not empty.
size_t LastCharacterOffset(std::string_view text) {
    // Bytes of the form 10xxxxxx continue a character. U+3000 is E3 80 80, so the loop steps back
    // twice, to E3.
    size_t offset = text.size() - 1;
    while (offset > 0 && (text[offset] & 0xC0) == 0x80) --offset;
    return offset;
}

// `find` returns the next separator at or behind an offset, or npos. What follows the last
// separator is always a part too, so "a,,b" gives "a", "" and "b", and "a," gives "a" and "".
template <class Find>
std::vector<std::string_view> SplitWhere(std::string_view text, size_t separatorLength, Find find) {
    std::vector<std::string_view> parts;
    size_t begin = 0;
    for (size_t end; (end = find(begin)) != std::string_view::npos; begin = end + separatorLength) {
        parts.push_back(text.substr(begin, end - begin));
    }
    parts.push_back(text.substr(begin));
    return parts;
}

bool IsMarkup(std::string_view tag) {
    static constexpr std::array<std::string_view, 8> styles = {"b", "i", "u", "s", "c", "sub", "sup", "url"};
    auto isHex = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); };
    if (tag == "-" || tag.starts_with("url=")) return true;
    if ((tag.size() == 6 || tag.size() == 8) && std::ranges::all_of(tag, isHex)) return true;
    // Only the style names may have a slash: "/b" passes as "b", while "/-" and a slash before a
    // colour do not.
    if (tag.starts_with('/')) tag.remove_prefix(1);
    return Contains(styles, tag);
}

}  // namespace

std::string LowerCase(std::string_view text) {
    std::string lower;
    lower.reserve(text.size());
    for (size_t offset = 0; offset < text.size();) AppendCharacter(lower, LowerCase(NextCharacter(text, offset)));
    return lower;
}

int CompareIgnoringCase(std::string_view a, std::string_view b) {
    size_t atA = 0, atB = 0;
    while (atA < a.size() && atB < b.size()) {
        char32_t fromA = LowerCase(NextCharacter(a, atA)), fromB = LowerCase(NextCharacter(b, atB));
        if (fromA != fromB) return fromA < fromB ? -1 : 1;
    }
    // One text is used up here, and the one with characters left sorts behind: "ab" against "abc"
    // gives 0 - 1 = -1.
    return static_cast<int>(atA < a.size()) - static_cast<int>(atB < b.size());
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) { return CompareIgnoringCase(a, b) == 0; }

bool StartsWithIgnoringCase(std::string_view text, std::string_view start) {
    // substr stops at the end of a shorter text, which then compares as unequal.
    return EqualIgnoringCase(text.substr(0, start.size()), start);
}

bool EndsWithIgnoringCase(std::string_view text, std::string_view end) {
    // The size is checked first, since the subtraction would wrap around for a shorter text.
    return text.size() >= end.size() && EqualIgnoringCase(text.substr(text.size() - end.size()), end);
}

std::string_view Trim(std::string_view text) {
    // NextCharacter moves `next` behind the character it reads, so `next` is the number of bytes
    // to drop; it starts from 0 again for the shortened text.
    for (size_t next = 0; !text.empty() && IsWhiteSpace(NextCharacter(text, next)); next = 0) text.remove_prefix(next);
    while (!text.empty()) {
        size_t last = LastCharacterOffset(text), next = last;
        if (!IsWhiteSpace(NextCharacter(text, next))) break;
        text = text.substr(0, last);
    }
    return text;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    return SplitWhere(text, 1, [&](size_t from) { return text.find(separator, from); });
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    // An empty separator is found at every offset and has no length, so the loop in SplitWhere
    // would never advance. ReplaceAll thus leaves a text unchanged when `from` is empty.
    if (separator.empty()) return {text};
    return SplitWhere(text, separator.size(), [&](size_t from) { return text.find(separator, from); });
}

std::vector<std::string_view> SplitAny(std::string_view text, std::string_view separators) {
    return SplitWhere(text, 1, [&](size_t from) { return text.find_first_of(separators, from); });
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    return Join(Split(text, from), to);
}

std::string StripBracketMarkup(std::string_view text) {
    std::string plain;
    size_t copied = 0;
    for (size_t open = text.find('['); open != std::string_view::npos; open = text.find('[', open + 1)) {
        size_t close = text.find(']', open);
        if (close == std::string_view::npos) break;
        // Goes on behind this opening bracket, not behind the closing one, as a tag may begin in
        // between: "a[x[b]c" becomes "a[xc".
        if (!IsMarkup(text.substr(open + 1, close - open - 1))) continue;
        plain += text.substr(copied, open - copied);
        copied = close + 1;
        open = close;
    }
    return plain += text.substr(copied);
}

}  // namespace engine
