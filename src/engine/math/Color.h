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

// Six digits RRGGBB or eight RRGGBBAA, of either case and without a "#"; none for any other text.
std::optional<Color> ParseHexColor(std::string_view digits);

// The same behind a "#", as web pages and text markup write it.
std::optional<Color> ParseHtmlColor(std::string_view text);

// RRGGBBAA in upper case, channels cut to whole steps of 1/255.
std::string ToHexText(const Color& color);

}  // namespace engine
