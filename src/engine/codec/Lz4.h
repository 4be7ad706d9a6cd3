// Packs and unpacks blocks in the LZ4 format, as the game's packets have them. A block has no frame, so the reader has
// to know how large its content may be. Both work in the caller's memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace engine {

// One packed byte stands for at most this many unpacked ones, so a small file cannot claim to hold much.
inline constexpr uint64_t Lz4MaxUnpackedPerByte = 255;

// Returns how many bytes the packed block can have at most; 0 if the input is too large for one block.
size_t MaxCompressedLz4Size(size_t inputBytes);

// Both return how many bytes of `output` they filled, and throw CodecError when the result does not fit there or the
// block is damaged.
size_t CompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output);
size_t DecompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output);

}  // namespace engine
