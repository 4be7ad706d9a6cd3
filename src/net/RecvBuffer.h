// One received message. Its body is a part of the stream from which it was read, or of `data` when it had to be
// decompressed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/object/RealSeconds.h"
#include "net/PacketHeader.h"
#include "net/PacketUtil.h"

namespace QEND {

class RecvBuffer {
public:
    int16_t cmd = 0;
    int64_t tick = 0;  // when the message arrived, in MonotonicIn100Nanoseconds()
    std::span<const uint8_t> body;
    std::vector<uint8_t> data;  // the decompressed bytes of the last compressed message

    // Returns a clock for round trips, in steps of 100 nanoseconds. It doesn't change with the device's date.
    static int64_t MonotonicIn100Nanoseconds() { return static_cast<int64_t>(engine::RealSeconds() * 1e7); }

    // Reads the first packet of `stream`, and returns its size, or 0 while a part of it is missing. Unscrambles the
    // packet's bytes in place. Fails with MsgError when the packet isn't valid; then the rest of the stream can't be
    // read either.
    size_t Read(const PacketUtil& util, std::span<uint8_t> stream);

    // Reads the header of the first packet. Returns whether the packet is complete; fails with MsgError when its size
    // isn't valid.
    static bool HasWholePacket(std::span<const uint8_t> stream, PacketHeader& header);
    // Sets `body` to the message in the unscrambled bytes of a packet, and decompresses it if the header says so.
    void UnpackBody(const PacketHeader& header, std::span<const uint8_t> decryptedBytes);
};

}  // namespace QEND
