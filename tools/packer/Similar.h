// Finds the name that somebody may have meant who has mistyped one.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Find.h"

namespace packer {

// Returns whether two names differ by one letter more, less or other, by two that have changed places, or by capitals.
// Names with different digits are not similar: numbers tell names apart.
bool IsSimilar(std::string_view left, std::string_view right);

// Returns "; did you mean "BindGold"?", or nothing when no name is similar.
template <class Names>
std::string SuggestionText(std::string_view name, const Names& knownNames) {
    const auto* similar = engine::FindIf(knownNames, [&](const std::string& each) { return IsSimilar(name, each); });
    return similar ? "; did you mean \"" + *similar + "\"?" : "";
}

}  // namespace packer
