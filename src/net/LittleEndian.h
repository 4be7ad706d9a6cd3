// Reads and writes numbers, and arrays of them, as packets have them: little-endian and at any address.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace QEND::wire {

static_assert(std::endian::native == std::endian::little, "the values would have to be turned round here");

template <class T>
void Load(const uint8_t* from, T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(&value, from, sizeof(T));
}

template <class T>
T LoadAs(const uint8_t* from) {
    T value;
    Load(from, value);
    return value;
}

template <class T>
void Store(uint8_t* to, const T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(to, &value, sizeof(T));
}

}  // namespace QEND::wire
