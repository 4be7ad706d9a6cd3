/*
 * Stores the header's fields at the fixed offsets from which Read takes them; `to` needs room for
 * 16 bytes.
 */
#include "net/PacketHeader.h"

namespace QEND {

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
