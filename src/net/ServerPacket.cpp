#include "net/ServerPacket.h"

#include <algorithm>

#include "engine/math/Random.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"
#include "net/SendBuffer.h"

namespace QEND {
namespace {

// Returns the checksum of id, index and body, before they are compressed or scrambled.
uint8_t CheckSum(const PacketUtil& util, const PacketHeader& header, std::span<const uint8_t> body) {
    std::vector<uint8_t> plain(SendBuffer::HeaderSize + body.size());
    wire::Store(plain.data(), header.CMD);
    wire::Store(plain.data() + 2, header.Index);
    std::ranges::copy(body, plain.begin() + SendBuffer::HeaderSize);
    return util.CheckSum(header.RandSeed, plain);
}

}  // namespace

size_t ClientMessage::Read(const PacketUtil& util, std::span<uint8_t> stream) {
    PacketHeader header;
    if (!HasWholePacket(stream, header)) return 0;
    if (header.HeaderSign != PacketHeader::Sign)
        throw MsgError(engine::Format("a packet has the sign {0}", header.HeaderSign));
    std::span<uint8_t> bytes = stream.subspan(PacketHeader::Length, header.BodySize);
    std::span<uint8_t> idAndIndex =
        stream.subspan(PacketHeader::Length - SendBuffer::HeaderSize, SendBuffer::HeaderSize);
    if (header.GetCompressType() == PacketHeader::Lz4) {
        util.Decrypt(idAndIndex);
        util.Decrypt(bytes);
    } else {
        util.Decrypt({idAndIndex.begin(), bytes.end()});
    }
    header.CMD = wire::LoadAs<int16_t>(idAndIndex.data());
    header.Index = wire::LoadAs<int16_t>(idAndIndex.data() + 2);
    UnpackBody(header, bytes);
    if (CheckSum(util, header, body) != header.CheckSum) throw MsgError("a packet has a wrong checksum");
    cmd = header.CMD;
    index = header.Index;
    return PacketHeader::Length + bytes.size();
}

void AppendServerPacket(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body,
                        std::vector<uint8_t>& stream) {
    if (body.size() > PacketHeader::MaxBodyLength)
        throw MsgError(engine::Format("a message of {0} bytes is too long for a packet", body.size()));
    PacketHeader header{.CMD = cmd, .Index = index};
    header.RandSeed = static_cast<uint8_t>(engine::Random::OfThread().Range(0, 255));
    header.CheckSum = CheckSum(util, header, body);
    std::vector<uint8_t> content;
    if (body.size() > SendBuffer::COMPRESS_THRESHOLD) {
        content = PacketUtil::compress_lz4(body);
        header.SetCompressed(static_cast<int32_t>(body.size()));
    } else {
        content.assign(body.begin(), body.end());
    }
    util.Encrypt(content);
    header.BodySize = static_cast<int32_t>(content.size());
    stream.resize(stream.size() + PacketHeader::Length);
    header.Write(stream.data() + stream.size() - PacketHeader::Length);
    stream.insert(stream.end(), content.begin(), content.end());
}

}  // namespace QEND
