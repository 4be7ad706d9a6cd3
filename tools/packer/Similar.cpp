/*
 * Judges how alike two names are by cutting off what they share at both ends and looking at the
 * little that is left.
 */
#include "packer/Similar.h"

#include <algorithm>
#include <cctype>

#include "engine/text/Text.h"

namespace packer {

bool IsSimilar(std::string_view left, std::string_view right) {
    if (engine::EqualIgnoringCase(left, right)) return true;
    if (std::min(left.size(), right.size()) < 4) return false;
    while (!left.empty() && !right.empty() && left.front() == right.front())
        left.remove_prefix(1), right.remove_prefix(1);
    while (!left.empty() && !right.empty() && left.back() == right.back())
        left.remove_suffix(1), right.remove_suffix(1);
    auto isDigit = [](unsigned char letter) { return std::isdigit(letter) != 0; };
    if (std::ranges::any_of(left, isDigit) || std::ranges::any_of(right, isDigit)) return false;
    // "BindGold" and "BindGlod" leave "ol" and "lo" here: two letters that have changed places.
    // "BindGold" and "BindGol" leave "d" and nothing.
    if (left.size() == 2 && right.size() == 2) return left[0] == right[1] && left[1] == right[0];
    return left.size() <= 1 && right.size() <= 1;
}

}  // namespace packer
