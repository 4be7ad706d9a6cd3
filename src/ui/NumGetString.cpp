/*
 * Turns digits into Chinese numerals. WithUnits() does the main work, walking from the last digit
 * to the first and putting each piece in front of the text. NumGetStr() rounds and checks a number
 * before it sends the whole part there, while LowercaseGetCap() takes digits as text and turns
 * exceptions into a message.
 */
#include "ui/NumGetString.h"

#include <array>

#include "engine/math/Number.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// The unit of the digit at each place, from the last one up.
using Units = std::array<const char*, 13>;
// Thirteen entries allow numbers of up to thirteen digits. The two tables differ only in the units
// for ten and hundred of the lowest group.
constexpr Units Ls_DW_Zh{"", "十", "百", "仟", "万", "拾", "佰", "仟", "亿", "拾", "佰", "仟", "万"};
constexpr Units Num_DW{"", "拾", "佰", "仟", "万", "拾", "佰", "仟", "亿", "拾", "佰", "仟", "万"};

std::string Numeral(char digit) {
    constexpr std::array Ls_ShZ{"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    if (digit < '0' || digit > '9') throw engine::ParseError(std::string("no digit: ") + digit);
    return Ls_ShZ[digit - '0'];
}

// For "1205" the text grows from 五 to 零五, 二百零五 and 一仟二百零五. A run of zeros gives one 零 at most, and
// none at the end of the number.
std::string WithUnits(std::string_view digits, const Units& units) {
    std::string text;
    char below = '0';  // the digit one place lower
    for (size_t place = 0; place < digits.size(); ++place) {
        char digit = digits[digits.size() - 1 - place];
        if (digit != '0') {
            // at() throws for a nonzero digit beyond the thirteenth place, where the table has no
            // unit.
            text.insert(0, Numeral(digit) + units.at(place));
        } else if (place % 4 == 0 && place <= 8) {
            // Four zeros below a hundred million need no word of their own.
            const size_t end = digits.size() - place, start = end - std::min<size_t>(end, 4);
            // A zero at the start of a group still needs the group's unit: 100000 becomes 一拾万. In
            // 100000000 the digits of the 万 group are all zero, so 万 is left out and 一亿 remains.
            if (place != 4 || digits.substr(start, end - start).find_first_not_of('0') != digits.npos)
                text.insert(0, units[place]);
        } else if (below != '0') {
            text.insert(0, Numeral('0'));
        }
        below = digit;
    }
    return text;
}

}  // namespace

void NumGetString::Describe(engine::Type<NumGetString>& type) {
    type.Statics<&NumGetString::NumGetStr, &NumGetString::LowercaseGetCap, &NumGetString::Reversion_Str>();
}

std::string NumGetString::NumGetStr(double number) {
    // Rounding comes first so that the checks see the value to be written: -0.004 becomes zero and
    // gives 零, not the message for negative numbers.
    double rounded = engine::RoundHalfToEven(number * 100) / 100;
    if (rounded < 0) return MyLoc::Get("CS.NumGetstring.47.0");
    // Written as a negation so that NaN, which fails every comparison, gets the message too.
    if (!(rounded <= 9999999999999.99)) return MyLoc::Get("CS.NumGetstring.49.0");
    if (rounded == 0) return Numeral('0');

    std::string digits = engine::Format("{0:0.##}", rounded);
    size_t point = std::min(digits.find('.'), digits.size());
    std::string text;
    if (rounded >= 1) {
        text = WithUnits(std::string_view(digits).substr(0, point), Ls_DW_Zh);
        size_t first = 0;
        // Finds the end of the first character, since a numeral takes several bytes.
        engine::NextCharacter(text, first);
        if (text.starts_with(MyLoc::Get("CS.NumGetstring.93.0"))) text.erase(0, first);
    }
    // A zero behind the point is written only if there is a whole part.
    for (size_t i = point + 1; i < digits.size(); ++i) {
        if (digits[i] != '0' || rounded >= 1) text += Numeral(digits[i]);
    }
    return text;
}

std::string NumGetString::LowercaseGetCap(const std::string& digits, bool withUnits) {
    try {
        if (withUnits) return WithUnits(digits, Num_DW);
        std::string text;
        for (char digit : digits) text += Numeral(digit);
        return text;
    } catch (const std::exception& failure) {
        return MyLoc::Get("CS.NumGetstring.163.0") + failure.what();
    }
}

// Moves whole characters, as reversing single bytes would break each numeral.
std::string NumGetString::Reversion_Str(const std::string& text) {
    std::string reversed;
    for (size_t offset = 0; offset < text.size();) {
        size_t start = offset;
        engine::NextCharacter(text, offset);
        reversed.insert(0, text, start, offset - start);
    }
    return reversed;
}

}  // namespace QEND
