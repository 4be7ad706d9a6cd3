// Adds up what a server tells: a sum beyond 32 bits stays at their end.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

namespace QEND {

template <std::integral... Parts>
constexpr int32_t Sum(Parts... parts) {
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>((int64_t{parts} + ...), Limits::min(), Limits::max()));
}

}  // namespace QEND
