/*
 * Offers scripts hexadecimal dumps, XOR and random numbers. The lambdas in Describe turn the byte
 * arrays of scripts into string views for the functions below.
 */
#include "core/Helper.h"

#include <algorithm>
#include <stdexcept>

#include "core/ByteToString.h"
#include "core/Log.h"
#include "core/LogMgr.h"

namespace QEND {

void Helper::Describe(engine::Type<Helper>& type) {
    type.Statics<&Helper::StringIsNullOrEmpty>()
        .Static(
            "BinToHex", +[](const ByteToString::Bytes& bytes, int32_t start,
                            int32_t count) { return BinToHex(ByteToString::ViewOf(bytes), start, count); })
        .Static(
            "BinToHex", +[](const ByteToString::Bytes& bytes,
                            int32_t start) { return BinToHex(ByteToString::ViewOf(bytes), start); })
        .Defaults(0)
        .Static(
            "Xor",
            +[](const ByteToString::Bytes& buffer, const ByteToString::Bytes& key) {
                // Xor changes the string it is given, so it gets a copy and the script's buffer
                // stays as it was.
                return Xor(std::string(ByteToString::ViewOf(buffer)), ByteToString::ViewOf(key));
            })
        .Statics<&Helper::LogCallStack>();
}

void Helper::Random::Describe(engine::Type<Random>& type) {
    type.StaticProperties<&Random::Instance>()
        .Static("Next", static_cast<int32_t (*)()>(&Random::Next))
        .Static("Next", static_cast<int32_t (*)(int32_t)>(&Random::Next))
        .Static("Next", static_cast<int32_t (*)(int32_t, int32_t)>(&Random::Next))
        .Statics<&Random::NextFloat>();
}

std::string Helper::BinToHex(std::string_view bytes, int32_t start, int32_t count) {
    // The sum is taken in 64 bits, as a large start plus a large count would overflow int32_t and
    // could pass the check.
    if (start < 0 || count <= 0 || int64_t{start} + count > std::ssize(bytes)) return {};
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    for (int32_t i = 0; i < count; ++i) {
        // Without the cast, a byte from 0x80 up could be a negative char and give a negative index
        // into the digits.
        auto byte = static_cast<uint8_t>(bytes[start + i]);
        text += {digits[byte >> 4], digits[byte & 15], i % 16 == 15 ? '\n' : ' '};
    }
    return text;
}

std::string Helper::BinToHex(std::string_view bytes, int32_t start) {
    // A start at or past the end gives a count of 0 or less, and a negative start is kept, so the
    // other overload returns an empty text for both.
    return BinToHex(bytes, start, static_cast<int32_t>(bytes.size()) - std::max(start, 0));
}

std::string Helper::Xor(std::string buffer, std::string_view key) {
    // An empty key would mean a division by zero in the modulo below. An empty buffer needs no key
    // and comes back empty.
    if (!buffer.empty() && key.empty()) throw std::out_of_range("a mask without bytes");
    for (size_t i = 0; i < buffer.size(); ++i) buffer[i] = static_cast<char>(buffer[i] ^ key[i % key.size()]);
    return buffer;
}

void Helper::LogCallStack() {
    // Asks first, so that no call stack is collected when debug information is off.
    if (LogMgr::DebugInfo()) log::Info("Excepton: " + engine::log::CallStack());
}

}  // namespace QEND
