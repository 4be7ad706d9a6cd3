// Guilds: who belongs to them, what they own and have learned, and what their members get from it.
#pragma once

#include <cstdint>
#include <string>

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature guilds;

// 0 and an empty name without one.
int64_t GuildOf(const World& world, const Role& role);
std::string GuildNameOf(const World& world, const Role& role);

}  // namespace sample
