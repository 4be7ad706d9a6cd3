/*
 * Offers the LZ4 library's block functions for spans. Both directions go through RunOnOneBlock,
 * which fits sizes and pointers to the library and turns negative results into CodecError.
 */
#include "engine/codec/Lz4.h"

#include <lz4.h>

#include <algorithm>
#include <limits>

#include "engine/codec/CodecError.h"

namespace engine {
namespace {

// `run` has the parameters of the library's functions: source, target, input size and room.
template <class Run>
size_t RunOnOneBlock(std::span<const uint8_t> input, std::span<uint8_t> output, const char* problem, Run run) {
    constexpr size_t largest = std::numeric_limits<int>::max();
    if (input.size() > largest) throw CodecError("too much data for one LZ4 block");
    // The library doesn't accept null pointers, which empty spans may have.
    uint8_t nothing = 0;
    auto* from = reinterpret_cast<const char*>(input.empty() ? &nothing : input.data());
    auto* to = reinterpret_cast<char*>(output.empty() ? &nothing : output.data());
    // Room beyond the largest int can simply go unused, whereas cutting the input would lose data.
    int size = run(from, to, static_cast<int>(input.size()), static_cast<int>(std::min(output.size(), largest)));
    if (size < 0) throw CodecError(problem);
    return static_cast<size_t>(size);
}

}  // namespace

size_t MaxCompressedLz4Size(size_t inputBytes) {
    // The size is compared before the cast, which could overflow.
    return inputBytes > LZ4_MAX_INPUT_SIZE ? 0 : static_cast<size_t>(LZ4_compressBound(static_cast<int>(inputBytes)));
}

size_t CompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output) {
    size_t size = RunOnOneBlock(input, output, "LZ4 failed", LZ4_compress_default);
    // The library reports too little room as 0. Even empty input packs to one byte, so 0 is never
    // a valid size here, while in DecompressLz4 it means empty content.
    if (size == 0) throw CodecError("the LZ4 block does not fit");
    return size;
}

size_t DecompressLz4(std::span<const uint8_t> input, std::span<uint8_t> output) {
    return RunOnOneBlock(input, output, "damaged or too large LZ4 block", LZ4_decompress_safe);
}

}  // namespace engine
