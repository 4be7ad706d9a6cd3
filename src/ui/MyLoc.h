// Texts of the user interface by their localisation keys.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class MyLoc {
public:
    static void Describe(engine::Type<MyLoc>& type);

    // `paramNum` is the number of places that the caller will fill. A key without a translation gives itself; an empty
    // one fails.
    static std::string Get(const std::string& key, int32_t paramNum = 0);

    // By its English name.
    static const std::string& CurrentLanguage();
    static void SetCurrentLanguage(const std::string& language);
};

}  // namespace QEND
