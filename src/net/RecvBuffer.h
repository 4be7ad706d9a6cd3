// One received message. Its body lies in the stream that it was read from, or here when it had to be decompressed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/object/RealClock.h"
#include "net/PacketHeader.h"
#include "net/PacketUtil.h"

namespace QEND {

class RecvBuffer {
public:
    int16_t cmd = 0;
    int64_t tick = 0;  // when it arrived, by Ticks()
    std::span<const uint8_t> body;
    std::vector<uint8_t> data;  // of the last message that was compressed

    // A clock for round trips, in steps of 100 nanoseconds; the date of the device does not move it.
    static int64_t Ticks() { return static_cast<int64_t>(engine::RealClock() * 1e7); }

    // Takes the message out of the first packet of `stream` and gives the packet's size, or 0 while a part of it is
    // missing. The bytes of the packet are unscrambled in place. Fails with MsgError when the packet is not valid; the
    // rest of the stream means nothing then.
    size_t Read(const PacketUtil& util, std::span<uint8_t> stream);

    // Whether `stream` begins with a whole packet of a valid size; its header then stands in `header`.
    static bool HasPacket(std::span<const uint8_t> stream, PacketHeader& header);
    // The message in the unscrambled bytes of a packet, decompressed where its header says so.
    void Unfold(const PacketHeader& header, std::span<const uint8_t> bytes);
};

}  // namespace QEND
