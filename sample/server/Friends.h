// Whom players know: friends, enemies and those whom they do not want to hear of.
#pragma once

namespace sample {

struct Being;
struct Feature;
struct Role;
struct World;

extern const Feature friends;

// Whether he has the other one on his black list. What that one asks of him counts as refused.
bool Ignores(const Role& role, const Role& other);
// Notes that two have talked alone.
void Meet(World& world, Role& one, Role& other);
// Tells players who has won, when one of them or a likeness has been beaten. A player remembers by whom.
void RememberDefeat(World& world, Being& beaten, const Being& by);

}  // namespace sample
