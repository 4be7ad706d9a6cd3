// One packet of the client. The next Init uses the same memory.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "net/PacketUtil.h"

namespace QEND {

class SendBuffer {
public:
    static constexpr int32_t HeaderSize = 4;            // the id and the index, which are scrambled, too
    static constexpr int32_t COMPRESS_THRESHOLD = 128;  // longer bodies are compressed

    // Builds the whole packet. Fails with MsgError when it doesn't fit the buffer.
    void Init(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body);

    std::span<const uint8_t> Packet() const { return std::span(packet_).first(packetLength_); }

private:
    std::array<uint8_t, 4096> packet_;
    size_t packetLength_ = 0;
};

}  // namespace QEND
