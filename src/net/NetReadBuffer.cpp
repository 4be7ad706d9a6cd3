/*
 * Walks a message body with three pointers: begin, position and end. Reads go through Take, which
 * checks the remaining size before it moves the position, so a failed read changes nothing. Init
 * only borrows the bytes, while InitFrom keeps a copy for scripts.
 */
#include "net/NetReadBuffer.h"

#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"

namespace QEND {

void NetReadBuffer::Describe(engine::Type<NetReadBuffer>& type) {
    using Self = NetReadBuffer;
    type.Constructor<>()
        .StaticProperties<&Self::CacheBuff>()
        .Method("Init", &Self::InitFrom)
        .Methods<&Self::Reset>()
        .Property("buff", &Self::Buff)
        .Property("pos", &Self::Pos, &Self::SetPos)
        .Property("maxpos", &Self::MaxPos)
        .Methods<&Self::ReadInt8, &Self::ReadUInt8, &Self::ReadInt16, &Self::ReadUInt16, &Self::ReadInt32,
                 &Self::ReadUInt32, &Self::ReadInt64, &Self::ReadUInt64, &Self::ReadFloat, &Self::ReadDouble,
                 &Self::ReadString>()
        .Method("ReadBytes", &Self::FillBytes<std::string>)
        .Method("ReadBytes", &Self::FillBytes<std::vector<uint8_t>>)
        .Method("ReadBytes", &Self::AppendBytes<std::string>)
        .Method("ReadBytes", &Self::AppendBytes<std::vector<uint8_t>>);
}

NetReadBuffer& NetReadBuffer::CacheBuff() {
    // There is one shared object, so a further call also takes the body from whoever is still
    // reading.
    auto& buffer = engine::Shared<NetReadBuffer>();
    buffer.Reset();
    return buffer;
}

void NetReadBuffer::Init(std::span<const uint8_t> body) {
    // An empty body leaves nothing to read: MaxPos is 0, and reading a value fails.
    begin_ = position_ = body.data();
    end_ = begin_ + body.size();
}

void NetReadBuffer::InitFrom(const std::vector<uint8_t>& data, int32_t index, int32_t length) {
    auto size = static_cast<int64_t>(data.size());
    // Added in 64 bits, as an index and a length of 2,000,000,000 each would overflow 32.
    if (index < 0 || length < 0 || int64_t{index} + length > size)
        throw MsgError(engine::Format("{0} bytes at {1} are more than the {2} there are", length, index, size));
    // The copy keeps the bytes alive, since Init stores only pointers and the script's list may go
    // away.
    scriptBytes_.assign(data.begin() + index, data.begin() + index + length);
    Init(scriptBytes_);
}

void NetReadBuffer::SetPos(int32_t pos) {
    // The end itself is a valid place, with nothing left to read.
    if (pos < 0 || pos > MaxPos()) throw MsgError(engine::Format("{0} is no place in the message", pos));
    position_ = begin_ + pos;
}

std::string NetReadBuffer::ReadString(int32_t width) {
    if (width > 0) {
        const uint8_t* text = Take(width);
        return engine::DecodeUntilZero({text, static_cast<size_t>(width)});
    }
    // The length is read without moving, and one Take covers everything, so a text cut short
    // leaves the position before its length. A length of 3 takes 6 bytes: 2 for the length, 3 of
    // text and the unused one.
    if (Left() < 2) Fail(2);
    size_t length = wire::LoadAs<uint16_t>(position_);
    const uint8_t* text = Take(2 + length + 1) + 2;
    return engine::ToValidUtf8({text, length});
}

void NetReadBuffer::Fail(size_t size) const {
    throw MsgError(engine::Format("{0} bytes are read at {1}, the message ends at {2}", size, Pos(), MaxPos()));
}

}  // namespace QEND
