// Comparing, cutting and changing texts, the same in every locale. `==` and `<` on strings compare by code unit.
//
// Functions that cut a text return views into it. Given a string that ends with the expression, such as another
// function's result, they return strings of their own instead.
#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::string LowerCase(std::string_view text);
// Returns a number below, at or above 0 when `a` sorts before, with or behind `b`.
int CompareIgnoringCase(std::string_view a, std::string_view b);
bool EqualIgnoringCase(std::string_view a, std::string_view b);
bool StartsWithIgnoringCase(std::string_view text, std::string_view start);
bool EndsWithIgnoringCase(std::string_view text, std::string_view end);

// Returns the text without the white space at both ends, that of Chinese texts included.
std::string_view Trim(std::string_view text);

// The parts between separators, empty ones too; so an empty text has one empty part.
std::vector<std::string_view> Split(std::string_view text, char separator);
std::vector<std::string_view> Split(std::string_view text, std::string_view separator);
// Splits at each of these characters, which have to be ASCII.
std::vector<std::string_view> SplitAny(std::string_view text, std::string_view separators);

template <class Parts>
std::string Join(const Parts& parts, std::string_view separator) {
    std::string text;
    for (bool first = true; const auto& part : parts) {
        if (!first) text += separator;
        text += part;
        first = false;
    }
    return text;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

// Returns the text without inline markup in square brackets: [RRGGBB], [RRGGBBAA], [-], [b], [i], [u], [s], [c], [sub],
// [sup], [url=...] and their ends, such as [/b]. Other text in square brackets stays.
std::string StripBracketMarkup(std::string_view text);

template <std::same_as<std::string> Passing>
std::string Trim(Passing&& text) {
    return std::string(Trim(std::string_view(text)));
}
template <std::same_as<std::string> Passing, class Separator>
std::vector<std::string> Split(Passing&& text, const Separator& separator) {
    auto parts = Split(std::string_view(text), separator);
    return {parts.begin(), parts.end()};
}
template <std::same_as<std::string> Passing>
std::vector<std::string> SplitAny(Passing&& text, std::string_view separators) {
    auto parts = SplitAny(std::string_view(text), separators);
    return {parts.begin(), parts.end()};
}

}  // namespace engine
