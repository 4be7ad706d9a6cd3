/*
 * Fills the numbered placeholders of a text with arguments. `Format` finds the braces,
 * `ParsePlaceholder` splits what stands between them, `FormatArgument` turns the value into text,
 * and `AppendPadded` brings it to its width. A number with a form becomes a `Decimal`, whose
 * digits `FormatNumber` writes as a `NumberFormat` asks; that comes from a letter form such as
 * "N2" or from a pattern such as "#,0.0". Placeholders and forms that cannot be read throw an
 * exception.
 */
#include "engine/text/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"

namespace engine {
namespace {

// A number as its decimal digits, 0.DIGITS * 10^point, so that all forms round the same way.
struct Decimal {
    bool negative = false;
    std::string digits;
    int point = 0;

    // The sign is cut from the text, since negating the value would overflow for the smallest
    // integer. 1500 becomes the digits "1500" with point 4.
    template <std::integral T>
    explicit Decimal(T value) : negative(value < 0), digits(std::to_string(value)) {
        if (negative) digits.erase(0, 1);
        point = static_cast<int>(digits.size());
    }

    // Needs a finite value. `to_chars` gives the shortest digits that read back as the same value:
    // 0.0625 is "6.25e-02", so the digits are "625" and the point is -1.
    template <std::floating_point T>
    explicit Decimal(T value) : negative(value < 0) {
        char text[32];
        std::string_view form(text,
                              std::to_chars(text, std::end(text), value, std::chars_format::scientific).ptr - text);
        size_t exponent = form.find('e');
        for (char c : form.substr(0, exponent)) {
            if (c >= '0' && c <= '9') digits.push_back(c);
        }
        point = ParseOr(form.substr(exponent + 1), 0) + 1;
    }

    // Rounds halves away from zero by the decimal digits, so 2.675 becomes 2.68 at two decimals.
    // When `digitCount` is 0, the first digit decides, and 0.5 becomes 1 at no decimals; below 0
    // the number is too small to round up and becomes zero.
    void Round(int decimals) {
        int digitCount = point + decimals;
        if (digitCount >= static_cast<int>(digits.size())) return;
        bool up = digitCount >= 0 && digits[digitCount] >= '5';
        digits.resize(std::max(digitCount, 0));
        if (!up) return;
        // A carry turns trailing nines into zeros, which are dropped because `Digit` supplies
        // them: 12.96 at one decimal goes from "129" to "13". When there are only nines, as in
        // 9.96, "1" with point 2 remains, which is 10.
        size_t last = digits.find_last_not_of('9');
        if (last == std::string::npos) {
            digits = "1";
            ++point;
        } else {
            digits.resize(last + 1);
            ++digits[last];
        }
    }

