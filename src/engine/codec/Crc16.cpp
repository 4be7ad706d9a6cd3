/*
 * Computes the checksum with a table made at compile time, which handles a whole byte per step
 * instead of single bits.
 */
#include "engine/codec/Crc16.h"

#include <array>

namespace engine {
namespace {

constexpr std::array<uint16_t, 256> Table = [] {
    constexpr uint16_t reflectedPolynomial = 0x8408;  // 0x1021
    std::array<uint16_t, 256> table{};
    for (uint16_t byte = 0; byte < 256; ++byte) {
        uint16_t value = byte;
        // Works from the lowest bit, hence the mirrored polynomial. Byte 0x80 becomes 1 after
        // seven rounds and 0x8408 after the eighth.
        for (int bit = 0; bit < 8; ++bit) value = (value >> 1) ^ (value & 1 ? reflectedPolynomial : 0);
        table[byte] = value;
    }
    return table;
}();

}  // namespace

uint16_t Crc16(std::span<const uint8_t> bytes) {
    uint16_t crc = 0;
    for (uint8_t byte : bytes) crc = (crc >> 8) ^ Table[(crc ^ byte) & 0xFF];
    return crc;
}

}  // namespace engine
