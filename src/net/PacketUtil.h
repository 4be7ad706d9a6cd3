// Scrambles the bytes of a packet, calculates their checksum, and compresses long bodies, as client and server both do.
// They share the key, which comes from the settings and is never logged.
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
    // The functions for scripts use the key of the settings. They take bytes as texts, and return a changed text as a
    // further result.
    static void Describe(engine::Type<PacketUtil>& type);

    using EncryptKey = std::array<uint8_t, 30>;

    explicit PacketUtil(const EncryptKey& key) : key_(key) {}
    // Reads the key from the 60 hexadecimal digits of the setting "PacketKey". Returns nothing for any other text.
    static std::optional<PacketUtil> FromSetting(std::string_view hexDigits);

    // Encrypt and Decrypt change one whole block in place.
    void Encrypt(std::span<uint8_t> block) const;
    void Decrypt(std::span<uint8_t> block) const;
    uint8_t CheckSum(uint8_t randSeed, std::span<const uint8_t> block) const;

    // Returns the bytes as one LZ4 block. Empty after a failure, which is logged.
    static std::vector<uint8_t> compress_lz4(std::span<const uint8_t> source);
    // Decompresses one LZ4 block, and returns the number of bytes written to `to`; 0 after a failure, which is logged.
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
    void XorWithKey(std::span<uint8_t> block) const;

    EncryptKey key_;
};

}  // namespace QEND
