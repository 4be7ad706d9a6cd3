// A random 128-bit number that nobody else has. The game seeds its random generator with the hash of a new one.
#pragma once

#include <array>
#include <cstdint>

namespace engine {

class UniqueId {
public:
    static UniqueId New();

    int32_t Hash() const;
    bool operator==(const UniqueId&) const = default;

private:
    std::array<uint32_t, 4> words_{};
};

}  // namespace engine
