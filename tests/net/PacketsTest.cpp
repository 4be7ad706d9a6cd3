/*
 * Tests the encrypted packets between client and server, from the cipher and the checksum up to
 * whole streams, and the frames that bundle several messages. SendBuffer packs what ClientMessage
 * reads, and AppendServerPacket packs what RecvBuffer reads. Both readers return the number of
 * bytes they used, or 0 while a packet is incomplete, and throw MsgError for what they refuse. The
 * test's own random numbers start from fixed seeds, but the packers choose the seed inside each
 * packet, so tests that depend on it repeat their packets many times.
 */
#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <set>

#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "net/FrameReader.h"
#include "net/MsgError.h"
#include "net/NetWriteBuffer.h"
#include "net/SendBuffer.h"
#include "net/ServerPacket.h"
#include "net/msg/Connection.h"
#include "net/msg/Login.h"

namespace QEND {
namespace {

using Bytes = std::vector<uint8_t>;

// The 30 bytes run from 0x40 to 0x5D. As all differ, a wrong key index changes the result.
PacketUtil::EncryptKey Key() {
    PacketUtil::EncryptKey key;
    std::iota(key.begin(), key.end(), 0x40);
    return key;
}

// Runs of seven equal bytes compress well, which large messages need to stay within the packet
// limits. The values repeat after 7 * 256 = 1792 bytes.
Bytes Pattern(size_t size) {
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<uint8_t>(i / 7);
    return bytes;
}

Bytes Body(const RecvBuffer& message) { return {message.body.begin(), message.body.end()}; }

class Packets : public testing::Test {
protected:
    // The sink outlives the fixture because it is set for the whole process, so the destructor has
    // to replace it.
    Packets() {
        engine::log::SetSink([](engine::Severity, std::string_view) {});
    }
    ~Packets() override { engine::log::SetSink({}); }

