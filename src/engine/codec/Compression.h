// Packed streams: whole byte arrays and files, or piece by piece between any source and target.
//
//   DecompressFile(Packing::GZip, "list.gz", "list.txt");
//   std::string text = DecodeUtf8(Decompress(Packing::BZip2, DecodeBase64(packed)));
//
// Damaged or cut off data throws CodecError, also when the result would grow above `limit`; files throw FileError.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

namespace engine {

enum class Packing {
    Lzma,   // 13 bytes of header (properties, dictionary size, length of the content), then the data without end marker
    BZip2,  // one stream
    GZip,   // a gzip file, also of several parts
};

// Packed data from outside may unpack to anything; no file of the game comes near this.
inline constexpr uint64_t LargestUnpacked = uint64_t{1} << 30;

std::vector<uint8_t> Compress(Packing packing, std::span<const uint8_t> bytes);
std::vector<uint8_t> Decompress(Packing packing, std::span<const uint8_t> bytes, uint64_t limit = LargestUnpacked);

// Both make or empty the file at `to`, once `from` is open. After a failure, or when it is stopped, it holds what was
// written so far.
void CompressFile(Packing packing, const std::string& from, const std::string& to);
void DecompressFile(Packing packing, const std::string& from, const std::string& to, uint64_t limit = LargestUnpacked,
                    const std::stop_token& stop = {});

// Fills a buffer and returns how many bytes came; 0 only at the end.
using ByteSource = std::function<size_t(std::span<uint8_t> buffer)>;
using ByteTarget = std::function<void(std::span<const uint8_t> bytes)>;

// `length` is that of the whole input.
void Compress(Packing packing, const ByteSource& from, uint64_t length, const ByteTarget& to);
void Decompress(Packing packing, const ByteSource& from, const ByteTarget& to, uint64_t limit = LargestUnpacked);

}  // namespace engine
