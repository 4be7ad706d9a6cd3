/*
 * Forwards to the engine's compression functions with the format fixed to LZMA, for streams, files
 * and byte vectors.
 */
#include "update/LZMATool.h"

#include "core/CheckedGamePath.h"

namespace Bundle {

constexpr auto Lzma = engine::CompressionFormat::Lzma;

void LZMATool::Describe(engine::Type<LZMATool>& type) {
    // The file functions are wrapped because scripts pass their paths as GameFile, while the C++
    // side takes plain strings. The byte functions touch no files and are bound directly. The
    // stream functions are not offered to scripts.
    type.Static(
            "CompressFileLZMA", +[](QEND::GameFile from, QEND::GameFile to) { CompressFileLZMA(from, to); })
        .Static(
            "DecompressFileLZMA", +[](QEND::GameFile from, QEND::GameFile to) { DecompressFileLZMA(from, to); })
        .Statics<&LZMATool::CompressBytesLZMA, &LZMATool::DecompressBytesLZMA>();
}

// The length is passed separately because it belongs to the packed form; unpacking needs no such
// argument.
void LZMATool::CompressLZMA(const engine::ByteSource& from, uint64_t length, const engine::ByteTarget& to) {
    engine::Compress(Lzma, from, length, to);
}
void LZMATool::DeCompressLZMA(const engine::ByteSource& from, const engine::ByteTarget& to) {
    engine::Decompress(Lzma, from, to);
}

void LZMATool::CompressFileLZMA(const std::string& from, const std::string& to) {
    engine::CompressFile(Lzma, from, to);
}
void LZMATool::DecompressFileLZMA(const std::string& from, const std::string& to) {
    engine::DecompressFile(Lzma, from, to);
}

std::vector<uint8_t> LZMATool::CompressBytesLZMA(const std::vector<uint8_t>& bytes) {
    return engine::Compress(Lzma, bytes);
}
std::vector<uint8_t> LZMATool::DecompressBytesLZMA(const std::vector<uint8_t>& bytes) {
    return engine::Decompress(Lzma, bytes);
}

}  // namespace Bundle