    const PacketUtil util{Key()};
};

TEST_F(Packets, EncryptionMirrorsAndMasksBytes) {
    const auto key = Key();
    Bytes one{0x11}, two{0x11, 0x22}, three{1, 2, 3};
    // Byte i of n comes from byte n - 1 - i and is masked with key[n + i]. With two bytes, 0x22
    // moves to the front under key[2] and 0x11 goes behind it under key[3]; the middle one of
    // three stays in place under key[4].
    util.Encrypt(one);
    EXPECT_EQ(one[0], 0x11 ^ key[1]);
    util.Encrypt(two);
    EXPECT_EQ(two, (Bytes{static_cast<uint8_t>(0x22 ^ key[2]), static_cast<uint8_t>(0x11 ^ key[3])}));
    util.Encrypt(three);
    EXPECT_EQ(three[1], 2 ^ key[4]);
    // 29, 30 and 31 lie around the key's length, where an index into the key has to wrap. An empty
    // block is the one case that encryption leaves equal.
    for (size_t size : {0, 1, 2, 3, 29, 30, 31, 1000}) {
        Bytes block = Pattern(size);
        util.Encrypt(block);
        EXPECT_EQ(block == Pattern(size), size == 0);
        util.Decrypt(block);
        EXPECT_EQ(block, Pattern(size));
    }
}

TEST_F(Packets, CheckSumCombinesKeyBytes) {
    const auto key = Key();
    // Each byte picks the key byte at (size + seed + byte) % 30, and the picks are combined by
    // XOR. Here 456 % 30 = 6 and 261 % 30 = 21, so the sum is 0x46 ^ 0x55 = 0x13.
    EXPECT_EQ(util.CheckSum(254, Bytes{200, 5}), key[(2 + 254 + 200) % 30] ^ key[(2 + 254 + 5) % 30]);
    EXPECT_EQ(util.CheckSum(7, {}), 0);
}

TEST(PacketKey, IsSixtyHexadecimalDigits) {
    std::string digits;
    for (uint8_t byte : Key()) digits.append(1, "0123456789abcdef"[byte >> 4]).append(1, "0123456789ABCDEF"[byte & 15]);
    auto util = PacketUtil::FromSetting(digits);
    ASSERT_TRUE(util);
    EXPECT_EQ(util->CheckSum(3, Bytes{1}), PacketUtil(Key()).CheckSum(3, Bytes{1}));
    // The sign and the "0x" keep the length at 60, so counting digits isn't enough; common number
    // parsers would accept both prefixes.
    for (std::string bad : {std::string(), digits.substr(1), digits + "00", "g" + digits.substr(1),
                            "-" + digits.substr(1), "0x" + digits.substr(2)})
        EXPECT_FALSE(PacketUtil::FromSetting(bad)) << bad;
}

TEST_F(Packets, ClientPacketsCanBeReadBack) {
    const auto key = Key();
    SendBuffer packet;
    packet.Init(util, 2136, 1, {});
    ASSERT_EQ(packet.Packet().size(), 16u);
    auto header = PacketHeader::Read(packet.Packet().data());
    EXPECT_EQ(header.HeaderSign, 21242);
    // The checksum covers the plain command and index, before encryption: 2136 is 0x0858, stored
    // as 58 08, and index 1 as 01 00.
    EXPECT_EQ(header.CheckSum, util.CheckSum(header.RandSeed, Bytes{0x58, 0x08, 1, 0}));
    // The cipher reverses these four bytes and starts at key[4], so the index's zero high byte
    // comes first.
    EXPECT_EQ(Bytes(packet.Packet().begin() + 12, packet.Packet().end()),
              (Bytes{key[4], static_cast<uint8_t>(1 ^ key[5]), static_cast<uint8_t>(8 ^ key[6]),
                     static_cast<uint8_t>(0x58 ^ key[7])}));

    std::set<int> seeds;
    // Bodies of up to 128 bytes travel as they are, longer ones compressed as type 2. 4092 is the
    // largest body a client may send.
    for (size_t size : {0, 1, 128, 129, 1000, 4092}) {
        for (int round = 0; round < 300; ++round) {
            packet.Init(util, 2002, 9999, Pattern(size));
            header = PacketHeader::Read(packet.Packet().data());
            seeds.insert(header.RandSeed);
        }
        EXPECT_EQ(header.GetCompressType(), size > 128 ? 2 : 0) << size;
        EXPECT_EQ(header.GetUnCompressLength(), size > 128 ? size : 0);
        EXPECT_EQ(header.BodySize + 16u, packet.Packet().size());

        Bytes stream(packet.Packet().begin(), packet.Packet().end());
        ClientMessage message;
        EXPECT_EQ(message.Read(util, stream), stream.size());
        EXPECT_EQ(message.cmd, 2002);
        EXPECT_EQ(message.index, 9999);
        EXPECT_EQ(Body(message), Pattern(size));
    }
    // 1800 packets share at most 255 seeds, so nearly all of them should turn up; a generator that
    // hardly varies fails the second check.
    EXPECT_LE(*seeds.rbegin(), 254);
    EXPECT_GT(seeds.size(), 200u);

    std::mt19937 random(1);
    Bytes noise(4090);
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>(random());
    // Noise doesn't shrink: LZ4 makes these 4090 bytes slightly longer. The limit therefore holds
    // for the packed size too, not just for the 4092 bytes of input.
    EXPECT_THROW(packet.Init(util, 1, 1, noise), MsgError);
    EXPECT_THROW(packet.Init(util, 1, 1, Pattern(4093)), MsgError);
    // A refused Init leaves no packet behind, so the previous one can't be sent again by mistake.
    EXPECT_TRUE(packet.Packet().empty());

    EXPECT_EQ(PacketHeader::NextIndex(1), 2);
    // The index wraps to 1, not to 0.
    EXPECT_EQ(PacketHeader::NextIndex(9999), 1);
}

TEST_F(Packets, ServerPacketsCanArriveInPieces) {
    const size_t sizes[] = {0, 5, 128, 129, 200000, 262144};
    Bytes sent;
    // The command carries the size's last three digits, such as 7129 for 129 bytes, so a packet
    // read out of turn is noticed.
    for (size_t size : sizes)
        AppendServerPacket(util, static_cast<int16_t>(7000 + size % 1000), 3, Pattern(size), sent);

    Bytes received;
    RecvBuffer message;
    size_t readCount = 0;
    std::mt19937 random(2);
    for (size_t at = 0; at < sent.size();) {
        // A piece has 0 to 699 bytes. It may end inside a header, add nothing, or complete several
        // small packets at once, which is why Read is called until it returns 0.
        size_t piece = std::min<size_t>(random() % 700, sent.size() - at);
        received.insert(received.end(), sent.begin() + at, sent.begin() + at + piece);
        at += piece;
        while (size_t used = message.Read(util, received)) {
            EXPECT_EQ(message.cmd, 7000 + sizes[readCount] % 1000);
            EXPECT_EQ(Body(message), Pattern(sizes[readCount++]));
            received.erase(received.begin(), received.begin() + used);
        }
    }
    EXPECT_EQ(readCount, std::size(sizes));
    EXPECT_TRUE(received.empty());
    EXPECT_THROW(AppendServerPacket(util, 1, 1, Pattern(262145), sent), MsgError);
}

TEST_F(Packets, InvalidSizesAndKeysAreRefused) {
    auto packet = [](int32_t bodySize, int32_t type, int32_t length, Bytes body) {
        // The top byte of Compress holds the type and the lower 24 bits the unpacked length: type
        // 2 with length 999 is 0x020003E7.
        PacketHeader header{.BodySize = bodySize, .Compress = type << 24 | length};
        Bytes stream(16);
        header.Write(stream.data());
        PacketUtil(Key()).Encrypt(body);
        stream.insert(stream.end(), body.begin(), body.end());
        return stream;
    };
    // This block is valid and unpacks to 1000 bytes, so the cases with 999 and 1001 fail for their
    // stated length alone.
    Bytes text = PacketUtil::compress_lz4(Pattern(1000));
    const auto size = static_cast<int32_t>(text.size());
    struct {
        const char* what;
        Bytes stream;
    } cases[] = {
        {"negative size", packet(-1, 0, 0, {})},
        {"too large for a packet", packet(524273, 0, 0, {})},
        {"too large for a message", packet(262145, 0, 0, Bytes(262145))},
        {"too large when decompressed", packet(size, 2, 262145, text)},
        {"longer than it says", packet(size, 2, 999, text)},
        {"shorter than it says", packet(size, 2, 1001, text)},
        {"no LZ4 block", packet(5, 2, 100, Bytes(5, 0xFF))},
        {"few bytes that ask for much memory", packet(5, 2, 262144, Bytes(5))},
    };
    for (auto& row : cases) {
        RecvBuffer message;
        ClientMessage request;
        // Read gets writable bytes and may decrypt them in place, so the second reader needs a
        // copy made before the first one runs.
        Bytes copy = row.stream;
        EXPECT_THROW(message.Read(util, row.stream), MsgError) << row.what;
        EXPECT_THROW(request.Read(util, copy), MsgError) << row.what;
        // The stated length mustn't decide how much memory is taken: in the last case five bytes
        // claim to unpack to 262144.
        EXPECT_LT(message.data.capacity(), 2000u) << row.what;
    }

    // A client proves that it knows the key with one byte, so a wrong key is accepted now and then.
    SendBuffer packed;
    Bytes stream;
    int refused = 0;
    for (int i = 0; i < 40; ++i) {
        // Each round draws a new seed, and with it the outcome can change. Hence refusals are
        // counted, and more than half of the 40 must occur.
        packed.Init(PacketUtil({1, 2, 3}), 2002, 1, Pattern(50));
        stream.assign(packed.Packet().begin(), packed.Packet().end());
        try {
            ClientMessage().Read(util, stream);
        } catch (const MsgError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 20);
    packed.Init(util, 2002, 1, {});
    stream.assign(packed.Packet().begin(), packed.Packet().end());
    // Even with the right key, one flipped bit in the header's first byte must lead to a refusal.
    stream[0] ^= 1;
    EXPECT_THROW(ClientMessage().Read(util, stream), MsgError);
}

TEST_F(Packets, DamagedBytesAreReadSafely) {
    std::mt19937 random(3);
    Bytes fromServer;
    // Each stream holds a plain and a compressed packet, in opposite order for the two directions,
    // so damage reaches both ways of reading a body.
    AppendServerPacket(util, 7002, 1, Pattern(100), fromServer);
    AppendServerPacket(util, 7002, 1, Pattern(3000), fromServer);
    SendBuffer packet;
    packet.Init(util, 2002, 1, Pattern(3000));
    Bytes fromClient(packet.Packet().begin(), packet.Packet().end());
    packet.Init(util, 2002, 1, Pattern(100));
    fromClient.insert(fromClient.end(), packet.Packet().begin(), packet.Packet().end());

    auto damage = [&](Bytes stream, auto message) {
        // Makes up to three changes, about half of them aimed at the 16 header bytes, where sizes
        // are stated. In one of three cases the stream is then cut at a random place.
        for (uint32_t changes = random() % 4; changes > 0; --changes)
            stream[random() % (random() % 2 ? 16 : stream.size())] = static_cast<uint8_t>(random());
        stream.resize(random() % 3 ? stream.size() : random() % stream.size());
        std::span<uint8_t> rest(stream);
        try {
            // Damage may go unnoticed, so a normal end is as good as MsgError. What must hold is
            // that a reader never claims more bytes than it got and never exceeds the largest
            // message.
            while (size_t used = message.Read(util, rest)) {
                ASSERT_LE(used, rest.size());
                ASSERT_LE(message.body.size(), 262144u);
                rest = rest.subspan(used);
            }
        } catch (const MsgError&) {
        }
    };
    for (int round = 0; round < 20000; ++round) {
        damage(fromServer, RecvBuffer());
        damage(fromClient, ClientMessage());
    }
}

// The example packets in docs/server.md are right: developers of servers check their own code against them.
TEST_F(Packets, ExamplesInManualAreCorrect) {
    const std::string manual = engine::files::ReadText("docs/server.md");
    const auto key = PacketUtil::FromSetting(manual.substr(manual.find("PacketKey=") + 10, 60));
    ASSERT_TRUE(key);
    MsgData_cHeartBeat request;
    MsgData_sHeartBeat answer;
    request.Time = answer.Time = 1'700'000'000;
    MsgData_cLogin login;
    login.Account = "anna";

    // The seed of a packet is random. Among so many packets is one with the manual's seed.
    auto isInManual = [&](int16_t cmd, const MsgData& record) {
        NetWriteBuffer body;
        record.pack(body);
        // With 255 equally likely seeds, the chance to miss a given one is (254 / 255)^10000,
        // about 1e-17. A failure thus means that the manual's bytes differ.
        for (int i = 0; i < 10'000; ++i) {
            SendBuffer sent;
            Bytes packet;
            // Commands below 6000 are packed as the client does, the others as the server does.
            if (cmd < 6000) {
                sent.Init(*key, cmd, 1, body.Written());
                packet.assign(sent.Packet().begin(), sent.Packet().end());
            } else {
                AppendServerPacket(*key, cmd, 1, body.Written(), packet);
            }
            // The line breaks on both sides make the match cover a whole line: the command, two
            // spaces, then the bytes as pairs of lowercase digits with single spaces between them.
            std::string line = engine::Format("\n{0} ", cmd);
            for (uint8_t byte : packet)
                line.append(1, ' ').append({"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]});
            if (manual.find(line + '\n') != manual.npos) return true;
        }
        return false;
    };
    EXPECT_TRUE(isInManual(2136, request));
    EXPECT_TRUE(isInManual(7136, answer));
    EXPECT_TRUE(isInManual(1001, login));
}

TEST(Frame, MessagesAreReadInOrder) {
    MsgData_sFrameMsg frame;
    NetWriteBuffer buffer;
    for (int16_t cmd : {7002, 8007, 7136}) {
        MsgData_sFramePacketDesc part;
        part.cmd = cmd;
        // The bodies have 2, 7 and 36 bytes, so the reader can derive the expected content from
        // the command alone.
        part.body = Pattern(cmd % 100);
        part.len = static_cast<uint16_t>(part.body.size());
        part.pack(buffer);
        ++frame.packet_count;
    }
    // The buffer serves twice, first for the parts and then for the frame around them, so the
    // parts must be copied out before Reset.
    frame.content.assign(buffer.Written().begin(), buffer.Written().end());
    frame.len = static_cast<uint16_t>(frame.content.size());
    buffer.Reset();
    frame.pack(buffer);

    auto read = [](std::span<const uint8_t> body) {
        std::vector<int> seen;
        try {
            // The reader is created inside the try block, so an error in the frame's header counts
            // too. A 0 at the end of the list stands for MsgError.
            for (FrameReader reader(body); reader.ReadNextMessage();) {
                EXPECT_EQ(Bytes(reader.body.begin(), reader.body.end()), Pattern(reader.cmd % 100));
                seen.push_back(reader.cmd);
            }
        } catch (const MsgError&) {
            seen.push_back(0);
        }
        return seen;
    };
    Bytes body(buffer.Written().begin(), buffer.Written().end());
    EXPECT_EQ(read(body), (std::vector<int>{7002, 8007, 7136}));
    // One missing byte spoils the last message alone; the two before it are still delivered.
    EXPECT_EQ(read(std::span(body).first(body.size() - 1)), (std::vector<int>{7002, 8007, 0}));
    // A frame without messages ends quietly in spite of the bytes behind its header, whereas three
    // bytes are too few for a header and raise the error.
    EXPECT_EQ(read(Bytes{0, 0, 0xFF, 0xFF, 1, 2}), std::vector<int>());
    EXPECT_EQ(read(Bytes{0, 0, 1}), std::vector<int>{0});
}

}  // namespace
}  // namespace QEND
