// The wanted list: it names one man at a time, a few each day. A player who has beaten him is paid, and collects a
// score that opens boxes.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature wanted;

void CountWanted(const World& world, Role& role, int32_t monsterId);

}  // namespace sample
