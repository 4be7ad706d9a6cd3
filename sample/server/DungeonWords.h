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
    // How all of its kind stand.
    void (*list)(World& world, Role& role);
    std::span<const Handler> handlers;
    int32_t work = 0;  // what a win counts for in the day's list
};

extern const DungeonWords routeWords, bossWords, waveWords, secretWords, treasureWords, resourceWords, rideWords,
    beastWords;

const DungeonWords& WordsOf(DungeonKind kind);
// How those of all kinds stand.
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

// How the entry to one went, and the like.
template <class M>
void SayResult(const Role& role, QEND::MsgId<M> message, int32_t id, int32_t result) {
    Say(role, message, [&](M& answer) {
        answer.id = id;
        answer.result = result;
    });
}

// How often it is left today, for the kinds whose own messages don't tell.
void TellTries(Role& role, const DungeonData& data);

template <class F>
void ForEachOf(World& world, DungeonKind kind, const F& each) {
    for (const DungeonData& data : world.data.dungeons) {
        if (data.kind == kind) each(data);
    }
}

// Requests that name none.
template <DungeonKind kind>
void SendDungeons(World& world, Client& client, const QEND::MsgData*) {
    WordsOf(kind).list(world, *client.role);
}
void QuitDungeon(World& world, Client& client, const QEND::MsgData*);

}  // namespace sample
