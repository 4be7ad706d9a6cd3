/*
 * Checks a chosen name in two passes, first the bytes as a whole and then character by character.
 */
#include "server/Names.h"

#include <algorithm>
#include <utility>

#include "engine/text/Encoding.h"
#include "engine/text/Text.h"

namespace sample {

bool HasValidNameCharacters(std::string_view name) {
    // Broken UTF-8 is refused because its repaired form differs from the name.
    if (engine::ToValidUtf8(engine::BytesOf(name)) != name || name.find_first_of("]#,<") != name.npos) return false;
    constexpr std::pair<char32_t, char32_t> invisibleRanges[] = {
        {0, 0x1F},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},     {0x61C, 0x61C},
        {0x115F, 0x1160}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F},   {0x2028, 0x202F},
        {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},   {0xFE00, 0xFE0F},
        {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}, {0xE0000, 0x10FFFF}};
    // Starting with a blank makes a leading blank count as a double one. An empty name keeps this
    // value to the end, so the last line refuses it, as it does a trailing blank.
    char32_t previous = ' ';
    for (size_t offset = 0; offset < name.size();) {
        const char32_t next = engine::NextCharacter(name, offset);
        const bool isVisible = std::ranges::none_of(
            invisibleRanges, [&](auto range) { return next >= range.first && next <= range.second; });
        if (!isVisible || (next == ' ' && previous == ' ')) return false;
        previous = next;
    }
    return previous != ' ';
}

}  // namespace sample
