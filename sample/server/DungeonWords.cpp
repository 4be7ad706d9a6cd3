/*
 * Finds the message functions for a kind of dungeon in a table indexed by DungeonKind, and joins
 * the request handlers of all kinds into one list.
 */
#include "server/DungeonWords.h"

#include <vector>

namespace sample {
namespace {

// In the order of DungeonKind.
constexpr const DungeonWords* all[] = {&routeWords,    &bossWords,     &waveWords, &secretWords,
                                       &treasureWords, &resourceWords, &rideWords, &beastWords};

}  // namespace

const DungeonWords& WordsOf(DungeonKind kind) { return *all[static_cast<size_t>(kind)]; }

std::span<const Handler> DungeonHandlers() {
    // Must outlive the call, as the span that is returned doesn't own the handlers.
    static const std::vector<Handler> handlers = [] {
        std::vector<Handler> joined;
        for (const DungeonWords* words : all)
            joined.insert(joined.end(), words->handlers.begin(), words->handlers.end());
        return joined;
    }();
    return handlers;
}

void QuitDungeon(World& world, Client& client, const QEND::MsgData*) { LeaveDungeon(world, *client.role); }

}  // namespace sample
