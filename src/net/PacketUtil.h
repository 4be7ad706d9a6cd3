// What client and server do to the bytes of a packet: scramble them and check their sum, both with the key that the two
// share, and compress long bodies. The key comes from the settings and never goes to a log.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "net/NetReadBuffer.h"

namespace QEND {

class PacketUtil {
public:
    // Scripts use the key of the settings. Bytes are texts to them; what changes comes back as a further result.
    static void Describe(engine::Type<PacketUtil>& type);

    using EncryptKey = std::array<uint8_t, 30>;

    explicit PacketUtil(const EncryptKey& key) : key_(key) {}
    // From the 60 hexadecimal digits of the setting "PacketKey"; none when they are not that.
    static std::optional<PacketUtil> FromSetting(std::string_view digits);

    // Both work in place on one whole block.
    void Encrypt(std::span<uint8_t> block) const;
    void Decrypt(std::span<uint8_t> block) const;
    uint8_t CheckSum(uint8_t randSeed, std::span<const uint8_t> block) const;

    // One plain LZ4 block; empty after a failure, which is logged.
    static std::vector<uint8_t> compress_lz4(std::span<const uint8_t> source);
    // Gives the number of bytes written to `to`, or 0 after a failure, which is logged.
    static int32_t uncompress_lz4(std::span<const uint8_t> source, std::span<uint8_t> to);

    // Reads one number at `offset` and moves on behind it.
    template <class T>
    static T UnpackElement(std::span<const uint8_t> buffer, int32_t& offset) {
        NetReadBuffer reader(buffer);
        reader.SetPos(offset);
        T value = wire::LoadAs<T>(reader.Take(sizeof(T)));
        offset = reader.Pos();
        return value;
    }
    // Fills a new record from the bytes of its fields.
    template <class T>
    static bool Unpack(std::span<const uint8_t> buffer, T& record) {
        NetReadBuffer reader(buffer);
        record.reset();
        record.unpack(reader);
        return true;
    }

private:
    void Mask(std::span<uint8_t> block) const;

    EncryptKey key_;
};

}  // namespace QEND
