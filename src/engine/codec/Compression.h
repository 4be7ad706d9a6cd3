// Packs and unpacks byte arrays and files, or any source piece by piece into any target.
//
//   DecompressFile(CompressionFormat::GZip, "list.gz", "list.txt");
//   std::string text = ToValidUtf8(Decompress(CompressionFormat::BZip2, DecodeBase64(packed)));
//
// Throws CodecError for data that is damaged or cut off, or that unpacks to more than `limit` bytes, and FileError for
// files that can't be read or written.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

namespace engine {

enum class CompressionFormat {
    Lzma,   // 13 bytes of header (properties, dictionary size, length of the content), then the data without end marker
    BZip2,  // one stream
    GZip,   // a gzip file, also of several parts
};

// The usual limit for data from outside, which may unpack to anything. No file of the game comes near it.
inline constexpr uint64_t DefaultMaxUnpackedBytes = uint64_t{1} << 30;

std::vector<uint8_t> Compress(CompressionFormat format, std::span<const uint8_t> bytes);
std::vector<uint8_t> Decompress(CompressionFormat format, std::span<const uint8_t> bytes,
                                uint64_t limit = DefaultMaxUnpackedBytes);

// Both create or empty the file at `to`, once `from` is open. After a failure, or a request to stop, it holds what was
// written so far.
void CompressFile(CompressionFormat format, const std::string& from, const std::string& to);
void DecompressFile(CompressionFormat format, const std::string& from, const std::string& to,
                    uint64_t limit = DefaultMaxUnpackedBytes, const std::stop_token& stop = {});

// Fills the buffer and returns how many bytes it has written there; 0 only at the end.
using ByteSource = std::function<size_t(std::span<uint8_t> buffer)>;
using ByteTarget = std::function<void(std::span<const uint8_t> bytes)>;

// `length` is the size of the whole input, in bytes.
void Compress(CompressionFormat format, const ByteSource& from, uint64_t length, const ByteTarget& to);
void Decompress(CompressionFormat format, const ByteSource& from, const ByteTarget& to,
                uint64_t limit = DefaultMaxUnpackedBytes);

}  // namespace engine
