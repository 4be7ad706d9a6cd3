// The server's side of the packets: what it receives from a client, and what it sends.
#pragma once

#include "net/RecvBuffer.h"

namespace QEND {

struct ClientMessage : RecvBuffer {
    int16_t index = 0;  // counts the packets of a connection, see PacketHeader::NextIndex

    // Like RecvBuffer::Read, and fails also when the packet does not show that the client knows the key.
    size_t Read(const PacketUtil& util, std::span<uint8_t> stream);
};

// Appends a whole packet to `stream`. Fails with MsgError when the body is too long.
void WriteServerPacket(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body,
                       std::vector<uint8_t>& stream);

}  // namespace QEND
