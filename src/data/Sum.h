// Adds numbers from the server. A sum that doesn't fit into 32 bits gives the largest (or smallest) number that does.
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
