// The LZ4 block format, as the game's packets hold it: no frame around it, so whoever unpacks must know how large the
// result may be. Works in the caller's memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace engine {

// No packed byte stands for more than this many, so a small file cannot claim to hold much.
inline constexpr uint64_t Lz4MostPerByte = 255;

// How much room packing may need at the most; 0 when there is too much input for one block.
size_t Lz4Bound(size_t length);

// Both return how many bytes of `output` they filled, and throw CodecError when the result does not fit there or the
// block is damaged.
size_t CompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output);
size_t DecompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output);

}  // namespace engine
