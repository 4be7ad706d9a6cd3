// The main player's guild.
#pragma once

#include <string>

#include "engine/base/Record.h"

namespace QEND {

struct GuildData : engine::Record {
    std::string GuildName;  // empty without a guild
};

}  // namespace QEND
