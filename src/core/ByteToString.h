// For scripts: text from the server's bytes, which hold zero bytes where their writers had nothing to say.
#pragma once

#include <string>
#include <string_view>

#include "engine/type/Type.h"

namespace QEND {

class ByteToString {
public:
    static void Describe(engine::Type<ByteToString>& type);

    // What becomes of the zero bytes.
    enum class Zeros : uint8_t { EndTheText, GoAtBothEnds, Go };
    static std::string TextOf(std::string_view bytes, Zeros zeros);

    static std::string toString(std::string_view bytes) { return TextOf(bytes, Zeros::Go); }

    // As scripts hand them over: a text, or a list of a record.
    using Bytes = std::vector<uint8_t>;
    static std::string_view ViewOf(const Bytes& bytes) {
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
};

}  // namespace QEND
