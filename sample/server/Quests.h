// The quests: the story, one after the other, what one may do beside it, and a few new ones each day. The server offers
// them, counts what they ask for and pays.
#pragma once

#include <string>

#include "server/Feature.h"

namespace sample {

extern const Feature quests;

// Call these when a monster has been defeated by this role or its team, and when the role has gathered something:
// quests count it.
void CountKill(World& world, Role& role, int32_t monsterId);
void CountGathered(const World& world, Role& role, int32_t plantConfigId);

// Returns how many quests the role has finished, without the daily ones.
int32_t FinishedNonDailyQuestCount(const Role& role);

// Returns whether the role can talk to somebody of t_npc; always true for 0.
bool IsNearNpc(const Role& role, int32_t requiredNpcId);
// Gives all of a reward. Returns false, and gives nothing, when the bag has no room.
[[nodiscard]] bool GiveReward(World& world, Role& role, const RewardData& reward);
// Gives all of a reward for which nobody can ask again. When the bag has no room for its item, the item comes in a
// letter with this title.
void GiveRewardOrMailIt(World& world, Role& role, const RewardData& reward, std::string letterTitle);

}  // namespace sample
