#include "update/LZMATool.h"

#include "core/OwnPath.h"

namespace Bundle {

constexpr auto Lzma = engine::Packing::Lzma;

void LZMATool::Describe(engine::Type<LZMATool>& type) {
    using Text = const std::string&;
    type.Static(
            "CompressFileLZMA", +[](Text from, Text to) { CompressFileLZMA(QEND::OwnPath(from), QEND::OwnPath(to)); })
        .Static(
            "DecompressFileLZMA",
            +[](Text from, Text to) { DecompressFileLZMA(QEND::OwnPath(from), QEND::OwnPath(to)); })
        .Statics<&LZMATool::CompressBytesLZMA, &LZMATool::DecompressBytesLZMA>();
}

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
