/*
 * Checks the byte format and the limits of the two message buffers. Bytes from the writer are
 * compared with literals and then parsed by the reader, so a mistake made alike on both sides
 * still shows. Other cases run into the end of a buffer and check that a refused call leaves the
 * position where it was.
 */
#include <gtest/gtest.h>

#include "engine/object/Runtime.h"
#include "net/MsgError.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"

namespace QEND {
namespace {

using Bytes = std::vector<uint8_t>;

Bytes Written(const NetWriteBuffer& buffer) { return {buffer.Written().begin(), buffer.Written().end()}; }

TEST(NetWriteBuffer, ValuesAreLittleEndian) {
    NetWriteBuffer buffer;
    buffer.WriteInt32(-2);
    buffer.WriteUInt16(0x1234);
    buffer.WriteInt8(-1);
    buffer.WriteFloat(1.5f);
    buffer.WriteDouble(-2);
    // 1.5f is 0x3FC00000 and the double -2 is 0xC000000000000000, so their zero bytes come first.
    EXPECT_EQ(Written(buffer),
              (Bytes{0xFE, 0xFF, 0xFF, 0xFF, 0x34, 0x12, 0xFF, 0, 0, 0xC0, 0x3F, 0, 0, 0, 0, 0, 0, 0, 0xC0}));

    NetReadBuffer reader(buffer.Written());
    EXPECT_EQ(reader.ReadUInt32(), 4294967294u);
    reader.SetPos(0);
    EXPECT_EQ(reader.ReadInt32(), -2);
    EXPECT_EQ(reader.ReadInt16(), 0x1234);
    EXPECT_EQ(reader.ReadUInt8(), 255);
    EXPECT_EQ(reader.ReadFloat(), 1.5f);
    EXPECT_EQ(reader.ReadDouble(), -2);
    EXPECT_EQ(reader.Pos(), reader.MaxPos());
}

TEST(NetWriteBuffer, TextsFillTheirWidthOrHaveLength) {
    struct {
        const char* text;
        int width;
        Bytes bytes;
    } cases[] = {
        {"abc", 5, {'a', 'b', 'c', 0, 0}},
        {"abcdef", 4, {'a', 'b', 'c', 'd'}},
        {"abc", 0, {3, 0, 'a', 'b', 'c', 0x77}},  // the last byte stays as it was
    };
    for (const auto& row : cases) {
        NetWriteBuffer buffer;
        // The old 0x77 shows which bytes WriteString sets: padding up to a width must become
        // zeros, while the byte behind a counted text is passed over.
        buffer.WriteBytes(Bytes(10, 0x77));
        buffer.Reset();
        buffer.WriteString(row.text, row.width);
        EXPECT_EQ(Written(buffer), row.bytes) << row.text << ' ' << row.width;
    }
}

TEST(NetWriteBuffer, NothingIsWrittenBeyondTheEnd) {
    NetWriteBuffer buffer;
    EXPECT_EQ(buffer.Data().size(), 5120u);
    buffer.WriteBytes(Bytes(5117));
    // Three bytes are left. An int32 needs four, and so does "a" with its length: 2 + 1 + 1.
    EXPECT_THROW(buffer.WriteInt32(1), MsgError);
    EXPECT_THROW(buffer.WriteString("a", 0), MsgError);
    EXPECT_THROW(buffer.WriteString(std::string(70000, 'a'), 0), MsgError);
    EXPECT_EQ(buffer.Length(), 5117);
    buffer.WriteInt16(1);
    EXPECT_EQ(buffer.Length(), 5119);
}

TEST(NetReadBuffer, TextsEndAtWidthOrLength) {
    struct {
        Bytes bytes;
        int width;
        const char* text;
        // Position afterwards. A width is used up whole even if a zero ends the text sooner; the
        // counted "hi" takes 2 + 2 + 1 bytes.
        int read;
    } cases[] = {
        {{'a', 'b', 0, 'z', 'x'}, 4, "ab", 4}, {{'a', 'b', 'c', 'd', 'x'}, 4, "abcd", 4},
        {{0, 'b', 'c', 'd', 'x'}, 4, "", 4},   {{2, 0, 'h', 'i', 0, 'x'}, 0, "hi", 5},
        {{'a', 0xFF}, 2, "a\uFFFD", 2},
    };
    for (const auto& row : cases) {
        NetReadBuffer buffer(row.bytes);
        EXPECT_EQ(buffer.ReadString(row.width), row.text);
        EXPECT_EQ(buffer.Pos(), row.read) << row.text;
    }
}

TEST(NetReadBuffer, NothingIsReadBeyondTheEnd) {
    Bytes bytes{9, 0, 'a'};
    NetReadBuffer buffer(bytes);
    EXPECT_THROW(buffer.ReadInt32(), MsgError);
    EXPECT_THROW(buffer.ReadString(4), MsgError);
    // The length says 9, but one byte follows. The two length bytes must be given back too.
    EXPECT_THROW(buffer.ReadString(0), MsgError);
    EXPECT_THROW(buffer.SetPos(4), MsgError);
    EXPECT_THROW(buffer.SetPos(-1), MsgError);
    EXPECT_EQ(buffer.Pos(), 0);

    Bytes list{1, 2};
    EXPECT_THROW(buffer.ReadBytes(list, 4), MsgError);
    // A negative count reads nothing, and ReadBytes appends to what the list holds.
    buffer.ReadBytes(list, -1);
    buffer.ReadBytes(list, 3);
    EXPECT_EQ(list, (Bytes{1, 2, 9, 0, 'a'}));
    EXPECT_THROW(buffer.ReadUInt8(), MsgError);
}

TEST(NetBuffers, SharedBuffersAreEmptyForEachUse) {
    engine::Runtime game;
    NetWriteBuffer& writer = NetWriteBuffer::CacheBuff();
    writer.WriteInt32(1);
    // Asking again returns the same object emptied, so content must be used before the next call.
    EXPECT_EQ(&NetWriteBuffer::CacheBuff(), &writer);
    EXPECT_EQ(writer.Length(), 0);
    NetReadBuffer& reader = NetReadBuffer::CacheBuff();
    reader.Init(writer.Data());
    EXPECT_EQ(NetReadBuffer::CacheBuff().MaxPos(), 0);
}

}  // namespace
}  // namespace QEND
