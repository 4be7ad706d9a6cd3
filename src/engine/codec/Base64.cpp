/*
 * Converts between bytes and Base64 text through an integer that holds a group of 24 bits, which
 * is three bytes or four characters. Both directions use Alphabet, where the position of a
 * character is its value.
 */
#include "engine/codec/Base64.h"

#include "engine/codec/CodecError.h"

namespace engine {
namespace {

constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string EncodeBase64(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        auto group = bytes.subspan(i, std::min<size_t>(bytes.size() - i, 3));
        uint32_t bits = 0;
        // The first byte takes the highest place. The single byte 0x4D gives 0x4D0000, whose upper
        // two groups of six bits are 19 and 16, so the text is TQ==.
        for (size_t k = 0; k < group.size(); ++k) bits |= uint32_t{group[k]} << (16 - 8 * k);
        for (size_t k = 0; k <= group.size(); ++k) text.push_back(Alphabet[bits >> (18 - 6 * k) & 63]);
        text.append(3 - group.size(), '=');
    }
    return text;
}

std::vector<uint8_t> DecodeBase64(std::string_view text) {
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t bits = 0;
    size_t characters = 0, padding = 0;
    for (char c : text) {
        if (c == ' ' || (c >= '\t' && c <= '\r')) continue;
        size_t value = Alphabet.find(c);
        if (c == '=') {
            ++padding;
            // Padding counts as six zero bits to fill the group; the surplus bytes are removed at
            // the end.
            value = 0;
        } else if (value == Alphabet.npos || padding > 0) {
            throw CodecError("no Base64 text");
        }
        // Needs no reset between groups, as old bits move above the 24 that are read.
        bits = bits << 6 | static_cast<uint32_t>(value);
        if (++characters % 4 != 0) continue;
        for (int shift : {16, 8, 0}) bytes.push_back(static_cast<uint8_t>(bits >> shift));
    }
    // TQ== yields three bytes and loses two. Padding implies a full group here, so pop_back always
    // finds a byte.
    if (characters % 4 != 0 || padding > 2) throw CodecError("no Base64 text");
    for (; padding > 0; --padding) bytes.pop_back();
    return bytes;
}

}  // namespace engine
