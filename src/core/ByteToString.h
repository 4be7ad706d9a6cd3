// Text from bytes that may hold zero bytes anywhere.
#pragma once

#include <string>
#include <string_view>

#include "engine/type/Type.h"

namespace QEND {

class ByteToString {
public:
    static void Describe(engine::Type<ByteToString>& type);

    static std::string toString(std::string_view bytes);
};

}  // namespace QEND
