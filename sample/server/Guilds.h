// Guilds, in four features: members (Guilds.cpp), what a guild owns, teaches and gives (GuildGrowth.cpp), alliances
// (Alliances.cpp), and the lists that games ask for (GuildWords.cpp). GuildBook.h has what they share.
#pragma once

#include <cstdint>
#include <string>

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature guilds, guildLists, guildGrowth, alliances;

// Return the id and the name of a role's guild; 0 and an empty name without one.
int64_t GuildIdOf(World& world, const Role& role);
std::string GuildNameOf(World& world, const Role& role);

}  // namespace sample
