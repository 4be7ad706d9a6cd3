// Dungeons: one or a whole team enters, beats wave after wave before the clock runs out, and is rated and paid. All
// kinds run by the same rules; they differ in the messages that ask for them and tell of them (DungeonWords).
#pragma once

#include <set>

#include "server/Feature.h"

namespace sample {

extern const Feature dungeons;

enum DungeonResult : int32_t { DUNGEON_OK = 0, DUNGEON_REFUSED = 1 };
constexpr int32_t mostStars = 3;

// What a role has done in one of them.
struct DungeonRecord {
    int32_t tries = 0;    // today
    int32_t bought = 0;   // further ones for today
    int32_t best = 0;     // stars, ever
    bool unpaid = false;  // its reward waits until it is asked for, or he leaves
};

// Of the secret dungeon: so many rewards can be fetched when the time is over.
struct SecretSweep {
    int32_t id = 0, times = 0;
    double endsAt = 0;
};

struct RoleDungeons {
    int64_t day = 0;
    std::map<std::pair<DungeonKind, int32_t>, DungeonRecord> records;
    std::map<DungeonKind, int32_t> finished;  // layers since they were last begun anew, of the kinds that have some
    std::map<DungeonKind, int32_t> restarts;  // today
    std::set<int32_t> chests;                 // of the route that he has taken
    SecretSweep sweep;
};

RoleDungeons& DungeonsOf(Role& role);
DungeonRecord& RecordOf(Role& role, const DungeonData& data);
const DungeonData* FindDungeon(const World& world, DungeonKind kind, int32_t id);
int32_t TriesLeft(Role& role, const DungeonData& data);

void EnterDungeon(World& world, Role& role, DungeonKind kind, int32_t id);
// The dungeon that lies on this map; of several layers the next one.
void EnterDungeonIn(World& world, Role& role, int32_t map);
// Does nothing for somebody who is in none.
void LeaveDungeon(World& world, Role& role);
// Takes the reward of so many tries without a fight, once he has done as well as one can.
DungeonResult SweepDungeon(World& world, Role& role, const DungeonData& data, int32_t times);
// Gives him and those with him more time. False when no clock runs for them.
bool Lengthen(World& world, Role& role, double seconds);
// Pays him by his own level, whoever he was there with, and counts it for the day's work.
void PayForDungeon(World& world, Role& role, const DungeonData& data, int32_t times = 1);
// The rewards that he has not fetched yet. False when there are none.
bool PayWhatWaits(World& world, Role& role);

}  // namespace sample
