// Players who go together: they share experience and what falls, can't hurt each other, and enter dangerous places when
// all of them are ready.
#pragma once

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature teams;

// Asks a player nearby who has no team yet.
void InviteSomebody(World& world, Role& leader);
void LeaveTeam(World& world, Role& role);

}  // namespace sample
