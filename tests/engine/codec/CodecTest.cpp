#include <gtest/gtest.h>

#include "engine/codec/Base64.h"
#include "engine/codec/CodecError.h"
#include "engine/codec/Crc16.h"
#include "engine/codec/Lz4.h"
#include "engine/codec/Md5.h"
#include "engine/codec/UniqueId.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

TEST(Lz4, RestoresDataAndRejectsDamagedBlocks) {
    for (size_t size : {0, 1, 129, 200000}) {
        std::vector<uint8_t> bytes(size);
        for (size_t i = 0; i < size; ++i) bytes[i] = i / 50 * i;
        std::vector<uint8_t> packed(MaxCompressedLz4Size(size)), back(size);
        packed.resize(CompressLz4(bytes, packed));
        EXPECT_EQ(DecompressLz4(packed, back), size);
        EXPECT_EQ(back, bytes);
        if (size == 0) continue;
        EXPECT_THROW(DecompressLz4(packed, std::span(back).first(size - 1)), CodecError);
        EXPECT_THROW(DecompressLz4(std::span(packed).first(packed.size() - 1), back), CodecError);
        EXPECT_THROW(CompressLz4(bytes, std::span(packed).first(packed.size() - 1)), CodecError);
    }
    std::vector<uint8_t> room(100);
    EXPECT_THROW(DecompressLz4({}, room), CodecError);
    // Five characters, then a reference to before the start.
    EXPECT_THROW(DecompressLz4(std::vector<uint8_t>{0x50, 1, 2, 3, 4, 5, 9, 0, 0x50, 1, 2, 3, 4, 5}, room), CodecError);
}

TEST(Base64, EncodesAndDecodesOnlyValidText) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xFB\xFF\xFE", "+//+"}};
    for (const auto& [plain, encoded] : cases) {
        EXPECT_EQ(EncodeBase64(BytesOf(plain)), encoded);
        EXPECT_EQ(CharsOf(DecodeBase64(encoded)), plain);
    }
    EXPECT_EQ(CharsOf(DecodeBase64(" Zm\r\n8= ")), "fo");
    for (const char* text : {"Z", "Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z=g=", "Zm9*", "Zm-_", "中"}) {
        EXPECT_THROW(DecodeBase64(text), CodecError) << text;
    }
}

TEST(Md5, HashesBytesTextsAndFiles) {
    EXPECT_EQ(Md5::Of("").LowerHex(), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5::Of("message digest").UpperHex(), "F96B697D7CB7938D525A2F31AAF161D0");
    EXPECT_EQ(Md5::Of("message digest").Bytes()[1], 0x6B);

    TempFolder folder;
    std::vector<uint8_t> bytes(150000, 7);
    files::Write(folder / "file", bytes);
    EXPECT_EQ(Md5::OfFile(folder / "file"), Md5::Of(bytes));
    EXPECT_THROW(Md5::OfFile(folder / "none"), FileError);
}

TEST(Crc16, GivesStandardCheckValues) {
    EXPECT_EQ(Crc16(BytesOf("123456789")), 0x2189);
    EXPECT_EQ(Crc16({}), 0);
}

TEST(UniqueId, NewIdsAreDifferent) {
    UniqueId first = UniqueId::New(), second = UniqueId::New();
    EXPECT_FALSE(first == second);
    EXPECT_NE(first.Hash(), second.Hash());
}

}  // namespace
}  // namespace engine
