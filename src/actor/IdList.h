// Ids in a text of the game's tables: "1001,1002".
#pragma once

#include <string_view>
#include <vector>

#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace QEND {

// Returns the ids in the text. Passes over parts that are no numbers.
inline std::vector<int32_t> ParseIds(std::string_view text) {
    std::vector<int32_t> ids;
    for (std::string_view part : engine::Split(text, ',')) {
        if (int32_t id = engine::ParseOr<int32_t>(part, 0)) ids.push_back(id);
    }
    return ids;
}

}  // namespace QEND
