// Members of enumerations by their names.
#pragma once

#include "engine/text/Numbers.h"
#include "engine/type/Type.h"

namespace QEND {

class Converter {
public:
    // Empty when no member has the value.
    template <class T>
    static std::string ConvertEnumToStr(T tVal) {
        return std::string(engine::TypeOf<T>().NameOf(static_cast<int64_t>(tVal)));
    }
    // A decimal number serves too. Fails for a name that no member has.
    template <class T>
    static T ConvertStrToEnum(const std::string& name) {
        auto number = engine::TypeOf<T>().NumberOf(name);
        return static_cast<T>(number ? *number : engine::Parse<int32_t>(name));
    }
};

}  // namespace QEND