    // The digit `place` places left (from 0) or right (from -1) of the point.
    char Digit(int place) const {
        // For 12.5, place 0 is index 1 and place -1 is index 2.
        int index = point - 1 - place;
        return index >= 0 && index < static_cast<int>(digits.size()) ? digits[index] : '0';
    }
    bool IsZero() const { return digits.find_first_not_of('0') == std::string::npos; }
    bool IsWhole() const { return IsZero() || point >= static_cast<int>(digits.size()); }
};

struct NumberFormat {
    int whole = 1;             // digits before the point at least
    int decimals = 0;          // digits behind it at least
    int optionalDecimals = 0;  // and so many more when they are not zero
    bool grouped = false;
    int percent = 0;  // each adds two to the exponent
    // Shown around the digits; both are views into the form, which must outlive them.
    std::string_view before = {}, after = {};
};

std::string FormatNumber(Decimal number, const NumberFormat& format) {
    // Comes before the rounding, so that 0.256 with one percent sign is rounded as 25.6.
    number.point += 2 * format.percent;
    number.Round(format.decimals + format.optionalDecimals);
    std::string text;
    // Asked after the rounding, so that -0.004 at two decimals shows as 0.00 without a sign.
    if (number.negative && !number.IsZero()) text.push_back('-');
    text += format.before;
    bool started = false;
    for (int digitPlace = std::max(number.point, format.whole) - 1; digitPlace >= 0; --digitPlace) {
        char digit = number.Digit(digitPlace);
        // Leading zeros are shown only within `whole`: 5 becomes 005 when that is 3, and 0 has no
        // digit before the point when it is 0.
        started = started || digit != '0' || digitPlace < format.whole;
        if (!started) continue;
        text.push_back(digit);
        if (format.grouped && digitPlace > 0 && digitPlace % 3 == 0) text.push_back(',');
    }
    // For 2.5 with one fixed and two optional decimals, this falls from 3 to 1.
    int decimals = format.decimals + format.optionalDecimals;
    while (decimals > format.decimals && number.Digit(-decimals) == '0') --decimals;
    if (decimals > 0) text.push_back('.');
    for (int digitPlace = 1; digitPlace <= decimals; ++digitPlace) text.push_back(number.Digit(-digitPlace));
    return text += format.after;
}

[[noreturn]] void ThrowUnknownForm(std::string_view form) {
    throw FormatError("unknown number form \"" + std::string(form) + "\"");
}

// Reads a pattern of 0 and # signs. What stands before the first and behind the last of them is
// shown as it is, percent signs included.
NumberFormat ParseNumberFormat(std::string_view form) {
    size_t first = form.find_first_of("0#."), last = form.find_last_of("0#.");
    if (first == std::string_view::npos || form.find(';') != std::string_view::npos) ThrowUnknownForm(form);
    NumberFormat format{.whole = 0, .before = form.substr(0, first), .after = form.substr(last + 1)};
    format.percent = static_cast<int>(std::ranges::count(form, '%'));
    bool behindPoint = false;
    for (char c : form.substr(first, last + 1 - first)) {
        if (c == '.' && !behindPoint) {
            behindPoint = true;
        } else if (c == ',' && !behindPoint) {
            format.grouped = true;
        } else if (c == '0' && behindPoint) {
            // A 0 makes the # signs before it fixed too: "0.0#0" has three fixed decimals.
            format.decimals += format.optionalDecimals + 1;
            format.optionalDecimals = 0;
        } else if (c == '#' && behindPoint) {
            ++format.optionalDecimals;
        } else if (c == '0' || (c == '#' && format.whole > 0)) {
            // Before the point, a # counts only behind a 0: "#,##0" asks for one digit, "0#" for
            // two.
            ++format.whole;
        } else if (c != '#') {
            ThrowUnknownForm(form);
        }
    }
    return format;
}

template <class T>
std::string FormatWithForm(T value, std::string_view form) {
    // Needs a form that is not empty. A letter form has at most two digits behind its letter.
    // Short patterns such as "00" pass this test as well, but match no case and are read as
    // patterns at the end.
    std::string_view length = form.substr(1);
    if (length.size() > 2 || length.find_first_not_of("0123456789") != std::string_view::npos) {
        return FormatNumber(Decimal(value), ParseNumberFormat(form));
    }
    switch (form[0]) {
        case 'D':
        case 'd': {
            Decimal number(value);
            if (!number.IsWhole()) throw FormatError("a fraction has no form \"" + std::string(form) + "\"");
            return FormatNumber(std::move(number), {.whole = ParseOr(length, 1)});
        }
        case 'F':
        case 'f':
        case 'N':
        case 'n':
            // 1234.5 becomes 1,234.50 with "N" and 1234.5 with "F1".
            return FormatNumber(Decimal(value), {.decimals = ParseOr(length, 2), .grouped = (form[0] | 0x20) == 'n'});
    }
    return FormatNumber(Decimal(value), ParseNumberFormat(form));
}

std::string FormatArgument(const FormatValue& argument, std::string_view form) {
    return std::visit(
        [&]<class T>(const T& value) -> std::string {
            if constexpr (std::same_as<T, std::monostate>) {
                return {};
            } else if constexpr (std::same_as<T, bool>) {
                // Comes before the integers, because `std::integral` also accepts bool.
                return value ? "True" : "False";
            } else if constexpr (std::same_as<T, std::string_view>) {
                return std::string(value);
            } else if constexpr (std::integral<T>) {
                return form.empty() ? std::to_string(value) : FormatWithForm(value, form);
            } else {
                // Infinity and NaN have no digits for `Decimal`, so their form is ignored.
                return form.empty() || !std::isfinite(value) ? ToText(value) : FormatWithForm(value, form);
            }
        },
        argument.Get());
}

struct Placeholder {
    size_t argument;
    int width = 0;
    std::string_view form = {};
};

// Reads what stands between two braces: "number,width:form".
std::optional<Placeholder> ParsePlaceholder(std::string_view text) {
    Placeholder placeholder;
    // The form is cut off first, since it may have a comma of its own, as in "0:#,0".
    if (size_t colon = text.find(':'); colon != std::string_view::npos) {
        placeholder.form = text.substr(colon + 1);
        text = text.substr(0, colon);
    }
    if (size_t comma = text.find(','); comma != std::string_view::npos) {
        auto width = TryParse<short>(text.substr(comma + 1));
        if (!width) return {};
        placeholder.width = *width;
        text = text.substr(0, comma);
    }
    auto argument = TryParse<unsigned short>(text);
    if (!argument) return {};
    placeholder.argument = *argument;
    return placeholder;
}

// A positive width puts the blanks in front, a negative one behind: -5 gives "ab" three blanks at
// its end. Longer text is not cut.
void AppendPadded(std::string& result, std::string_view text, int width) {
    size_t length = Utf16Length(text), wanted = static_cast<size_t>(std::abs(width));
    size_t blanks = wanted > length ? wanted - length : 0;
    if (width > 0) result.append(blanks, ' ');
    result += text;
    if (width < 0) result.append(blanks, ' ');
}

}  // namespace

std::string Format(std::string_view text, std::span<const FormatValue> arguments) {
    // Without arguments the text is not searched for braces, so even a doubled one stays double.
    if (arguments.empty()) return std::string(text);
    std::string result;
    for (size_t offset = 0;;) {
        size_t brace = text.find_first_of("{}", offset);
        result += text.substr(offset, brace - offset);
        if (brace == std::string_view::npos) return result;
        if (text.substr(brace + 1, 1) == text.substr(brace, 1)) {
            result.push_back(text[brace]);
            offset = brace + 2;
            continue;
        }
        size_t end = text[brace] == '{' ? text.find('}', brace) : std::string_view::npos;
        if (end == std::string_view::npos)
            throw FormatError("a brace stands alone in \"" + std::string(text) + "\"; write {{ or }} to show one");
        auto placeholder = ParsePlaceholder(text.substr(brace + 1, end - brace - 1));
        if (!placeholder || placeholder->argument >= arguments.size()) {
            throw FormatError(std::string(text.substr(brace, end + 1 - brace)) + " stands for nothing in \"" +
                              std::string(text) + "\"");
        }
        AppendPadded(result, FormatArgument(arguments[placeholder->argument], placeholder->form), placeholder->width);
        offset = end + 1;
    }
}

}  // namespace engine
