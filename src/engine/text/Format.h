// Texts with numbered places: Format("{0} of {1}", 3, "ten") gives "3 of ten".
//
// A place is "{number}", "{number,width}", "{number:form}" or "{number,width:form}"; doubled braces stand for single
// ones. A width fills up with blanks, on the left, or on the right when it is negative. Texts, truth values ("True",
// "False") and nothing (an empty text) ignore the form, which for numbers is one of
//   D3       whole number with at least 3 digits          7 -> 007
//   F1       number with 1 decimal (2 when left out)      2.25 -> 2.3
//   N1       the same with commas                         1234.5 -> 1,234.5
//   00.0#    a picture: 0 is a digit, # one that may be missing, a comma between digits groups thousands, % multiplies
//            by 100; other characters around the digits stay.
// A half rounds away from zero.
#pragma once

#include <array>
#include <concepts>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/text/FormatValue.h"

namespace engine {

// Thrown for a place without an argument, a stray brace or an unknown form.
class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Throws FormatError. Without arguments the text comes back as it is, braces included.
std::string Format(std::string_view text, std::span<const FormatValue> arguments);

template <class... Arguments>
requires(std::constructible_from<FormatValue, const Arguments&>&&...) std::string
    Format(std::string_view text, const Arguments&... arguments) {
    return Format(text, std::span<const FormatValue>(std::array<FormatValue, sizeof...(arguments)>{arguments...}));
}

}  // namespace engine
