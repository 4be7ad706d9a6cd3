// The people whom players know: friends, enemies, and those on their black lists.
#pragma once

namespace sample {

struct Being;
struct Feature;
struct Role;
struct World;

extern const Feature friends;

// Returns whether a role has the other one on its black list. Requests of the other one then count as refused.
bool Ignores(const Role& role, const Role& other);
// Notes that two players have talked alone.
void Meet(World& world, Role& one, Role& other);
// Tells players who has won, when one of them or a likeness has been beaten. A player gets the winner among his
// enemies.
void RememberDefeat(World& world, Being& beaten, const Being& by);

}  // namespace sample
