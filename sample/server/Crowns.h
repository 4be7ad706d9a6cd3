// Crowns: each is won from a boss of its own, and gives one of its gifts to whoever wears it.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature crowns;

// Returns the attributes of the gifts that a role has chosen.
Attributes GainsOfCrowns(const World& world, const Role& role);

}  // namespace sample
