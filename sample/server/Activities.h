// Activities have maps of their own and their hours: all who are there fight a boss together, read who hurts him most,
// and dig up the treasures that he leaves.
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
// Counts who has hurt the boss of an activity, and how much. Nothing else counts.
void CountHurt(World& world, const Thing& thing, const Being& caster, double damage);

}  // namespace sample
