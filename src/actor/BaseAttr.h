// The figures of a character: level, health, strength, and what state it is in.
#pragma once

#include <cstdint>

#include "engine/base/Record.h"

namespace QEND {

// The states that the server sets and clears, by their numbers.
enum UnitBit : int32_t { UNIT_BIT_IN_PK = 22 };

class BaseAttr : public engine::Record {
public:
    int32_t Level = 0;
    int32_t VIPLevel = 0;
    int32_t Prof = 0;  // the profession, from 1

    // Other numbers than 1 to 33 are no states.
    bool GetUnitBit(int32_t bit) const { return IsUnitBit(bit) && m_unitBits >> bit & 1; }
    void SetUnitBit(int32_t bit, bool set) {
        if (!IsUnitBit(bit)) return;
        uint64_t mask = uint64_t{1} << bit;
        m_unitBits = set ? m_unitBits | mask : m_unitBits & ~mask;
    }

private:
    static bool IsUnitBit(int32_t bit) { return bit >= 1 && bit <= 33; }

    uint64_t m_unitBits = 0;
};

}  // namespace QEND
