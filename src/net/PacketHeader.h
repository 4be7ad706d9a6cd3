// The 16 bytes in front of every packet's body. The client scrambles CMD and Index together with the body; the server
// sends them plain.
#pragma once

#include <cstdint>

#include "net/LittleEndian.h"

namespace QEND {

struct PacketHeader {
    static constexpr int32_t Length = 16;
    static constexpr int16_t Sign = 21242;
    static constexpr int32_t MinPacketSize = 16, MaxPacketSize = 524288;  // header and body
    static constexpr int32_t MaxBodyLength = 262144;                      // after decompression
    static constexpr uint8_t Lz4 = 2;

    int16_t HeaderSign = Sign;
    int32_t BodySize = 0;
    uint8_t RandSeed = 0;
    uint8_t CheckSum = 0;
    int32_t Compress = 0;
    int16_t CMD = 0;
    int16_t Index = 0;

    // Inline, since the receive thread calls it for every few bytes.
    static PacketHeader Read(const uint8_t* from) {
        return {wire::LoadAs<int16_t>(from),
                wire::LoadAs<int32_t>(from + 2),
                from[6],
                from[7],
                wire::LoadAs<int32_t>(from + 8),
                wire::LoadAs<int16_t>(from + 12),
                wire::LoadAs<int16_t>(from + 14)};
    }
    void Write(uint8_t* to) const;

    uint8_t GetCompressType() const { return static_cast<uint32_t>(Compress) >> 24; }
    int32_t GetUnCompressLength() const { return Compress & 0xFFFFFF; }
    void SetCompressed(int32_t uncompressedLength) { Compress = Lz4 << 24 | uncompressedLength; }

    // Packets of one connection are numbered from 1 to 9999, then from 1 again.
    static int16_t NextIndex(int16_t index) { return index >= 9999 ? 1 : static_cast<int16_t>(index + 1); }
};

}  // namespace QEND
