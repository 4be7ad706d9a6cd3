/*
 * Places values one behind the other in a fixed array, with pos_ as both the next place and the
 * message's end. Every write gets its bytes from Take, which checks the room before it moves pos_,
 * so a failed write leaves the message as it was.
 */
#include "net/NetWriteBuffer.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"

namespace QEND {

void NetWriteBuffer::Describe(engine::Type<NetWriteBuffer>& type) {
    using Self = NetWriteBuffer;
    type.Constructor<>()
        .StaticProperties<&Self::CacheBuff>()
        .Property("Data", &Self::Buff)
        .Property("buff", &Self::Buff)
        .Property("pos", &Self::Length, &Self::SetPos)
        .Properties<&Self::Length>()
        .Methods<&Self::Reset, &Self::WriteInt8, &Self::WriteUInt8, &Self::WriteInt16, &Self::WriteUInt16,
                 &Self::WriteInt32, &Self::WriteUInt32, &Self::WriteInt64, &Self::WriteUInt64, &Self::WriteFloat,
                 &Self::WriteDouble, &Self::WriteString>()
        .Method("WriteBytes", &Self::WriteBytesForScripts);
}

// The reset discards the message before, so a caller must be done with one request before it
// begins the next.
NetWriteBuffer& NetWriteBuffer::CacheBuff() {
    auto& buffer = engine::Shared<NetWriteBuffer>();
    buffer.Reset();
    return buffer;
}

void NetWriteBuffer::SetPos(int32_t pos) {
    // A position equal to the size is valid: the buffer is then full.
    if (pos < 0 || static_cast<size_t>(pos) > buff_.size())
        throw MsgError(engine::Format("{0} is no place in {1} bytes", pos, buff_.size()));
    pos_ = static_cast<size_t>(pos);
}

void NetWriteBuffer::WriteString(std::string_view text, int32_t width) {
    if (width > 0) {
        uint8_t* to = Take(width);
        size_t length = std::min(text.size(), static_cast<size_t>(width));
        // With a width of 8, "abc" is followed by five zero bytes. A text of 8 or more bytes fills
        // the field and has no zero at its end.
        std::fill(std::copy_n(text.begin(), length, to), to + width, 0);
        return;
    }
    if (text.size() > UINT16_MAX) throw MsgError("a counted text holds up to 65535 bytes");
    // "abc" takes 6 bytes: two for the length 3, three for the text, and one skipped.
    uint8_t* to = Take(2 + text.size() + 1);
    wire::Store(to, static_cast<uint16_t>(text.size()));
    std::ranges::copy(text, to + 2);
}

void NetWriteBuffer::WriteBytes(std::span<const uint8_t> bytes) { std::ranges::copy(bytes, Take(bytes.size())); }

void NetWriteBuffer::Fail(size_t size) const {
    throw MsgError(engine::Format("{0} bytes are written at {1}, there is room up to {2}", size, pos_, buff_.size()));
}

}  // namespace QEND
