// An MD5 digest. It tells files and texts apart; passwords need a stronger one.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

class Md5 {
public:
    static Md5 Of(std::span<const uint8_t> bytes);
    static Md5 Of(std::string_view text);
    // Works while others have the file open. Throws FileError.
    static Md5 OfFile(const std::string& path);

    const std::array<uint8_t, 16>& Bytes() const { return bytes_; }
    // 32 hexadecimal digits.
    std::string LowerHex() const;
    std::string UpperHex() const;

    bool operator==(const Md5&) const = default;

private:
    std::array<uint8_t, 16> bytes_{};
};

}  // namespace engine
