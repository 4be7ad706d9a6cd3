// The messages of each kind of dungeon. Each kind has its file in `dungeons/`.
#pragma once

#include "server/Client.h"
#include "server/Dungeons.h"

namespace sample {

struct DungeonWords {
    void (*entered)(Role& role, int32_t id, int32_t result, double seconds);
    // Tells how many monsters of this wave are left. The first wave is 1.
    void (*goal)(Role& role, const DungeonData& data, int32_t wave, int32_t left);
    void (*ended)(Role& role, const DungeonData& data, int32_t stars, bool first);
    void (*left)(Role& role);
    // Sends the list of all dungeons of this kind: what is won, and how many tries are left.
    void (*list)(World& world, Role& role);
    std::span<const Handler> handlers;
    int32_t work = 0;  // the row of t_dailyActivy for which a reward counts; 0: none
};

extern const DungeonWords routeWords, bossWords, waveWords, secretWords, treasureWords, resourceWords, rideWords,
    beastWords;

const DungeonWords& WordsOf(DungeonKind kind);
// Sends the lists of all kinds of dungeons.
void ListDungeons(World& world, Role& role);
// Returns the requests of all kinds.
std::span<const Handler> DungeonHandlers();

// --- Shared by the kinds

// Sends a message. `fill` gets its new record.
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

// Sends an answer that names a dungeon and a result, such as how entering it went.
template <class M>
void SayResult(const Role& role, QEND::MsgId<M> message, int32_t id, int32_t result) {
    Say(role, message, [&](M& answer) {
        answer.id = id;
        answer.result = result;
    });
}

// Tells how many tries the role has left there today, for kinds whose own messages don't.
void TellTries(Role& role, const DungeonData& data);

template <class F>
void ForEachOf(World& world, DungeonKind kind, const F& each) {
    for (const DungeonData& data : world.data.dungeons) {
        if (data.kind == kind) each(data);
    }
}

// Answers a request that names no dungeon with the list of its kind.
template <DungeonKind kind>
void SendDungeons(World& world, Client& client, const QEND::MsgData*) {
    WordsOf(kind).list(world, *client.role);
}
void QuitDungeon(World& world, Client& client, const QEND::MsgData*);

}  // namespace sample
