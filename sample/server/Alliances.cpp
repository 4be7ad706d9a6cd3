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

void TellAllianceApplicants(World& world, const Guild& own, Client& client) {
    QEND::MsgData_sQueryGuildAllianceApplys list;
    for (int64_t id : own.allianceApplicants) {
        const Guild* guild = FindGuild(world, id);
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
    if (guild && other == guild) return EndAlliance(world, *guild);
    QEND::MsgData_sCreateAlliance reply;
    reply.Result = GUILD_REFUSED;
    if (!guild || !other || guild->ally || other->ally) return client.Send(NetMsgDef::S_GUILD_CREATE_ALLIANCE, reply);
    if (!engine::Contains(other->allianceApplicants, guild->id)) other->allianceApplicants.push_back(guild->id);
    Inform(*client.role, NOTICE_ASKED, NameParameter(*other));
    const Role* master = MasterOf(world, *other);
    if (!master || !master->client) return;
    Inform(*master, NOTICE_ALLIANCE_WANTED, NameParameter(*guild));
    TellAllianceApplicants(world, *other, *master->client);
}

void SendAllianceApplicants(World& world, Client& client, const QEND::MsgData_cQueryGuildAllianceApplys&) {
    const Guild* own = FindGuildOfRole(world, client.role->id);
    TellAllianceApplicants(world, own ? *own : Guild(), client);
}

void VerifyAlliance(World& world, Client& client, const QEND::MsgData_cGuildAllianceVerify& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_MASTER);
    QEND::MsgData_sGuildAllianceVerify reply;
    reply.Verify = request.Verify;
    for (const auto& asked : request.GuildAllianceApplyList) {
        auto record = reply.GuildAllianceApplyList.emplace_back(engine::New<QEND::MsgData_sReqGuildAllianceApplyVo>());
        record->GuildId = asked->GuildId;
        Guild* other = FindGuild(world, asked->GuildId);
        const bool known = guild && other && std::erase(guild->allianceApplicants, asked->GuildId) > 0;
        record->Result = !known || (request.Verify == 0 && (guild->ally || other->ally));
        if (known && request.Verify != 0) {
            if (const Role* master = MasterOf(world, *other)) Inform(*master, NOTICE_REFUSES, NameParameter(*guild));
        }
        if (record->Result != 0) Inform(*client.role, NOTICE_NOT_POSSIBLE);
        if (record->Result != 0 || request.Verify != 0) continue;
        guild->ally = other->id;
        other->ally = guild->id;
        for (auto [one, ally] : {std::pair(guild, other), std::pair(other, guild)}) {
            QEND::MsgData_sCreateAlliance made;
            made.GuildId = static_cast<int32_t>(ally->id);
            TellMembers(world, *one, NetMsgDef::S_GUILD_CREATE_ALLIANCE, made);
            ForEachConnectedMember(world, *one, [&, ally = ally](const Role& role) { SendAlly(world, role, *ally); });
            InformMembers(world, *one, NOTICE_ALLIED, NameParameter(*ally));
        }
    }
    reply.Size = static_cast<int32_t>(reply.GuildAllianceApplyList.size());
    client.Send(NetMsgDef::S_GUILD_ALLIANCE_VERIFY_APPLY, reply);
}

constexpr Handler allianceHandlers[] = {
    {NetMsgDef::C_GUILD_CREATE_ALLIANCE, Needs::Role, Call<AskForAlliance>},
    {NetMsgDef::C_GUILD_QUERY_ALLIANCE_APPLYS, Needs::Role, Call<SendAllianceApplicants>},
    {NetMsgDef::C_GUILD_ALLIANCE_VERIFY, Needs::Role, Call<VerifyAlliance>},
};

}  // namespace

const Feature alliances{.name = "alliances", .handlers = allianceHandlers};

void EndAlliance(World& world, Guild& guild) {
    QEND::MsgData_sDismissGuildAlliance ended;
    for (Guild* one : {FindGuild(world, guild.ally), &guild}) {
        if (!one || one->ally == 0) continue;
        if (const Guild* ally = FindGuild(world, one->ally))
            InformMembers(world, *one, NOTICE_ALLIANCE_ENDED, NameParameter(*ally));
        ended.GuildId = static_cast<int32_t>(std::exchange(one->ally, 0));
        TellMembers(world, *one, NetMsgDef::S_GUILD_DISMISS_ALLIANCE, ended);
    }
}

}  // namespace sample
