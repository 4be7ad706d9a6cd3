// What games are told of guilds.
#pragma once

#include "server/Client.h"
#include "server/GuildBook.h"

namespace sample {

template <class M>
void Reply(Client& client, QEND::MsgId<M> message, GuildResult result) {
    M reply;
    reply.Result = result;
    client.Send(message, reply);
}

// For each of its members whose game is there.
template <class F>
void ForEachPlaying(World& world, const Guild& guild, const F& each) {
    for (const GuildMember& member : guild.members) {
        const Role* role = world.FindRole(member.id);
        if (role && role->client) each(*role);
    }
}

template <class M>
void TellMembers(World& world, const Guild& guild, QEND::MsgId<M> message, const M& body) {
    ForEachPlaying(world, guild, [&](const Role& role) { role.client->Send(message, body); });
}

// His own guild, or that he has none.
void SendGuild(World& world, const Role& role);
void SendAlly(World& world, const Role& role, const Guild& ally);
// To its members: all of it that changes by itself.
void TellUpdate(World& world, const Guild& guild);

// Of this guild and its ally, whose members hear of it.
void EndAlliance(World& world, Guild& guild);

// A line for each member, as Inform has it for one.
void InformMembers(World& world, const Guild& guild, int32_t notice, const std::string& parameters);

}  // namespace sample
