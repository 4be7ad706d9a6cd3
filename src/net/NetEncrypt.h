// A small cipher for scripts, between two sides that have sent each other a salt: bytes are XORed with a key made of
// both salts and of a number that the two share. That number is a setting; neither it nor the salts and the key go to a
// log.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

#include "engine/type/Type.h"

namespace QEND {

class NetEncrypt {
public:
    static void Describe(engine::Type<NetEncrypt>& type);

    // Uses the setting "PacketSalt" as the shared number.
    NetEncrypt();
    explicit NetEncrypt(int32_t sharedSalt) : sharedSalt_(sharedSalt) {}

    // Returns this side's salt. The first call draws one; it is never 0.
    int32_t getSelfSalt();
    void setSelfSalt(int32_t salt) { m_nSelfSalt = salt; }
    // Sets the other side's salt, and calculates the key.
    void setTargetSalt(int32_t salt);
    // Calculates the key. Leaves it as it is while a salt is missing.
    void genKey();
    int32_t getKey() const { return m_nKey; }
    uint16_t getKeyCRC() const;

    // Encodes or decodes bytes. Returns false, and writes nothing, before this side has a salt. `from` and `to` have
    // the same length and may be the same bytes.
    bool encode(std::span<const uint8_t> from, std::span<uint8_t> to) const;

private:
    std::array<uint8_t, 4> KeyBytes() const;
    bool EncodeFirstBytes(const std::string& from, int32_t maxLength, std::string& to) const;  // for scripts

    int32_t sharedSalt_;
    int32_t m_nSelfSalt = 0;
    int32_t m_nTargetSalt = 0;
    int32_t m_nKey = 0;
};

}  // namespace QEND
