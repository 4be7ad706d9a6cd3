// One received message. The client keeps a few of these and uses them again; each holds as much memory as its largest
// body needed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/CacheObject.h"
#include "net/PacketHeader.h"
#include "net/PacketUtil.h"

namespace QEND {

class RecvBuffer : public CacheObject {
public:
    int16_t cmd = 0;
    int64_t tick = 0;  // when it arrived, on the clock of the receiver
    std::vector<uint8_t> data;

    void OnUse(const engine::Value&) override;

    // Takes the message out of the first packet of `stream` and gives the packet's size, or 0 while a part of it is
    // missing. The bytes of the packet are unscrambled in place. Fails with MsgError when the packet is not valid; the
    // rest of the stream means nothing then.
    size_t Read(const PacketUtil& util, std::span<uint8_t> stream);

    // Whether `stream` begins with a whole packet of a valid size; its header then stands in `header`.
    static bool HasPacket(std::span<const uint8_t> stream, PacketHeader& header);
    // The unscrambled body of a packet, decompressed where its header says so, into `data`.
    void Unfold(const PacketHeader& header, std::span<const uint8_t> body);
};

}  // namespace QEND
