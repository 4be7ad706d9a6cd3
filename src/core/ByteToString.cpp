/*
 * Turns raw bytes into valid UTF-8, treating zero bytes by the given rule.
 */
#include "core/ByteToString.h"

#include "engine/text/Encoding.h"

namespace QEND {

void ByteToString::Describe(engine::Type<ByteToString>& type) {
    type.Static(
        "toString", +[](const Bytes& bytes) { return toString(ViewOf(bytes)); });
}

std::string ByteToString::TextOf(std::string_view bytes, ZeroByteRule rule) {
    // The length is needed: built from "\0" alone, the view would be empty.
    constexpr std::string_view zero("\0", 1);
    if (rule == ZeroByteRule::CutAtFirst) bytes = bytes.substr(0, bytes.find('\0'));
    if (rule == ZeroByteRule::TrimEnds) {
        // With nothing but zeros, npos + 1 wraps to 0 and leaves an empty view; std::min then
        // limits the prefix to 0.
        bytes = bytes.substr(0, bytes.find_last_not_of(zero) + 1);
        bytes.remove_prefix(std::min(bytes.find_first_not_of(zero), bytes.size()));
    }
    std::string text = engine::ToValidUtf8(engine::BytesOf(bytes));
    if (rule == ZeroByteRule::RemoveAll) std::erase(text, '\0');
    return text;
}

}  // namespace QEND
