// Better equipment: slots that strengthen what is worn in them and refined pieces (t_forge), gems, and sets
// (t_equipgroup).
#pragma once

#include "server/Feature.h"

namespace sample {

struct Item;

extern const Feature equipment;

// Call this after each change of what he wears, its levels, gems or refining: it takes away what the equipment gave
// before and adds what it gives now.
void UpdateEquipmentGains(const World& world, Role& role);
int32_t SlotLevelOf(const World& world, const Role& role, int32_t pos);
// Tells a game the set of its player's piece of equipment, and the points that refining has brought it. Does nothing
// for other items.
void SendEquipmentSetAndRefining(const World& world, const Role& role, const Item& item);

}  // namespace sample
