/*
 * Checks the helpers around the connection: checksum, packet coding, latency estimate, choice of
 * address family and small conversions. None of these tests needs a server; times and the
 * platform's answer are passed in as plain values.
 */
#include <gtest/gtest.h>

#include "engine/text/Encoding.h"
#include "net/CRC.h"
#include "net/GetNetType.h"
#include "net/LatencyEstimate.h"
#include "net/NetCommon.h"
#include "net/NetEncrypt.h"

namespace QEND {
namespace {

using Bytes = std::vector<uint8_t>;

TEST(CRC, MatchesKermitCheckValue) {
    EXPECT_EQ(CRC::CRC16Calc(engine::BytesOf("123456789")), 0x2189);
    EXPECT_EQ(CRC::CRC16Calc({}), 0);
    EXPECT_EQ(CRC::CRCBitReflect(1, 16), 0x8000u);
    EXPECT_EQ(CRC::CRCBitReflect(0x1021, 16), 0x8408u);
}

TEST(NetEncrypt, KeyComesFromBothSalts) {
    const Bytes text{1, 2, 3, 4, 5, 6};
    Bytes coded(6), back(6);
    NetEncrypt client(0x01000000), server(0x01000000);
    // Before the salts are set there is no key to code with, so encode reports failure and leaves
    // the output at its zeros.
    EXPECT_FALSE(client.encode(text, coded));
    EXPECT_EQ(coded, Bytes(6));
    EXPECT_GT(client.getSelfSalt(), 0);
    EXPECT_EQ(client.getSelfSalt(), client.getSelfSalt());

    client.setSelfSalt(0x0F);
    server.setSelfSalt(0xF0);
    client.setTargetSalt(0xF0);
    server.setTargetSalt(0x0F);
    EXPECT_EQ(client.getKey(), 0x010000FF);
    EXPECT_EQ(client.getKeyCRC(), CRC::CRC16Calc(Bytes{0xFF, 0, 0, 1}));
    EXPECT_TRUE(client.encode(text, coded));
    // The key's bytes, low one first, are FF 00 00 01 and repeat every four bytes: 1 ^ FF = FE, 4
    // ^ 01 = 05, 5 ^ FF = FA. Exclusive or undoes itself, which is why the server decodes with
    // encode as well.
    EXPECT_EQ(coded, (Bytes{0xFE, 2, 3, 5, 0xFA, 6}));
    EXPECT_TRUE(server.encode(coded, back));
    EXPECT_EQ(back, text);

    client.setTargetSalt(0);
    // A target salt of 0 must leave the existing key as it is.
    EXPECT_EQ(client.getKey(), 0x010000FF);
}

TEST(LatencyEstimate, RoundTripIsAveragedWithFirst) {
    LatencyEstimate estimate;
    estimate.ServerTimeRequest(5.0);
    estimate.ServerTimeResponse(5.1, 1000);
    EXPECT_EQ(estimate.RTT(), 100);
    // The server's time plus half the round trip: 1000 + 100 / 2.
    EXPECT_EQ(estimate.ServerTime(), 1050u);
    for (int i = 0; i < 2; ++i) {
        estimate.ServerTimeRequest(7.3);
        estimate.ServerTimeResponse(7.5, 2000);
        // The new round trip of 200 ms counts for 0.8 and the first one of 100 ms for 0.2, which
        // gives 180. The second pass gives 180 again because the average uses the first
        // measurement, not the previous result; that would give 196.
        EXPECT_EQ(estimate.RTT(), 180);
        EXPECT_EQ(estimate.Latency(), 90);
    }
    estimate.Reset();
    EXPECT_EQ(estimate.ServerTime() + estimate.RTT(), 0u);
}

TEST(GetNetType, PlatformAnswerSelectsAddress) {
    using Family = engine::AddressFamily;
    struct {
        const char* answer;
        const char* address;
        Family family;
    } cases[] = {
        {"64:ff9b::102:304&&ipv6", "64:ff9b::102:304", Family::IPv6},
        {"64:ff9b::102:304&&ipv4", "1.2.3.4", Family::IPv4},
        {"64:ff9b::102:304", "1.2.3.4", Family::IPv4},
        {"", "1.2.3.4", Family::IPv4},
    };
    std::string address;
    Family family;
    for (const auto& row : cases) {
        GetNetType::getIPType("1.2.3.4", row.answer, address, family);
        EXPECT_EQ(address, row.address) << row.answer;
        EXPECT_EQ(family, row.family) << row.answer;
    }
    GetNetType::GetNetTypeByIOS("example.org", "80", [&](const std::string& host, Family chosen) {
        EXPECT_EQ(host, "example.org");
        EXPECT_EQ(chosen, Family::IPv4);
        address.clear();
    });
    EXPECT_EQ(address, "");
}

TEST(NetCommon, ConvertsDigestsTextsAndStructs) {
    EXPECT_EQ(NetCommon::GetMd5Hash("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(NetCommon::GBK2UTF8("\xC4\xE3"), "你");

    struct Pair {
        int32_t first;
        int32_t second;
    };
    Bytes bytes = NetCommon::StructToBytes(Pair{1, 2}, 10);
    EXPECT_EQ(bytes, (Bytes{1, 0, 0, 0, 2, 0, 0, 0, 0, 0}));
    EXPECT_EQ(NetCommon::ByteToStruct<Pair>(bytes)->second, 2);
    // Seven bytes are one too few for the eight of Pair, so there is no value.
    EXPECT_FALSE(NetCommon::ByteToStruct<Pair>(std::span(bytes).first(7)));
}

}  // namespace
}  // namespace QEND
