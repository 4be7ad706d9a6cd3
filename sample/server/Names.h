// Names that players choose for their roles and guilds.
#pragma once

#include <string_view>

namespace sample {

// Returns whether others can read a name and tell it from theirs: no line breaks, nothing invisible, single blanks
// inside only. Nor may it hold what ends names in notices, or begins the names of servers and markup.
bool HasValidNameCharacters(std::string_view name);

}  // namespace sample
