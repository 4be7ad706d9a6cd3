// What somebody who has mistyped a name may have meant.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Find.h"

namespace packer {

// One letter more, less or other, two that have changed places, or other capitals. Numbers tell names apart.
bool IsSimilar(std::string_view left, std::string_view right);

// "; did you mean "BindGold"?", or nothing when no name is similar.
template <class Names>
std::string Meant(std::string_view name, const Names& known) {
    const auto* meant = engine::FindIf(known, [&](const std::string& each) { return IsSimilar(name, each); });
    return meant ? "; did you mean \"" + *meant + "\"?" : "";
}

}  // namespace packer
