// The day's list: the work that can be done each day, how often, and the chests for the points that it brings.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature day;

// Call this when a role has done the work of this row of t_dailyActivy once more.
void CountDailyTask(const World& world, Role& role, int32_t taskId);
// Tells a game how often its player has done each work, which chests he has taken, and the points that he may invest in
// his rank.
void SendDailyProgress(Role& role);

}  // namespace sample
