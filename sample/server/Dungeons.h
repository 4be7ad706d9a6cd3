// Dungeons: a player or a whole team enters, beats wave after wave before the clock runs out, and is rated and paid.
// All kinds run by the same rules; they differ in the messages that ask for them and tell of them (DungeonMessages).
#pragma once

#include <set>

#include "server/Feature.h"

namespace sample {

extern const Feature dungeons;

enum DungeonResult : int32_t { DUNGEON_OK = 0, DUNGEON_REFUSED = 1 };
constexpr int32_t maxStars = 3;

// The record of a role in one dungeon.
struct DungeonRecord {
    int32_t usedTries = 0;       // used today
    int32_t boughtTries = 0;     // further tries for today
    int32_t bestStars = 0;       // the most stars that it has ever won there
    bool rewardPending = false;  // the reward waits until its player asks for it, or leaves
};

// A secret dungeon whose rewards a role fetches without a fight: `times` of them, when the time is over.
struct SecretSweep {
    int32_t id = 0, times = 0;
    double endsAt = 0;
};

struct RoleDungeons {
    int64_t day = 0;
    std::map<std::pair<DungeonKind, int32_t>, DungeonRecord> records;
    // The highest id that it has won; a new beginning sets that of a dungeon with layers to 0.
    std::map<DungeonKind, int32_t> highestSinceRestart;
    std::map<DungeonKind, int32_t> restarts;  // how often it has begun layers anew today
    std::set<int32_t> chests;                 // ids of the route's chests that it has taken
    SecretSweep sweep;
};

RoleDungeons& DungeonsOf(Role& role);
DungeonRecord& RecordOf(Role& role, const DungeonData& data);
const DungeonData* FindDungeon(const World& world, DungeonKind kind, int32_t id);
int32_t TriesLeft(Role& role, const DungeonData& data);

void EnterDungeon(World& world, Role& leader, DungeonKind kind, int32_t id);
// Enters the dungeon on this map; where it has layers, the role's next one.
void EnterDungeonOnMap(World& world, Role& leader, int32_t map);
// Brings the role back from its dungeon. Does nothing when it is in none.
void LeaveDungeon(World& world, Role& role);
// Gives the rewards of `times` tries without a fight. Refused unless he has won the dungeon with all stars.
DungeonResult SweepDungeon(World& world, Role& role, const DungeonData& data, int32_t times);
// Gives everybody in the role's dungeon more time. Returns false when no clock runs for them.
bool ExtendDungeonTime(World& world, Role& role, double seconds);
// Pays a role by its own level, whoever it was there with, and counts that for the day's work.
void GiveDungeonReward(World& world, Role& role, const DungeonData& data, int32_t times = 1);
// Pays the rewards that the role has not fetched yet. Returns false when there are none.
bool GivePendingDungeonRewards(World& world, Role& role);

}  // namespace sample
