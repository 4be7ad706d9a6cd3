// Texts as values, for scripts: members of enumerations by their names, and lists and vectors that stand in one field
// of a table.
#pragma once

#include <string>
#include <vector>

#include "core/Log.h"
#include "engine/base/Log.h"
#include "engine/math/Vector.h"
#include "engine/text/Numbers.h"
#include "engine/type/Type.h"

namespace QEND {

class Converter {
public:
    static void Describe(engine::Type<Converter>& type);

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

    // The pieces of a field between each "," and " " and "|". Empty ones stay: "1, 2" has one in the middle.
    static std::vector<std::string> ConvertStringList(const std::string& vec);
    // Fail for a piece that is missing or no number.
    static engine::Vec2 ConvertVector2D(const std::string& vec);
    static engine::Vec3 ConvertVector3D(const std::string& vec);
    static engine::Vec4 ConvertVector4D(const std::string& vec);
    static std::vector<engine::Vec2> ConvertVector2DList(const std::string& vec);
    static std::vector<engine::Vec3> ConvertVector3DList(const std::string& vec);
    // Empty, with a line in the log, when one piece is no such number.
    template <class T>
    static std::vector<T> ConvertNumericList(const std::string& vec) {
        std::vector<T> numbers;
        const auto pieces = ConvertStringList(vec);
        if (pieces.front().empty()) return numbers;
        for (const std::string& piece : pieces) {
            auto number = engine::TryParse<T>(piece);
            if (!number) {
                log::Info("Excepton ConvertNumericList vec:{0} ex:{1} stacktrace:{2}", vec,
                          "\"" + piece + "\" is not a number of this kind", engine::log::CallStack());
                return {};
            }
            numbers.push_back(*number);
        }
        return numbers;
    }
};

}  // namespace QEND
