// The server's side of the packets: reads a client's, and writes its own.
#pragma once

#include "net/RecvBuffer.h"

namespace QEND {

struct ClientMessage : RecvBuffer {
    int16_t index = 0;  // the packet's number in its connection, see PacketHeader::NextIndex

    // As RecvBuffer::Read, but also fails when the checksum shows that the client doesn't know the key.
    size_t Read(const PacketUtil& util, std::span<uint8_t> stream);
};

// Appends a whole packet to `stream`. Fails with MsgError when the body is too long.
void AppendServerPacket(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body,
                        std::vector<uint8_t>& stream);

}  // namespace QEND
