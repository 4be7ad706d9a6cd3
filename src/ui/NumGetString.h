// Numbers written out in Chinese numerals, for scripts.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class NumGetString {
public:
    static void Describe(engine::Type<NumGetString>& type);

    // With its units and at most two decimals: 1205 gives 一仟二百零五.
    static std::string NumGetStr(double Num);
    // Digits one by one (2024 gives 二零二四), or with their units. What is no number gives the text of an error.
    static std::string LowercaseGetCap(const std::string& NumStr, bool Dw);
    static std::string Reversion_Str(const std::string& Rstr);
};

}  // namespace QEND
