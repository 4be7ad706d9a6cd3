#include "net/PacketHeader.h"

namespace QEND {

PacketHeader PacketHeader::Read(const uint8_t* from) {
    PacketHeader header;
    wire::Load(from, header.HeaderSign);
    wire::Load(from + 2, header.BodySize);
    wire::Load(from + 6, header.RandSeed);
    wire::Load(from + 7, header.CheckSum);
    wire::Load(from + 8, header.Compress);
    wire::Load(from + 12, header.CMD);
    wire::Load(from + 14, header.Index);
    return header;
}

void PacketHeader::Write(uint8_t* to) const {
    wire::Store(to, HeaderSign);
    wire::Store(to + 2, BodySize);
    wire::Store(to + 6, RandSeed);
    wire::Store(to + 7, CheckSum);
    wire::Store(to + 8, Compress);
    wire::Store(to + 12, CMD);
    wire::Store(to + 14, Index);
}

}  // namespace QEND
