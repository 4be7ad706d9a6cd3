// Numbers written out in Chinese numerals, for scripts.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class NumGetString {
public:
    static void Describe(engine::Type<NumGetString>& type);

    // Returns the number with its units and at most two decimals: 1205 gives 一仟二百零五. Returns an error message for
    // a negative number.
    static std::string NumGetStr(double number);
    // Returns the numerals of the digits one by one (2024 gives 二零二四), or with `withUnits` also their units. For a
    // text that is no number it returns an error message.
    static std::string LowercaseGetCap(const std::string& digits, bool withUnits);
    static std::string Reversion_Str(const std::string& text);
};

}  // namespace QEND
