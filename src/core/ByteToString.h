// Converts bytes of the server's messages into text. Unused places in them are zero bytes.
#pragma once

#include <string>
#include <string_view>

#include "engine/type/Type.h"

namespace QEND {

class ByteToString {
public:
    static void Describe(engine::Type<ByteToString>& type);

    // How TextOf treats zero bytes: the text ends at the first one, or they are removed at both ends, or everywhere.
    enum class ZeroByteRule : uint8_t { CutAtFirst, TrimEnds, RemoveAll };
    static std::string TextOf(std::string_view bytes, ZeroByteRule rule);

    // Returns the bytes as text, without any zero bytes.
    static std::string toString(std::string_view bytes) { return TextOf(bytes, ZeroByteRule::RemoveAll); }

    // Bytes as scripts pass them: a text, or a list that belongs to a record.
    using Bytes = std::vector<uint8_t>;
    static std::string_view ViewOf(const Bytes& bytes) {
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
};

}  // namespace QEND
