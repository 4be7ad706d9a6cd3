// Training beside a role's own level, step by step, for gold or for things that it gathers: its mount, its divine
// weapon, its cloak and more. t_growth tells what the steps cost and bring.
#pragma once

#include "server/Feature.h"

namespace sample {

enum TrainResult : int32_t {
    TRAIN_OK = 0,
    TRAIN_TOO_POOR = -1,
    TRAIN_HIGHEST = -2,
    TRAIN_ROLE_LEVEL_TOO_LOW = -3,
    TRAIN_NONE = -4  // there is no such thing, or he does not have it
};

extern const Feature training;

// Lets the role get on its mount, or off.
void SetRiding(Role& role, bool rides);
// Call this when its companion goes out or comes in, and when its realm or a crown's gift changes: it works out anew
// what these give, and sends the changes.
void UpdateRealmCrownCompanionGains(const World& world, Role& role);
// Lends the role a mount for so many seconds, which are added to those that it still has. The role chooses this mount
// and, if it is riding, changes to it at once.
void LendMount(Role& role, int32_t mount, int64_t addedSeconds);
// Returns the stars that each of the role's magic keys has: 1 before any training, also without a key.
int32_t MagicKeyStarsOf(const Role& role);
// Returns the points that the role may still invest in its next rank: quests and levels earn them.
int32_t UnspentRankPoints(const Role& role);

}  // namespace sample
