/*
 * Computes MD5 digests of texts and bytes, reducing a text to ASCII first.
 */
#include "update/Md5Tool.h"

#include "engine/codec/Md5.h"

namespace Bundle {

void Md5Tool::Describe(engine::Type<Md5Tool>& type) {
    // The casts choose between the two overloads, which scripts see under one name.
    type.Static("Md5Sum", static_cast<std::string (*)(const std::string&)>(&Md5Tool::Md5Sum))
        .Static("Md5Sum", static_cast<std::string (*)(const std::vector<uint8_t>&)>(&Md5Tool::Md5Sum));
}

// Counts characters, not bytes: "aé" has three bytes in UTF-8 but is hashed as "a?". Texts that
// differ only in such characters can share a digest.
std::string Md5Tool::Md5Sum(const std::string& text) {
    std::string ascii;
    for (char letter : text) {
        auto byte = static_cast<unsigned char>(letter);
        bool isContinuation = (byte & 0xC0) == 0x80;  // belongs to the character before
        if (!isContinuation) ascii += byte < 0x80 ? letter : '?';
    }
    return engine::Md5::Of(ascii).UpperHex();
}

std::string Md5Tool::Md5Sum(const std::vector<uint8_t>& bytes) { return engine::Md5::Of(bytes).UpperHex(); }

}  // namespace Bundle
