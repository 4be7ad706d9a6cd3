// Alliances between two guilds.

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/GuildWords.h"
#include "server/Guilds.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

void SendAllianceApplicantList(World& world, const Guild& own, Client& client) {
    QEND::MsgData_sQueryGuildAllianceApplys list;
    for (int64_t id : own.allianceApplicants) {
        const Guild* guild = FindGuild(world, id);
        // A guild may be gone since it asked. Its id is passed over, and Size is taken from the
        // finished list so that it still fits.
        if (!guild) continue;
        auto record =
            list.GuildAllianceApplysList.emplace_back(engine::New<QEND::MsgData_sRespGuildAllianceApplysVo>());
        record->Id = id;
        record->Name = guild->name;
        record->Level = guild->level;
        record->Power = PowerOf(world, *guild);
        record->MemCnt = static_cast<int32_t>(guild->members.size());
        record->ExtendNum = static_cast<int32_t>(MemberLimit(*guild));
    }
    list.Size = static_cast<int32_t>(list.GuildAllianceApplysList.size());
    client.Send(NetMsgDef::S_GUILD_ALLIANCE_APPLY_LIST, list);
}

// A request that names the player's own guild ends its alliance.
void AskForAlliance(World& world, Client& client, const QEND::MsgData_cCreateAlliance& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_MASTER);
    Guild* other = FindGuild(world, request.GuildId);
    // Must come before the check below, which refuses every guild that has an ally and so would
    // never let one end its alliance.
    if (guild && other == guild) return EndAlliance(world, *guild);
    QEND::MsgData_sCreateAlliance reply;
    reply.Result = GUILD_REFUSED;
    // Only a refusal is answered here. A valid request just waits in the other guild's list until
    // its master decides.
    if (!guild || !other || guild->ally || other->ally) return client.Send(NetMsgDef::S_GUILD_CREATE_ALLIANCE, reply);
    // Asking again doesn't add a second entry, but the notices are sent each time.
    if (!engine::Contains(other->allianceApplicants, guild->id)) other->allianceApplicants.push_back(guild->id);
    Inform(*client.role, NOTICE_ASKED, NameForNotice(*other));
    const Role* master = FindGuildMaster(world, *other);
    // A master who isn't connected misses nothing: the request is kept, and he can query the list
    // later.
    if (!master || !master->client) return;
    Inform(*master, NOTICE_ALLIANCE_WANTED, NameForNotice(*guild));
    SendAllianceApplicantList(world, *other, *master->client);
}

void HandleAllianceApplicantsQuery(World& world, Client& client, const QEND::MsgData_cQueryGuildAllianceApplys&) {
    const Guild* own = FindGuildOfRole(world, client.role->id);
    // A player without a guild gets the list of an empty one, so his game still has an answer.
    SendAllianceApplicantList(world, own ? *own : Guild(), client);
}

void AnswerAllianceApplicants(World& world, Client& client, const QEND::MsgData_cGuildAllianceVerify& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_MASTER);
    QEND::MsgData_sGuildAllianceVerify reply;
    reply.Verify = request.Verify;
    for (const auto& asked : request.GuildAllianceApplyList) {
        auto record = reply.GuildAllianceApplyList.emplace_back(engine::New<QEND::MsgData_sReqGuildAllianceApplyVo>());
        record->GuildId = asked->GuildId;
        Guild* other = FindGuild(world, asked->GuildId);
        // Only a guild that has really asked can be answered. Its request is removed whatever the
        // answer is, even when the alliance then turns out to be impossible.
        const bool isApplicant = guild && other && std::erase(guild->allianceApplicants, asked->GuildId) > 0;
        // Verify 0 accepts and anything else refuses; Result 0 means that the answer took effect.
        // If two applicants are accepted at once, the first becomes the ally, and the second gets
        // 1 because guild->ally is already set.
        record->Result = !isApplicant || (request.Verify == 0 && (guild->ally || other->ally));
        if (isApplicant && request.Verify != 0) {
            if (const Role* master = FindGuildMaster(world, *other))
                Inform(*master, NOTICE_REFUSES, NameForNotice(*guild));
        }
        if (record->Result != 0) Inform(*client.role, NOTICE_NOT_POSSIBLE);
        if (record->Result != 0 || request.Verify != 0) continue;
        // Both sides are set together, as EndAlliance clears each side by its own field.
        guild->ally = other->id;
        other->ally = guild->id;
        for (auto [guildSide, ally] : {std::pair(guild, other), std::pair(other, guild)}) {
            QEND::MsgData_sCreateAlliance alliance;
            alliance.GuildId = static_cast<int32_t>(ally->id);
            SendToMembers(world, *guildSide, NetMsgDef::S_GUILD_CREATE_ALLIANCE, alliance);
            ForEachConnectedMember(world, *guildSide,
                                   [&, ally = ally](const Role& role) { SendAlly(world, role, *ally); });
            InformMembers(world, *guildSide, NOTICE_ALLIED, NameForNotice(*ally));
        }
    }
    reply.Size = static_cast<int32_t>(reply.GuildAllianceApplyList.size());
    client.Send(NetMsgDef::S_GUILD_ALLIANCE_VERIFY_APPLY, reply);
}

constexpr Handler allianceHandlers[] = {
    {NetMsgDef::C_GUILD_CREATE_ALLIANCE, Needs::Role, Call<AskForAlliance>},
    {NetMsgDef::C_GUILD_QUERY_ALLIANCE_APPLYS, Needs::Role, Call<HandleAllianceApplicantsQuery>},
    {NetMsgDef::C_GUILD_ALLIANCE_VERIFY, Needs::Role, Call<AnswerAllianceApplicants>},
};

}  // namespace

const Feature alliances{.name = "alliances", .handlers = allianceHandlers};

// Ends the alliance for both guilds, whichever of them asked. Does nothing for a guild without an
// ally.
void EndAlliance(World& world, Guild& guild) {
    QEND::MsgData_sDismissGuildAlliance ended;
    // Both pointers are found before the loop clears anything, so the ally is still known. If that
    // guild no longer exists, its null is passed over and this side is still freed.
    for (Guild* guildSide : {FindGuild(world, guild.ally), &guild}) {
        if (!guildSide || guildSide->ally == 0) continue;
        if (const Guild* ally = FindGuild(world, guildSide->ally))
            InformMembers(world, *guildSide, NOTICE_ALLIANCE_ENDED, NameForNotice(*ally));
        // Reads the old id and clears it in one step, after the name was needed for the notice.
        // With guilds 4 and 9, the members of 9 are told 4, then those of 4 are told 9.
        ended.GuildId = static_cast<int32_t>(std::exchange(guildSide->ally, 0));
        SendToMembers(world, *guildSide, NetMsgDef::S_GUILD_DISMISS_ALLIANCE, ended);
    }
}

}  // namespace sample
