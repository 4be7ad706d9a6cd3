#include "net/PacketUtil.h"

#include <algorithm>
#include <charconv>

#include "core/LogMgr.h"
#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"

namespace QEND {

std::optional<PacketUtil> PacketUtil::FromSetting(std::string_view digits) {
    EncryptKey key;
    if (digits.size() != key.size() * 2) return std::nullopt;
    for (size_t i = 0; i < key.size(); ++i) {
        const char* end = digits.data() + i * 2 + 2;
        if (std::from_chars(end - 2, end, key[i], 16).ptr != end) return std::nullopt;
    }
    return PacketUtil(key);
}

void PacketUtil::Encrypt(std::span<uint8_t> block) const {
    std::ranges::reverse(block);
    Mask(block);
}

void PacketUtil::Decrypt(std::span<uint8_t> block) const {
    Mask(block);
    std::ranges::reverse(block);
}

void PacketUtil::Mask(std::span<uint8_t> block) const {
    size_t at = block.size() % key_.size();
    for (uint8_t& byte : block) {
        byte ^= key_[at];
        if (++at == key_.size()) at = 0;
    }
}

std::vector<uint8_t> PacketUtil::compress_lz4(std::span<const uint8_t> source) {
    try {
        std::vector<uint8_t> block(engine::Lz4Bound(source.size()));
        block.resize(engine::CompressLz4(source, block));
        return block;
    } catch (const engine::CodecError& failure) {
        LogMgr::ErrorSink(failure.what());
        return {};
    }
}

int32_t PacketUtil::uncompress_lz4(std::span<const uint8_t> source, std::span<uint8_t> to) {
    try {
        return static_cast<int32_t>(engine::DecompressLz4(source, to));
    } catch (const engine::CodecError& failure) {
        engine::log::Error(failure.what());
        return 0;
    }
}

uint8_t PacketUtil::CheckSum(uint8_t randSeed, std::span<const uint8_t> block) const {
    uint8_t sum = 0;
    for (uint8_t byte : block) sum ^= key_[(block.size() + randSeed + byte) % key_.size()];
    return sum;
}

}  // namespace QEND
