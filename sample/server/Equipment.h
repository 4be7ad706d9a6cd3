// What a role makes of its equipment: slots that strengthen what is worn in them and refined pieces (t_forge), gems,
// and sets (t_equipgroup).
#pragma once

#include "server/Feature.h"

namespace sample {

struct Item;

extern const Feature equipment;

// After everything that changes what is worn: its owner becomes as strong as it makes him.
void UpdateWorn(const World& world, Role& role);
int32_t SlotLevelOf(const World& world, const Role& role, int32_t pos);
// What there is to say about a piece beside its kind. Nothing about other items.
void TellPiece(const World& world, const Role& role, const Item& item);

}  // namespace sample
