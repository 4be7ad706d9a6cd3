/*
 * Reads and writes colours as hexadecimal digits, two for each channel, in the order red, green,
 * blue, alpha.
 */
#include "engine/math/Color.h"

#include <charconv>

namespace engine {

std::optional<Color> ParseHexColor(std::string_view digits) {
    if (digits.size() != 6 && digits.size() != 8) return std::nullopt;
    uint32_t bits = 0;
    const char* end = digits.data() + digits.size();
    // from_chars stops at the first character that is no hex digit, so it reaches the end only if
    // all are.
    if (std::from_chars(digits.data(), end, bits, 16).ptr != end) return std::nullopt;
    // Without alpha the colour is opaque: FF8000 becomes FF8000FF.
    if (digits.size() == 6) bits = bits << 8 | 0xFF;
    auto channel = [bits](int shift) { return float(bits >> shift & 0xFF) / 255; };
    return Color{channel(24), channel(16), channel(8), channel(0)};
}

std::optional<Color> ParseHashHexColor(std::string_view text) {
    return text.starts_with('#') ? ParseHexColor(text.substr(1)) : std::nullopt;
}

std::string ToHexText(const Color& color) {
    std::string text;
    for (float channel : {color.r, color.g, color.b, color.a}) {
        // ToInt also limits the number: 2 gives FF, and negative channels give 00.
        uint8_t value = ToInt<uint8_t>(channel * 255);
        text.push_back("0123456789ABCDEF"[value >> 4]);
        text.push_back("0123456789ABCDEF"[value & 15]);
    }
    return text;
}

}  // namespace engine
