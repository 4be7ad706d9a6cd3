// The packed form of lists and bundles: an LZMA stream with the length of its content. Damaged data, and data that
// unpacks to more than a gigabyte, throw.
#pragma once

#include <string>
#include <vector>

#include "engine/codec/Compression.h"
#include "engine/type/Type.h"

namespace Bundle {

class LZMATool {
public:
    // Scripts pack bytes, and files in the game's own folders.
    static void Describe(engine::Type<LZMATool>& type);

    // `length` is the length of the whole input.
    static void CompressLZMA(const engine::ByteSource& from, uint64_t length, const engine::ByteTarget& to);
    static void DeCompressLZMA(const engine::ByteSource& from, const engine::ByteTarget& to);
    // Packs the file `from` into `to`, which is created or emptied. After a failure it holds what was written so far.
    static void CompressFileLZMA(const std::string& from, const std::string& to);
    // Unpacks the file `from` into `to`, which is created or emptied. After a failure it holds what was written so far.
    static void DecompressFileLZMA(const std::string& from, const std::string& to);
    static std::vector<uint8_t> CompressBytesLZMA(const std::vector<uint8_t>& bytes);
    static std::vector<uint8_t> DecompressBytesLZMA(const std::vector<uint8_t>& bytes);
};

}  // namespace Bundle
