/*
 * Derives a 4-byte key from two salts and the shared number, and XORs bytes with it. Both salts
 * have to be set before genKey yields a key; setTargetSalt calls it, setSelfSalt doesn't, so a
 * later change of the own salt needs another genKey.
 */
#include "net/NetEncrypt.h"

#include <algorithm>
#include <random>

#include "config/ClientSetting.h"
#include "net/CRC.h"
#include "net/LittleEndian.h"

namespace QEND {

void NetEncrypt::Describe(engine::Type<NetEncrypt>& type) {
    type.Constructor<>()
        .Methods<&NetEncrypt::getSelfSalt, &NetEncrypt::setSelfSalt, &NetEncrypt::setTargetSalt, &NetEncrypt::genKey,
                 &NetEncrypt::getKey, &NetEncrypt::getKeyCRC>()
        .Method("encode", &NetEncrypt::EncodeFirstBytes);
}

NetEncrypt::NetEncrypt() : NetEncrypt(ClientSetting::Instance().GetIntValue("PacketSalt")) {}

int32_t NetEncrypt::getSelfSalt() {
    // The mask keeps the salt from being negative. A drawn 0 is drawn again, since 0 means that
    // the salt is missing.
    std::random_device random;
    while (m_nSelfSalt == 0) m_nSelfSalt = static_cast<int32_t>(random() & 0x7FFFFFFF);
    return m_nSelfSalt;
}

void NetEncrypt::setTargetSalt(int32_t salt) {
    m_nTargetSalt = salt;
    genKey();
}

void NetEncrypt::genKey() {
    if (m_nSelfSalt == 0 || m_nTargetSalt == 0) return;
    // Unsigned addition wraps around where a signed one could overflow. Salts 5 and 3 give 6; with
    // the shared number 10 the key is 16.
    auto mixed = static_cast<uint32_t>(m_nSelfSalt ^ m_nTargetSalt);
    m_nKey = static_cast<int32_t>(mixed + static_cast<uint32_t>(sharedSalt_));
}

std::array<uint8_t, 4> NetEncrypt::KeyBytes() const {
    std::array<uint8_t, 4> bytes;
    wire::Store(bytes.data(), m_nKey);
    return bytes;
}

uint16_t NetEncrypt::getKeyCRC() const { return CRC::CRC16Calc(KeyBytes()); }

bool NetEncrypt::encode(std::span<const uint8_t> from, std::span<uint8_t> to) const {
    if (m_nSelfSalt == 0) return false;
    auto key = KeyBytes();
    // The key repeats every 4 bytes and starts afresh in each call. XORing twice restores a byte,
    // so the same loop decodes.
    for (size_t i = 0; i < from.size(); ++i) to[i] = from[i] ^ key[i % key.size()];
    return true;
}

bool NetEncrypt::EncodeFirstBytes(const std::string& from, int32_t maxLength, std::string& to) const {
    // Works on a copy, so `to` keeps its text on failure. A negative length counts as 0.
    std::string coded = from.substr(0, static_cast<size_t>(std::max(maxLength, 0)));
    auto* bytes = reinterpret_cast<uint8_t*>(coded.data());
    if (!encode({bytes, coded.size()}, {bytes, coded.size()})) return false;
    to = std::move(coded);
    return true;
}

}  // namespace QEND
