#include "engine/codec/Md5.h"

#include <md5.h>

#include <vector>

#include "engine/io/File.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

std::string Hex(std::span<const uint8_t> bytes, std::string_view digits) {
    std::string text;
    for (uint8_t byte : bytes) {
        text.push_back(digits[byte >> 4]);
        text.push_back(digits[byte & 15]);
    }
    return text;
}

}  // namespace

Md5 Md5::Of(std::span<const uint8_t> bytes) {
    Md5 digest;
    MD5_CTX context;
    MD5Init(&context);
    MD5Update(&context, bytes.data(), bytes.size());
    MD5Final(digest.bytes_.data(), &context);
    return digest;
}

Md5 Md5::Of(std::string_view text) { return Of(BytesOf(text)); }

Md5 Md5::OfFile(const std::string& path) {
    File file(path, File::Mode::Read);
    Md5 digest;
    MD5_CTX context;
    MD5Init(&context);
    std::vector<uint8_t> buffer(64 * 1024);
    while (size_t count = file.Read(buffer)) MD5Update(&context, buffer.data(), count);
    MD5Final(digest.bytes_.data(), &context);
    return digest;
}

std::string Md5::LowerHex() const { return Hex(bytes_, "0123456789abcdef"); }
std::string Md5::UpperHex() const { return Hex(bytes_, "0123456789ABCDEF"); }

}  // namespace engine
