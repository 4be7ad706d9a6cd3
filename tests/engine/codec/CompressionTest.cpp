#include "engine/codec/Compression.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/codec/CodecError.h"
#include "engine/diagnostics/Memory.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

using Bytes = std::vector<uint8_t>;

// Returns bytes in which runs and noise alternate.
Bytes MakeMixedBytes(size_t size) {
    std::mt19937 random(7);
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = i / 5000 % 2 ? random() : i / 100;
    return bytes;
}

class CompressionFormats : public ::testing::TestWithParam<CompressionFormat> {};
INSTANTIATE_TEST_SUITE_P(All, CompressionFormats,
                         ::testing::Values(CompressionFormat::Lzma, CompressionFormat::BZip2, CompressionFormat::GZip));

TEST_P(CompressionFormats, RestoresPackedBytes) {
    for (size_t size : {0, 1, 65536, 300001}) {
        Bytes bytes = MakeMixedBytes(size), packed = Compress(GetParam(), bytes);
        EXPECT_EQ(Decompress(GetParam(), packed), bytes) << size;
        if (size == 300001) {
            EXPECT_LT(packed.size(), size * 2 / 3);
        }
        // Bytes after the packed data don't matter.
        packed.insert(packed.end(), 100, 0);
        EXPECT_EQ(Decompress(GetParam(), packed), bytes) << size;
    }
}

TEST_P(CompressionFormats, DamagedOrOversizedDataFails) {
    Bytes bytes = MakeMixedBytes(100000), packed = Compress(GetParam(), bytes);
    Bytes cut(packed.begin(), packed.end() - packed.size() / 3);
    EXPECT_THROW(Decompress(GetParam(), cut), CodecError);
    cut.resize(5);
    EXPECT_THROW(Decompress(GetParam(), cut), CodecError);
    EXPECT_THROW(Decompress(GetParam(), BytesOf("<html>no such file on this server, sorry</html>")), CodecError);
    EXPECT_THROW(Decompress(GetParam(), packed, bytes.size() - 1), CodecError);
    EXPECT_EQ(Decompress(GetParam(), packed, bytes.size()), bytes);
}

TEST_P(CompressionFormats, FilesAreRestoredAndKeptOnFailure) {
    TempFolder folder;
    std::string plain = folder / "plain", packed = folder / "packed", back = folder / "back";
    files::Write(plain, MakeMixedBytes(200000));
    files::Write(back, Bytes(300000));
    CompressFile(GetParam(), plain, packed);
    DecompressFile(GetParam(), packed, back);
    EXPECT_EQ(files::ReadBytes(back), files::ReadBytes(plain));
    // If the source is missing, the old target stays.
    EXPECT_THROW(DecompressFile(GetParam(), folder / "none", back), FileError);
    EXPECT_EQ(files::Length(back), 200000);
}

TEST(Lzma, HeaderHoldsPropertiesAndLength) {
    Bytes packed = Compress(CompressionFormat::Lzma, BytesOf("hello"));
    packed.resize(13);
    EXPECT_THAT(packed, ::testing::ElementsAre(0x5D, 0, 0, 0x40, 0, 5, 0, 0, 0, 0, 0, 0, 0));
}

TEST(Lzma, ReadsStreamsOfOtherPrograms) {
    // Other properties, and an end marker in place of the length.
    Bytes foreign = {0x12, 0x00, 0x00, 0x01, 0x00, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0x00, 0x30,
                     0x99, 0x4d, 0xa2, 0x97, 0x7b, 0xca, 0xa0, 0x0f, 0xff, 0xff, 0xc0, 0x5f, 0x00, 0x00};
    EXPECT_EQ(CharsOf(Decompress(CompressionFormat::Lzma, foreign)), "abcabcabcabc!");
    // A length as well as a marker, then a length that stops early, then one that the data does not reach.
    std::fill_n(foreign.begin() + 5, 8, 0);
    foreign[5] = 13;
    EXPECT_EQ(CharsOf(Decompress(CompressionFormat::Lzma, foreign)), "abcabcabcabc!");
    foreign[5] = 5;
    EXPECT_EQ(CharsOf(Decompress(CompressionFormat::Lzma, foreign)), "abcab");
    foreign[5] = 14;
    EXPECT_THROW(Decompress(CompressionFormat::Lzma, foreign), CodecError);
}

TEST(Lzma, HeaderCannotAskForAllMemory) {
    Bytes packed = Compress(CompressionFormat::Lzma, BytesOf("hello"));
    std::fill_n(packed.begin() + 1, 4, 0xFF);  // a dictionary of 4 GiB for five bytes
    EXPECT_EQ(CharsOf(Decompress(CompressionFormat::Lzma, packed)), "hello");
    auto from = [rest = std::span<const uint8_t>(packed)](std::span<uint8_t> buffer) mutable {
        const size_t count = std::min(buffer.size(), rest.size());
        std::ranges::copy(rest.first(count), buffer.begin());
        rest = rest.subspan(count);
        return count;
    };
    // The decoder still has its dictionary when it hands over the content.
    Decompress(CompressionFormat::Lzma, from, [](auto) { EXPECT_LT(Memory::Now().heap, DefaultMaxUnpackedBytes); });
    packed[10] = 1;  // a length of a terabyte
    EXPECT_THROW(Decompress(CompressionFormat::Lzma, packed), CodecError);
    EXPECT_TRUE(Decompress(CompressionFormat::Lzma, {}).empty());
}

TEST(GZip, JoinedPartsUnpackAsOneFile) {
    Bytes packed = Compress(CompressionFormat::GZip, BytesOf("one ")),
          second = Compress(CompressionFormat::GZip, BytesOf("two"));
    packed.insert(packed.end(), second.begin(), second.end());
    EXPECT_EQ(CharsOf(Decompress(CompressionFormat::GZip, packed)), "one two");
}

}  // namespace
}  // namespace engine
