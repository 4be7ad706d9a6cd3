// Colours by name and as hexadecimal text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/math/Vector.h"

namespace engine {

namespace color {
inline constexpr Color White{1, 1, 1, 1};
inline constexpr Color Black{0, 0, 0, 1};
inline constexpr Color Red{1, 0, 0, 1};
inline constexpr Color Green{0, 1, 0, 1};
inline constexpr Color Blue{0, 0, 1, 1};
}  // namespace color

// Reads six digits RRGGBB or eight RRGGBBAA, in upper or lower case and without a "#". None for any other text.
std::optional<Color> ParseHexColor(std::string_view digits);

// Reads these digits behind a "#", as web pages and text markup have them.
std::optional<Color> ParseHashHexColor(std::string_view text);

// Returns RRGGBBAA in upper case. Channels are cut to whole steps of 1/255.
std::string ToHexText(const Color& color);

}  // namespace engine
