// Puts Json values together with the lines where they stood, for the readers of text and of packed trees.
#pragma once

#include "engine/text/Json.h"

namespace engine {

class JsonBuilder {
public:
    // Values that are nested more deeply are refused: reading, copying and freeing them would use up the stack.
    static constexpr size_t DeepestLevel = 500;

    static void SetLine(Json& value, uint32_t line) { value.line_ = line; }

    // Appends to an array, or under this name to an object. Several members may have one name.
    static Json& Append(Json& container, std::string name, Json value) {
        if (auto* items = std::get_if<std::vector<Json>>(&container.data_))
            return items->emplace_back(std::move(value));
        auto& members = std::get<std::vector<Json::Member>>(container.data_);
        return members.emplace_back(Json::Member{std::move(name), std::move(value)}).value;
    }
};

}  // namespace engine
