// Digests and encodings for scripts, and functions that turn plain structs into bytes.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/type/Type.h"

namespace QEND {

class NetCommon {
public:
    // Scripts don't see the functions for structs.
    static void Describe(engine::Type<NetCommon>& type);

    // Returns the text's MD5 in lower case.
    static std::string GetMd5Hash(std::string_view input);
    // Reads bytes in the Chinese encoding GB2312 and returns them as text. Also logs the bytes.
    static std::string GBK2UTF8(std::string_view input);
    static std::string UTF82GBK(std::string_view input) { return std::string(input); }

    template <class T>
    static constexpr int32_t Sizeof() {
        static_assert(std::is_trivially_copyable_v<T>);
        return sizeof(T);
    }
    // Returns `size` bytes that begin with those of `value`.
    template <class T>
    static std::vector<uint8_t> StructToBytes(const T& value, int32_t size) {
        std::vector<uint8_t> bytes(size);
        std::memcpy(bytes.data(), &value, std::min(size, Sizeof<T>()));
        return bytes;
    }
    // Returns the struct; nothing when there are too few bytes.
    template <class T>
    static std::optional<T> ByteToStruct(std::span<const uint8_t> bytes) {
        if (bytes.size() < static_cast<size_t>(Sizeof<T>())) return std::nullopt;
        T value;
        std::memcpy(&value, bytes.data(), sizeof(T));
        return value;
    }
};

}  // namespace QEND
