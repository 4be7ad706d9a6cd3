#include "net/NetReadBuffer.h"

#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"

namespace QEND {

void NetReadBuffer::Describe(engine::Type<NetReadBuffer>& type) {
    type.Constructor<>()
        .StaticProperty("CacheBuff", &NetReadBuffer::CacheBuff)
        .Method("Init", &NetReadBuffer::InitFrom)
        .Method("Reset", &NetReadBuffer::Reset)
        .Property("buff", &NetReadBuffer::Buff)
        .Property("pos", &NetReadBuffer::Pos, &NetReadBuffer::SetPos)
        .Property("maxpos", &NetReadBuffer::MaxPos)
        .Method("ReadInt8", &NetReadBuffer::ReadInt8)
        .Method("ReadUInt8", &NetReadBuffer::ReadUInt8)
        .Method("ReadInt16", &NetReadBuffer::ReadInt16)
        .Method("ReadUInt16", &NetReadBuffer::ReadUInt16)
        .Method("ReadInt32", &NetReadBuffer::ReadInt32)
        .Method("ReadUInt32", &NetReadBuffer::ReadUInt32)
        .Method("ReadInt64", &NetReadBuffer::ReadInt64)
        .Method("ReadUInt64", &NetReadBuffer::ReadUInt64)
        .Method("ReadFloat", &NetReadBuffer::ReadFloat)
        .Method("ReadDouble", &NetReadBuffer::ReadDouble)
        .Method("ReadString", &NetReadBuffer::ReadString)
        .Method("ReadBytes", &NetReadBuffer::FillBytes<std::string>)
        .Method("ReadBytes", &NetReadBuffer::FillBytes<std::vector<uint8_t>>)
        .Method("ReadBytes", &NetReadBuffer::AppendBytes<std::string>)
        .Method("ReadBytes", &NetReadBuffer::AppendBytes<std::vector<uint8_t>>);
}

NetReadBuffer& NetReadBuffer::CacheBuff() {
    auto& buffer = engine::Shared<NetReadBuffer>();
    buffer.Reset();
    return buffer;
}

void NetReadBuffer::Init(std::span<const uint8_t> body) {
    begin_ = at_ = body.data();
    end_ = begin_ + body.size();
}

void NetReadBuffer::InitFrom(const std::vector<uint8_t>& data, int32_t index, int32_t length) {
    auto size = static_cast<int64_t>(data.size());
    if (index < 0 || length < 0 || int64_t{index} + length > size)
        throw MsgError(engine::Format("{0} bytes at {1} are more than the {2} there are", length, index, size));
    own_.assign(data.begin() + index, data.begin() + index + length);
    Init(own_);
}

void NetReadBuffer::SetPos(int32_t pos) {
    if (pos < 0 || pos > MaxPos()) throw MsgError(engine::Format("{0} is no place in the message", pos));
    at_ = begin_ + pos;
}

std::string NetReadBuffer::ReadString(int32_t width) {
    if (width > 0) {
        const uint8_t* text = Take(width);
        return engine::DecodeField({text, static_cast<size_t>(width)});
    }
    if (Left() < 2) Fail(2);
    size_t length = wire::LoadAs<uint16_t>(at_);
    const uint8_t* text = Take(2 + length + 1) + 2;
    return engine::DecodeUtf8({text, length});
}

void NetReadBuffer::Fail(size_t size) const {
    throw MsgError(engine::Format("{0} bytes are read at {1}, the message ends at {2}", size, Pos(), MaxPos()));
}

}  // namespace QEND
