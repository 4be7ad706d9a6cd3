// Numbers from and to texts, with a point and the same digits in every locale.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The three ways to read a number; T is any integer type, float or double. White space around the number and a sign
// before it are fine. Everything else is a failure: no digits, other text, a fraction for an integer, a value that T
// cannot hold.
template <class T>
std::optional<T> TryParse(std::string_view text);
// Throws ParseError.
template <class T>
T Parse(std::string_view text);
template <class T>
T ParseOr(std::string_view text, T fallback) {
    return TryParse<T>(text).value_or(fallback);
}

// The fewest digits that read back as the same number: "1.5", "2", "0.1". Very large and very small ones have an
// exponent.
std::string ToText(float value);
std::string ToText(double value);

}  // namespace engine
