// The checksum CRC-16/KERMIT: 0x2189 for "123456789", 0 for nothing.
#pragma once

#include <cstdint>
#include <span>

namespace engine {

uint16_t Crc16(std::span<const uint8_t> bytes);

}  // namespace engine
