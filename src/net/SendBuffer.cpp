#include "net/SendBuffer.h"

#include <algorithm>

#include "core/Log.h"
#include "engine/math/Random.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"
#include "net/PacketHeader.h"

namespace QEND {

void SendBuffer::Init(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body) {
    packetLength_ = 0;
    std::array<uint8_t, 4096> plain;
    if (body.size() > plain.size() - HeaderSize)
        throw MsgError(engine::Format("a message of {0} bytes is too long for a packet", body.size()));
    wire::Store(plain.data(), cmd);
    wire::Store(plain.data() + 2, index);
    std::ranges::copy(body, plain.begin() + HeaderSize);
    std::span<uint8_t> block = std::span(plain).first(HeaderSize + body.size());

    PacketHeader header;
    // The largest value, 255, is never drawn.
    header.RandSeed = static_cast<uint8_t>(engine::Random::OfThread().Range(0, 255));
    header.CheckSum = util.CheckSum(header.RandSeed, block);
    if (body.size() > COMPRESS_THRESHOLD) {
        std::vector<uint8_t> compressed = PacketUtil::compress_lz4(body);
        if (compressed.empty() || compressed.size() > packet_.size() - PacketHeader::Length)
            throw MsgError(engine::Format("a message of {0} bytes is too long when compressed to {1}", body.size(),
                                          compressed.size()));
        header.SetCompressed(static_cast<int32_t>(body.size()));
        log::Info("#### compress: {0}", cmd);
        util.Encrypt(compressed);
        util.Encrypt(block.first(HeaderSize));
        std::ranges::copy(compressed, plain.begin() + HeaderSize);
        block = std::span(plain).first(HeaderSize + compressed.size());
    } else {
        util.Encrypt(block);
    }
    header.BodySize = static_cast<int32_t>(block.size() - HeaderSize);
    header.Write(packet_.data());
    // The header's last bytes are overwritten by the scrambled id and index.
    std::ranges::copy(block, packet_.begin() + PacketHeader::Length - HeaderSize);
    packetLength_ = PacketHeader::Length + header.BodySize;
}

}  // namespace QEND
