/*
 * Leads from a kind of dungeon to the functions and handlers that speak for it, through one table
 * indexed by DungeonKind. It joins the handlers of all kinds into one list, and has a message of
 * its own for the tries left.
 */
#include "server/DungeonMessages.h"

#include <vector>

#include "net/NetWriteBuffer.h"

namespace sample {
namespace {

// In the order of DungeonKind.
constexpr const DungeonMessages* all[] = {&routeMessages,    &bossMessages,     &waveMessages, &secretMessages,
                                          &treasureMessages, &resourceMessages, &rideMessages, &beastMessages};

// The protocol has no message for this: only the game's scripts read it (Lua/Model/Dungeons.lua).
struct Tries : QEND::MsgData {
    int32_t map = 0, left = 0;

    // Gives the type of the base, which makes IsRequestResult count this message as an answer.
    const engine::TypeInfo& GetType() const override { return engine::TypeOf<QEND::MsgData>(); }
    // The scripts must read the two numbers in this order.
    void pack(QEND::NetWriteBuffer& buffer) const override {
        buffer.WriteInt32(map);
        buffer.WriteInt32(left);
    }
};
constexpr QEND::MsgId<Tries> triesLeft = {15004};

}  // namespace

void SendTriesLeft(Role& role, const DungeonData& data) {
    SendTo(role, triesLeft, [&](Tries& tries) {
        tries.map = data.start.map;
        tries.left = TriesLeft(role, data);
    });
}

// There is no check of the range, so a new kind needs its entry in the table, at the same place.
const DungeonMessages& MessagesOf(DungeonKind kind) { return *all[static_cast<size_t>(kind)]; }

void SendDungeonLists(World& world, Role& role) {
    for (const DungeonMessages* messages : all) messages->sendList(world, role);
}

std::span<const Handler> DungeonHandlers() {
    // Joined once, on the first call. It is static because the returned span only points into it.
    static const std::vector<Handler> handlers = [] {
        std::vector<Handler> joined;
        for (const DungeonMessages* messages : all)
            joined.insert(joined.end(), messages->handlers.begin(), messages->handlers.end());
        return joined;
    }();
    return handlers;
}

void QuitDungeon(World& world, Client& client, const QEND::MsgData*) { LeaveDungeon(world, *client.role); }

}  // namespace sample
