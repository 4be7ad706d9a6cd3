// What each kind of dungeon asks and tells in messages of its own.
#pragma once

#include "server/Dungeons.h"

namespace sample {

struct DungeonWords {
    void (*entered)(Role& role, int32_t id, int32_t result, double seconds);
    // So many are left of this wave, which is counted from 1.
    void (*goal)(Role& role, const DungeonData& data, int32_t wave, int32_t left);
    void (*ended)(Role& role, const DungeonData& data, int32_t stars, bool first);
    void (*left)(Role& role);
    // How all of its kind stand.
    void (*list)(World& world, Role& role);
    int32_t work = 0;  // what a win counts for in the day's list
};

const DungeonWords& WordsOf(DungeonKind kind);
std::span<const Handler> DungeonHandlers();

}  // namespace sample
