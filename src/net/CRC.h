// The checksum CRC-16/KERMIT, for scripts.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/codec/Crc16.h"
#include "engine/type/Type.h"

namespace QEND {

class CRC {
public:
    static void Describe(engine::Type<CRC>& type) {
        type.Static(
                "CRC16Calc",
                +[](const std::vector<uint8_t>& bytes, uint32_t count) {
                    return CRC16Calc(std::span(bytes).first(std::min<size_t>(count, bytes.size())));
                })
            .Static(
                "CRC16Init", +[] {})  // the table doesn't have to be built
            .Statics<&CRC::CRCBitReflect>();
    }

    static uint16_t CRC16Calc(std::span<const uint8_t> bytes) { return engine::Crc16(bytes); }
    // Returns the low `count` bits in reverse order.
    static uint32_t CRCBitReflect(uint32_t bits, int32_t count) {
        uint32_t reflected = 0;
        for (int32_t i = 0; i < std::min(count, 64); ++i) reflected = reflected << 1 | (i < 32 ? bits >> i & 1 : 0);
        return reflected;
    }
};

}  // namespace QEND
