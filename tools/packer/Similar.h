// What somebody who has mistyped a name may have meant.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace packer {

// One letter more, less or other, two that have changed places, or other capitals. Numbers tell names apart.
bool IsSimilar(std::string_view left, std::string_view right);

// "; "BindGold" may be meant", or nothing when no name is similar.
template <class Names>
std::string Meant(std::string_view name, const Names& known) {
    auto meant = std::ranges::find_if(known, [&](const std::string& each) { return IsSimilar(name, each); });
    return meant == known.end() ? "" : "; \"" + *meant + "\" may be meant";
}

}  // namespace packer
