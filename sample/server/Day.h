// The day's list: what one may do each day, how often, and the chests for the points that it brings.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature day;

// He has done this row of t_dailyActivy once more.
void CountWork(const World& world, Role& role, int32_t id);
// How often he has done each, which chests he has taken, and the points that he may invest in his rank.
void SendDay(Role& role);

}  // namespace sample
