// The records of a list but for the gaps that scripts may leave in one:
//
//     for (const auto& item : msg.items | Present) ...
#pragma once

#include <ranges>

namespace QEND {

inline constexpr auto Present = std::views::filter([](const auto& record) { return static_cast<bool>(record); });

}  // namespace QEND
