#include "core/ByteToString.h"

#include "engine/text/Encoding.h"

namespace QEND {

void ByteToString::Describe(engine::Type<ByteToString>& type) { type.Static("toString", &ByteToString::toString); }

std::string ByteToString::toString(std::string_view bytes) {
    std::string text = engine::DecodeUtf8(engine::BytesOf(bytes));
    std::erase(text, '\0');
    return text;
}

}  // namespace QEND
