// What a role trains beside its own level, step by step, for gold or for what it gathers: its mount, its divine weapon,
// its cloak and more. t_growth tells what the steps cost and bring.
#pragma once

#include "server/Feature.h"

namespace sample {

enum TrainResult : int32_t {
    TRAIN_OK = 0,
    TRAIN_TOO_POOR = -1,
    TRAIN_HIGHEST = -2,
    TRAIN_TOO_EARLY = -3,
    TRAIN_NONE = -4  // there is no such thing, or he does not have it
};

extern const Feature training;

// It gets on its mount, or off.
void SetRiding(Role& role, bool rides);
// To be called whenever something changes that it can take back: whether its companion is out, its realm, the gifts of
// its crowns.
void UpdateGiven(const World& world, Role& role);
// A mount that it has for some seconds more.
void LendMount(Role& role, int32_t ride, int64_t seconds);
// Of its magic key.
int32_t KeyStarsOf(const Role& role);
// What it may still invest in its next rank: quests and levels earn it.
int32_t RankPointsOf(const Role& role);

}  // namespace sample
