// What each kind of dungeon asks and tells in messages of its own. Each has its file in `dungeons/`.
#pragma once

#include "server/Client.h"
#include "server/Dungeons.h"

namespace sample {

struct DungeonWords {
    void (*entered)(Role& role, int32_t id, int32_t result, double seconds);
    // So many are left of this wave, which is counted from 1.
    void (*goal)(Role& role, const DungeonData& data, int32_t wave, int32_t left);
    void (*ended)(Role& role, const DungeonData& data, int32_t stars, bool first);
    void (*left)(Role& role);
    // Tells how all dungeons of this kind stand: what is won, and how many tries are left.
    void (*list)(World& world, Role& role);
    std::span<const Handler> handlers;
    int32_t work = 0;  // what a win counts for in the day's list
};

extern const DungeonWords routeWords, bossWords, waveWords, secretWords, treasureWords, resourceWords, rideWords,
    beastWords;

const DungeonWords& WordsOf(DungeonKind kind);
// The same of all kinds.
void ListDungeons(World& world, Role& role);
// All requests of all kinds.
std::span<const Handler> DungeonHandlers();

// --- What the kinds have in common

// `fill` gets the new record of the message.
template <class M, class F>
void Say(const Role& role, QEND::MsgId<M> message, const F& fill) {
    if (!role.client) return;
    M record;
    fill(record);
    role.client->Send(message, record);
}
template <class M>
void Say(const Role& role, QEND::MsgId<M> message) {
    Say(role, message, [](M&) {});
}

// For answers that name a dungeon and a result, such as how entering it went.
template <class M>
void SayResult(const Role& role, QEND::MsgId<M> message, int32_t id, int32_t result) {
    Say(role, message, [&](M& answer) {
        answer.id = id;
        answer.result = result;
    });
}

// How many tries he has left there today, for the kinds whose own messages don't tell.
void TellTries(Role& role, const DungeonData& data);

template <class F>
void ForEachOf(World& world, DungeonKind kind, const F& each) {
    for (const DungeonData& data : world.data.dungeons) {
        if (data.kind == kind) each(data);
    }
}

// For requests that name no dungeon.
template <DungeonKind kind>
void SendDungeons(World& world, Client& client, const QEND::MsgData*) {
    WordsOf(kind).list(world, *client.role);
}
void QuitDungeon(World& world, Client& client, const QEND::MsgData*);

}  // namespace sample
