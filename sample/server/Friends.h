// The people whom players know: friends, enemies, and those on their black lists.
#pragma once

namespace sample {

struct Entity;
struct Feature;
struct Role;
struct World;

extern const Feature friends;

// Returns whether a role has the other one on its black list. Requests of the other one then count as refused.
bool Ignores(const Role& role, const Role& other);
// Call this when two players have talked alone.
void AddToRecentLists(World& world, Role& first, Role& second);
// Called when `attacker` has beaten somebody. If that was a player or a likeness, players are told who has won. A
// player whom another one has beaten gets him among his enemies.
void SendOutcomeAndNoteEnemy(World& world, Entity& beaten, const Entity& attacker);

}  // namespace sample
