#include "net/Wire.h"

#include "engine/text/Format.h"
#include "engine/text/Text.h"

namespace QEND::wire {

size_t CheckedCount(const NetReadBuffer& buffer, int64_t count, size_t minElementSize) {
    if (count <= 0) return 0;
    if (static_cast<size_t>(count) > buffer.Left() / minElementSize)
        throw MsgError(engine::Format("{0} elements are more than the {1} bytes left can hold", count, buffer.Left()));
    return static_cast<size_t>(count);
}

size_t CheckedCount(int64_t count, size_t available) {
    if (count <= 0) return 0;
    if (static_cast<size_t>(count) > available)
        throw MsgError(engine::Format("a list of {0} is shorter than its count of {1}", available, count));
    return static_cast<size_t>(count);
}

void LoadName(const uint8_t* from, FixedText<32>& escapedName) {
    Load(from, escapedName);
    if (escapedName.View().find('<') != std::string_view::npos)
        escapedName = engine::ReplaceAll(escapedName.View(), "<", "‹");
}

void UnpackTextBytes(NetReadBuffer& buffer, int64_t count, std::string& text) {
    size_t size = CheckedCount(buffer, count, 1);
    text.assign(reinterpret_cast<const char*>(buffer.Take(size)), size);
}

void PackTextBytes(NetWriteBuffer& buffer, const std::string& text) {
    std::ranges::copy(text, buffer.Take(text.size()));
}

}  // namespace QEND::wire
