#include "engine/text/Numbers.h"

#include <charconv>
#include <cmath>
#include <type_traits>

#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

template <class T>
std::string ToShortestText(T value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";
    T magnitude = std::abs(value);
    char digits[32];
    auto form = magnitude >= T(1e-6) && magnitude < T(1e16) ? std::chars_format::fixed : std::chars_format::scientific;
    return {digits, std::to_chars(digits, std::end(digits), value, form).ptr};
}

}  // namespace

template <class T>
std::optional<T> TryParse(std::string_view text) {
    text = Trim(text);
    // The standard reader knows no plus sign.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    if constexpr (std::is_floating_point_v<T>) {
        if (!std::isfinite(value)) return {};
    }
    return value;
}

template <class T>
T Parse(std::string_view text) {
    if (auto value = TryParse<T>(text)) return *value;
    constexpr bool whole = std::is_integral_v<T>;
    if (TryParse<double>(text) && (!whole || text.find_first_of(".eE") == text.npos))
        throw ParseError(Format("\"{0}\" is out of range", text));
    if (whole) throw ParseError(Format("\"{0}\" is not a whole number", text));
    const std::string pointed = ReplaceAll(text, ",", ".");
    const bool comma = pointed != text && TryParse<double>(pointed);
    throw ParseError(Format("\"{0}\" is not a number{1}", text,
                            comma ? "; write decimals with a point, such as " + pointed : std::string()));
}

#define INSTANTIATE(T)                                       \
    template std::optional<T> TryParse<T>(std::string_view); \
    template T Parse<T>(std::string_view);
INSTANTIATE(short)
INSTANTIATE(unsigned short)
INSTANTIATE(int)
INSTANTIATE(unsigned int)
INSTANTIATE(long)
INSTANTIATE(unsigned long)
INSTANTIATE(long long)
INSTANTIATE(unsigned long long)
INSTANTIATE(float)
INSTANTIATE(double)
#undef INSTANTIATE

std::string ToText(float value) { return ToShortestText(value); }
std::string ToText(double value) { return ToShortestText(value); }

}  // namespace engine
