// What a role makes of its equipment: slots that strengthen what is worn in them and refined pieces (t_forge), gems,
// and sets (t_equipgroup).
#pragma once

#include "server/Feature.h"

namespace sample {

struct Item;

extern const Feature equipment;

// To be called after everything that changes what is worn: makes its owner as strong as it makes him now.
void UpdateWorn(const World& world, Role& role);
int32_t SlotLevelOf(const World& world, const Role& role, int32_t pos);
// Tells his game the set of a piece of equipment, and what refining has made of it. Other items have neither.
void TellPiece(const World& world, const Role& role, const Item& item);

}  // namespace sample
