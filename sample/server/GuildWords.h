// Tells games about guilds.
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

// Calls `each` for all members who are connected.
template <class F>
void ForEachConnectedMember(World& world, const Guild& guild, const F& each) {
    for (const GuildMember& member : guild.members) {
        const Role* role = world.FindRole(member.id);
        if (role && role->client) each(*role);
    }
}

template <class M>
void SendToMembers(World& world, const Guild& guild, QEND::MsgId<M> message, const M& body) {
    ForEachConnectedMember(world, guild, [&](const Role& role) { role.client->Send(message, body); });
}

// Tells a player's game about his guild, or that he has none.
void SendGuild(World& world, const Role& role);
// Tells the games of all members about their guild. Call this after a change that no other message names.
void SendGuildToMembers(World& world, const Guild& guild);
void SendAlly(World& world, const Role& role, const Guild& ally);
// Sends its members those values of a guild that change by themselves.
void SendGuildStats(World& world, const Guild& guild);

// Ends the alliance between this guild and its ally, and tells the members of both.
void EndAlliance(World& world, Guild& guild);

// Sends all members a notice, as `Inform` does for one player.
void InformMembers(World& world, const Guild& guild, int32_t notice, const std::string& parameters);

}  // namespace sample
