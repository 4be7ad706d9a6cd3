// Converts texts into values: names of members of enumerations, and lists and vectors that stand in one field of a
// table.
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

    // Returns the name of the member with this value; empty when there is none.
    template <class T>
    static std::string ConvertEnumToStr(T tVal) {
        return std::string(engine::TypeOf<T>().NameOf(static_cast<int64_t>(tVal)));
    }
    // Takes the name of a member, or a decimal number. Fails for any other text.
    template <class T>
    static T ConvertStrToEnum(const std::string& name) {
        auto number = engine::TypeOf<T>().NumberOf(name);
        return static_cast<T>(number ? *number : engine::Parse<int32_t>(name));
    }

    // Splits a field at each "," and " " and "|". Empty pieces stay: "1, 2" has one in the middle.
    static std::vector<std::string> ConvertStringList(const std::string& vec);
    // Reads a vector of two numbers. Fails for a piece that is missing or no number.
    static engine::Vec2 ConvertVector2D(const std::string& vec);
    // Reads a vector of three numbers. Fails for a piece that is missing or no number.
    static engine::Vec3 ConvertVector3D(const std::string& vec);
    // Reads a vector of four numbers. Fails for a piece that is missing or no number.
    static engine::Vec4 ConvertVector4D(const std::string& vec);
    // Reads one vector after the other. Numbers at the end that don't make up a whole vector are passed over.
    static std::vector<engine::Vec2> ConvertVector2DList(const std::string& vec);
    // Reads one vector after the other, as ConvertVector2DList.
    static std::vector<engine::Vec3> ConvertVector3DList(const std::string& vec);
    // Returns the numbers of a field; an empty list, with a line in the log, when a piece isn't such a number.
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
