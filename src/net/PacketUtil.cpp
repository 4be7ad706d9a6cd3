/*
 * Turns packet bytes into their scrambled form and back with a repeating 30-byte key, and wraps
 * the LZ4 codec so that its errors become an empty result. An object holds nothing but the key, so
 * its methods can be called in any order. The script functions build such an object from the
 * settings for each call that needs the key, and pass their texts through GetPart, which checks
 * the range before the bytes are touched.
 */
#include "net/PacketUtil.h"

#include <algorithm>
#include <charconv>

#include "config/ClientSetting.h"
#include "core/Log.h"
#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"
#include "engine/type/Type.h"
#include "net/PacketHeader.h"

namespace QEND {

namespace {

PacketUtil GetGamePacketUtil() {
    auto util = PacketUtil::FromSetting(ClientSetting::Instance().GetStringValue("PacketKey").value_or(""));
    if (!util) throw std::runtime_error("The client setting PacketKey is not 60 hexadecimal digits");
    return *util;
}

// Returns the bytes of a text that a script means by offset and length. Fails when the text is shorter.
std::span<uint8_t> GetPart(std::string& bytes, int32_t offset, int32_t length) {
    // The sum is formed in 64 bits, since an offset of 2147483647 and a length of 1 would overflow
    // 32 bits and could pass the check.
    if (offset < 0 || length < 0 || int64_t{offset} + length > static_cast<int64_t>(bytes.size()))
        throw std::out_of_range("the bytes end before");
    return {reinterpret_cast<uint8_t*>(bytes.data()) + offset, static_cast<size_t>(length)};
}

}  // namespace

void PacketUtil::Describe(engine::Type<PacketUtil>& type) {
    type.Static(
            "Encrypt",
            +[](std::string& buffer, int32_t length) { GetGamePacketUtil().Encrypt(GetPart(buffer, 0, length)); })
        .Static(
            "Decrypt", +[](std::string& buffer, int32_t offset,
                           int32_t length) { GetGamePacketUtil().Decrypt(GetPart(buffer, offset, length)); })
        .Static(
            "Decrypt",
            +[](std::string& buffer) {
                GetGamePacketUtil().Decrypt(GetPart(buffer, 0, static_cast<int32_t>(buffer.size())));
            })
        .Static(
            "CheckSum",
            +[](uint8_t randSeed, std::string buffer, int32_t length) {
                return GetGamePacketUtil().CheckSum(randSeed, GetPart(buffer, 0, length));
            })
        .Static(
            "compress_lz4",
            +[](std::string source, int32_t offset, int32_t length, int32_t& compressLength) {
                std::vector<uint8_t> block = compress_lz4(GetPart(source, offset, length));
                compressLength = static_cast<int32_t>(block.size());
                return std::string(block.begin(), block.end());
            })
        .Static(
            "uncompress_lz4",
            +[](std::string source, int32_t offset, int32_t length, std::string& dest, int32_t destLength) {
                // Checked before the resize, so that a script can't ask for more memory than the
                // longest message needs.
                if (destLength < 0 || destLength > PacketHeader::MaxBodyLength)
                    throw std::out_of_range("no length of a message");
                dest.resize(static_cast<size_t>(destLength));
                int32_t decompressedLength =
                    uncompress_lz4(GetPart(source, offset, length), GetPart(dest, 0, destLength));
                // Cuts off what the block didn't fill. After a failure the length is 0, and `dest`
                // ends up empty.
                dest.resize(static_cast<size_t>(decompressedLength));
                return decompressedLength;
            });
}

std::optional<PacketUtil> PacketUtil::FromSetting(std::string_view hexDigits) {
    EncryptKey key;
    if (hexDigits.size() != key.size() * 2) return std::nullopt;
    for (size_t i = 0; i < key.size(); ++i) {
        const char* end = hexDigits.data() + i * 2 + 2;
        // from_chars stops at the first character that is no hexadecimal digit. For "4g" it stops
        // one short of `end`, so the whole key is refused.
        if (std::from_chars(end - 2, end, key[i], 16).ptr != end) return std::nullopt;
    }
    return PacketUtil(key);
}

// Reversing and the XOR each undo themselves, so Decrypt does the same two steps in the opposite
// order.
void PacketUtil::Encrypt(std::span<uint8_t> block) const {
    std::ranges::reverse(block);
    XorWithKey(block);
}

void PacketUtil::Decrypt(std::span<uint8_t> block) const {
    XorWithKey(block);
    std::ranges::reverse(block);
}

void PacketUtil::XorWithKey(std::span<uint8_t> block) const {
    // The first key byte depends on the block's length: 64 bytes start at key_[4], since 64 % 30
    // is 4. So a block must be decrypted with exactly the length it was encrypted with, not in
    // pieces.
    size_t keyIndex = block.size() % key_.size();
    for (uint8_t& byte : block) {
        byte ^= key_[keyIndex];
        if (++keyIndex == key_.size()) keyIndex = 0;
    }
}

std::vector<uint8_t> PacketUtil::compress_lz4(std::span<const uint8_t> source) {
    try {
        // The array first has room for the worst case, as the real size is known only after
        // compression. The resize then cuts it to that size.
        std::vector<uint8_t> block(engine::MaxCompressedLz4Size(source.size()));
        block.resize(engine::CompressLz4(source, block));
        return block;
    } catch (const engine::CodecError& failure) {
        log::Error(failure.what());
        return {};
    }
}

int32_t PacketUtil::uncompress_lz4(std::span<const uint8_t> source, std::span<uint8_t> to) {
    try {
        return static_cast<int32_t>(engine::DecompressLz4(source, to));
    } catch (const engine::CodecError& failure) {
        log::Error(failure.what());
        return 0;
    }
}

uint8_t PacketUtil::CheckSum(uint8_t randSeed, std::span<const uint8_t> block) const {
    uint8_t sum = 0;
    // Each byte picks a key byte, and these are combined by XOR. In a block of 5 bytes with seed
    // 7, the byte 20 picks key_[2], since 5 + 7 + 20 = 32 and 32 % 30 is 2. An empty block gives
    // 0.
    for (uint8_t byte : block) sum ^= key_[(block.size() + randSeed + byte) % key_.size()];
    return sum;
}

}  // namespace QEND
