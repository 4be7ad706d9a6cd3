// The wanted list: one man at a time is looked for, a few each day. Who has found him is paid, and collects a score
// that earns boxes.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature wanted;

void CountWanted(const World& world, Role& role, int32_t monster);

}  // namespace sample
