// The messages of each kind of dungeon. Each kind has its file in `dungeons/`.
#pragma once

#include "server/Client.h"
#include "server/Dungeons.h"

namespace sample {

struct DungeonMessages {
    void (*sendEntered)(Role& role, int32_t id, int32_t result, double seconds);
    // Tells how far this wave is, if dungeons of this kind have a message for it. The first wave is 1.
    void (*sendGoal)(Role& role, const DungeonData& data, int32_t wave, int32_t monstersLeft);
    void (*sendEnded)(Role& role, const DungeonData& data, int32_t stars, bool first);
    void (*sendQuit)(Role& role);
    // Sends the list of all dungeons of this kind: what is won, and how many tries are left.
    void (*sendList)(World& world, Role& role);
    std::span<const Handler> handlers;
    int32_t dailyTask = 0;  // the row of t_dailyActivy for which a reward counts; 0: none
};

extern const DungeonMessages routeMessages, bossMessages, waveMessages, secretMessages, treasureMessages,
    resourceMessages, rideMessages, beastMessages;

const DungeonMessages& MessagesOf(DungeonKind kind);
// Sends the lists of all kinds of dungeons.
void SendDungeonLists(World& world, Role& role);
// Returns the requests of all kinds.
std::span<const Handler> DungeonHandlers();

// --- Shared by the kinds

// Sends a message. `fill` gets its new record.
template <class M, class F>
void SendTo(const Role& role, QEND::MsgId<M> message, const F& fill) {
    if (!role.client) return;
    M record;
    fill(record);
    role.client->Send(message, record);
}
template <class M>
void SendTo(const Role& role, QEND::MsgId<M> message) {
    SendTo(role, message, [](M&) {});
}

// Sends an answer that names a dungeon and a result, such as how entering it went.
template <class M>
void SendIdAndResult(const Role& role, QEND::MsgId<M> message, int32_t id, int32_t result) {
    SendTo(role, message, [&](M& answer) {
        answer.id = id;
        answer.result = result;
    });
}

// Tells how many tries the role has left there today, for kinds whose own messages don't.
void SendTriesLeft(Role& role, const DungeonData& data);

template <class F>
void ForEachDungeon(World& world, DungeonKind kind, const F& each) {
    for (const DungeonData& data : world.data.dungeons) {
        if (data.kind == kind) each(data);
    }
}

// Answers a request that names no dungeon with the list of its kind.
template <DungeonKind kind>
void SendDungeonList(World& world, Client& client, const QEND::MsgData*) {
    MessagesOf(kind).sendList(world, *client.role);
}
void QuitDungeon(World& world, Client& client, const QEND::MsgData*);

}  // namespace sample
