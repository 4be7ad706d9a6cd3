// Activities have maps of their own and their hours: all who are there fight a boss together, read who hurts him most,
// and dig up the treasures that he leaves.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature activities;

// Returns the map of an activity, or null when the role may not walk into it.
const MapData* FindAllowedActivityMap(const World& world, const Role& role, int32_t activity);
// Tells a game that its player goes from the map of one activity into that of another; 0: of none.
void SendActivityTransition(Role& role, int32_t oldActivity, int32_t newActivity);
// Tells a player who sees the map from now on how the fight with its boss stands, or has ended.
void SendActivityBossFight(World& world, const Role& role);
// Notes who has hurt the boss of an activity, and how much. Does nothing for other monsters.
void CountActivityBossDamage(World& world, const Thing& target, const Entity& caster, double damage);

}  // namespace sample
