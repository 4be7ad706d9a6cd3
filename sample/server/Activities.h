// What goes on in maps of its own and at its hour: a boss whom all who are there fight together, told who hurts him
// most, and the treasures that he leaves for them to dig up.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature activities;

// The map of an activity that the role may walk into; none for others.
const MapData* OpenTo(const World& world, const Role& role, int32_t activity);
// Tells a game that its player goes from one map into another.
void ChangeActivity(Role& role, int32_t before, int32_t now);
// Tells whoever sees the map from now on how the fight with its boss stands, or has ended.
void TellOfBattle(World& world, const Role& role);
// A blow has landed.
void CountHurt(World& world, const Thing& thing, const Being& caster, double damage);

}  // namespace sample
