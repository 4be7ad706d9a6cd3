// Guilds: who belongs to them, what they own and have learned, and what their members get from it. Each of the four has
// its file; GuildBook.h has what they share.
#pragma once

#include <cstdint>
#include <string>

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature guilds, guildLists, guildGrowth, alliances;

// 0 and an empty name without one.
int64_t GuildOf(World& world, const Role& role);
std::string GuildNameOf(World& world, const Role& role);

}  // namespace sample
