/*
 * Turns the stored guilds into the messages that players see: pages of guilds, the details of
 * their own or another guild, members, news and applicants. The requests reach the handlers
 * through the table of the feature, while SendGuild, SendGuildToMembers, SendGuildStats and
 * InformMembers are for other features to call after they changed a guild. One template fills in
 * the values that several messages share. Nothing here changes a guild, so callers must finish
 * their changes before they send.
 */
#include "server/GuildWords.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Guilds.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// The name is empty when no master is found, so callers need no check of their own.
std::string MasterNameOf(World& world, const Guild& guild) {
    const Role* master = FindGuildMaster(world, guild);
    return master ? master->name : "";
}

// Fills in what all messages about a guild have in common.
template <class M>
void FillGuild(World& world, const Guild& guild, M& record) {
    const auto& all = world.featureData.GetOrAdd<Guilds>().all;
    // The rank is one more than the number of richer guilds, so equals share a rank: capitals of
    // 500, 300, 300 and 100 get 1, 2, 2 and 4. It is counted anew for each message, and so is the
    // power, which looks up each member.
    record.Rank = 1 + static_cast<int32_t>(std::ranges::count_if(
                          all, [&](const Guild& other) { return other.capital > guild.capital; }));
    record.Level = guild.level;
    record.Power = PowerOf(world, guild);
    // The limit of members at the guild's level, not the number of members.
    record.ExtendNum = static_cast<int32_t>(MemberLimit(guild));
}

// --- Requests

void SendGuildMembers(World& world, Client& client, const QEND::MsgData_cQueryMyGuildMems&) {
    QEND::MsgData_sQueryMyGuildMems list;
    list.TimeNow = World::UnixTime();
    // A role without a guild still gets an answer, with an empty list.
    if (Guild* guild = FindGuildOfRole(world, client.role->id)) {
        for (const GuildMember& member : guild->members) {
            const Role* role = world.FindRole(member.id);
            // Members whose role is not found are left out, which is why the size is taken from
            // the finished list and not from the guild.
            if (!role) continue;
            // This copies a pointer, so what is written to the record below appears in the list.
            auto record = list.GuildMemList.emplace_back(engine::New<QEND::MsgData_sRespGuildMemsVo>());
            record->Gid = member.id;
            record->Name = role->name;
            record->Time = role->lastLogin;
            record->Jointime = member.joinedAt;
            record->Level = role->GetInt(QEND::eaLevel);
            record->VipLevel = role->GetInt(QEND::eaVipLevel);
            record->Contribute = member.contribution;
            record->AllContribute = member.totalContribution;
            record->Power = role->GetInt<int64_t>(QEND::eaPower);
            record->Pos = static_cast<int8_t>(member.pos);
            record->Online = role->IsOnline();
            record->Prof = role->job;
            record->MapID = role->place.map;
        }
    }
    list.Size = static_cast<int32_t>(list.GuildMemList.size());
    client.Send(NetMsgDef::S_GUILD_MEMBER_LIST, list);
}

// Sends one page of those guilds for which `fits` returns true, in the order in which they are
// stored, not by rank.
template <class F>
void SendGuildPage(World& world, Client& client, int32_t page, int32_t pageSize, F&& fits) {
    QEND::MsgData_sGuildList list;
    list.Page = page;
    int64_t index = 0;
    // Both numbers come from the player and are kept within limits: 1 to 50 guilds a page, pages 1
    // to 1000. Page 3 with 20 guilds a page starts at index 40.
    const int64_t size = std::clamp(pageSize, 1, 50), first = (std::clamp<int64_t>(page, 1, 1000) - 1) * size;
    for (const Guild& guild : world.featureData.GetOrAdd<Guilds>().all) {
        // `fits` must be asked first, so that the index counts only guilds that fit. The second
        // comparison sees the index already raised: with first 10 and size 10, indexes 10 to 19
        // pass as 11 to 20, and index 20 is skipped as 21.
        if (!fits(guild) || index++ < first || index > first + size) continue;
        auto record = list.GuildAllianceApplyList.emplace_back(engine::New<QEND::MsgData_sRespGuildVo>());
        FillGuild(world, guild, *record);
        record->GuildId = guild.id;
        record->MemeCnt = static_cast<int32_t>(guild.members.size());
        // Tells the player whether he has already applied to this guild.
        record->AppleFlag = engine::Contains(guild.applicants, client.role->id);
        record->GuildName = guild.name;
        record->GuildMasterName = MasterNameOf(world, guild);
    }
    list.Size = static_cast<uint32_t>(list.GuildAllianceApplyList.size());
    client.Send(NetMsgDef::S_GUILD_LIST, list);
}

void SendGuildList(World& world, Client& client, const QEND::MsgData_cQueryGuildList& request) {
    // A value of 0 lists all guilds, any other only those that everybody may join.
    SendGuildPage(world, client, request.Page, request.PageSize,
                  [&](const Guild& guild) { return request.OnlyAutoAgree == 0 || guild.open; });
}

void SearchGuilds(World& world, Client& client, const QEND::MsgData_cSearchGuild& request) {
    const std::string name = request.Name;
    // Results come as a single page, so matches beyond its size are not sent. The search finds the
    // text anywhere in a name, with case counting, and an empty text fits each guild.
    SendGuildPage(world, client, 1, request.PageSize,
                  [&](const Guild& guild) { return guild.name.find(name) != guild.name.npos; });
}

void SendOwnGuild(World& world, Client& client, const QEND::MsgData_cQueryMyGuildInfo&) {
    SendGuild(world, *client.role);
}

void SendOtherGuild(World& world, Client& client, const QEND::MsgData_cQueryOtherGuildInfo& request) {
    const Guild* guild = FindGuild(world, request.GuildId);
    // The id comes from the player, so the guild may not exist. He then gets a notice in place of
    // the page.
    if (!guild) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    QEND::MsgData_sQueryOtherGuildInfo info;
    FillGuild(world, *guild, info);
    info.GuildId = guild->id;
    info.MemCnt = static_cast<int32_t>(guild->members.size());
    // This message takes whole numbers, so a capital of 99.5 is sent as 99.
    info.Captial = static_cast<int64_t>(guild->capital);
    info.GuildName = guild->name;
    info.GuildMasterName = MasterNameOf(world, *guild);
    info.GuildNotice = guild->notice;
    client.Send(NetMsgDef::S_GUILD_OTHER_INFO, info);
}

void SendGuildNews(World& world, Client& client, const QEND::MsgData_cQueryMyGuildEvent&) {
    QEND::MsgData_sQueryMyGuildEvent list;
    if (const Guild* guild = FindGuildOfRole(world, client.role->id)) {
        // Oldest line first, as AddNews appends at the back.
        for (const GuildNews& news : guild->news) {
            auto record = list.GuildEventList.emplace_back(engine::New<QEND::MsgData_sRespGuildEventVo>());
            record->Id = news.kind;
            record->Time = news.time;
            record->Param = news.text;
        }
    }
    list.Size = static_cast<int32_t>(list.GuildEventList.size());
    client.Send(NetMsgDef::S_GUILD_EVENT_LIST, list);
}

void SendGuildApplicants(World& world, Client& client, const QEND::MsgData_cQueryMyGuildApplys&) {
    QEND::MsgData_sQueryMyGuildApplys list;
    if (const Guild* guild = FindGuildOfRole(world, client.role->id)) {
        for (int64_t id : guild->applicants) {
            const Role* role = world.FindRole(id);
            if (!role) continue;
            auto record = list.GuildApplysList.emplace_back(engine::New<QEND::MsgData_sRespGuildApplysVo>());
            record->Gid = id;
            record->Name = role->name;
            // For applicants only ids are stored, so this is the time of sending, not of the
            // application.
            record->Time = World::UnixTime();
            record->Level = role->GetInt(QEND::eaLevel);
            record->Power = role->GetInt<int64_t>(QEND::eaPower);
        }
    }
    list.Size = static_cast<int32_t>(list.GuildApplysList.size());
    client.Send(NetMsgDef::S_GUILD_APPLY_LIST, list);
}

constexpr Handler guildWordHandlers[] = {
    {NetMsgDef::C_GUILD_QUERY_LIST, Needs::Role, Call<SendGuildList>},
    {NetMsgDef::C_GUILD_SEARCH, Needs::Role, Call<SearchGuilds>},
    {NetMsgDef::C_GUILD_QUERY_MY_INFO, Needs::Role, Call<SendOwnGuild>},
    {NetMsgDef::C_GUILD_QUERY_OTHER_INFO, Needs::Role, Call<SendOtherGuild>},
    {NetMsgDef::C_GUILD_QUERY_MY_MEMBER, Needs::Role, Call<SendGuildMembers>},
    {NetMsgDef::C_GUILD_QUERY_MY_EVENT, Needs::Role, Call<SendGuildNews>},
    {NetMsgDef::C_GUILD_QUERY_MY_APPLYS, Needs::Role, Call<SendGuildApplicants>},
};

}  // namespace

// Has no functions for writing or reading, because these requests keep no data of their own.
const Feature guildLists{.name = "guild lists", .handlers = guildWordHandlers};

// Uses the role's client without a check, so the role must be connected. SendGuild makes sure of
// that before it calls.
void SendAlly(World& world, const Role& role, const Guild& ally) {
    QEND::MsgData_sQueryAllianceGuildInfo info;
    FillGuild(world, ally, info);
    info.MemCnt = static_cast<int32_t>(ally.members.size());
    info.GuildName = ally.name;
    role.client->Send(NetMsgDef::S_GUILD_ALLIANCE_INFO, info);
}

void SendGuild(World& world, const Role& role) {
    // Roles that do not play now have no client, so callers may pass them without asking.
    if (!role.client) return;
    QEND::MsgData_sQueryMyGuildInfo info;
    for (auto& resource : info.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    // The loop over the skills below writes through these pointers, so the records must exist
    // before it. They are made outside the condition, so the message for a role without a guild
    // has them too.
    for (auto& skill : info.GuildSkillList) skill = engine::New<QEND::MsgData_sRespGuildSkillVo>();
    if (Guild* guild = FindGuildOfRole(world, role.id)) {
        const GuildMember& own = *MemberOf(*guild, role.id);
        FillGuild(world, *guild, info);
        info.GuidId = guild->id;
        info.AllianceGuildId = guild->ally;
        info.MemCnt = static_cast<int32_t>(guild->members.size());
        info.Captial = guild->capital;
        info.Pos = static_cast<int8_t>(own.pos);
        info.Autoagree = guild->open;
        info.Contribution = own.contribution;
        info.TotalContribution = own.totalContribution;
        info.GuildName = guild->name;
        info.GuildNotice = guild->notice;
        info.GuildMasterName = MasterNameOf(world, *guild);
        info.ApplyNum = static_cast<int32_t>(guild->applicants.size());
        // The role may never have learned anything. As it is const, nothing is created for it and
        // its levels are sent as 0.
        const auto* growth = role.featureData.Find<RoleGuildGrowth>();
        for (size_t i = 0; i < guild->skills.size(); ++i) {
            // In spite of the names, the first field carries the level that the role has learned
            // and the second the level up to which the guild has opened the skill. The position in
            // the list tells which skill it is.
            info.GuildSkillList[i]->SkillId = growth ? growth->skills[i] : 0;
            info.GuildSkillList[i]->OpenFlag = guild->skills[i];
        }
    }
    role.client->Send(NetMsgDef::S_GUILD_INFO, info);
    // An ally's details follow in a second message. A guild without an ally holds 0, and new ids
    // start at 2, so the search then finds nothing.
    if (const Guild* ally = FindGuild(world, info.AllianceGuildId)) SendAlly(world, role, *ally);
}

// Builds a separate message for each member, since position, contribution and learned skills
// differ between them. SendGuildStats is the cheaper choice when only shared values changed.
void SendGuildToMembers(World& world, const Guild& guild) {
    ForEachConnectedMember(world, guild, [&](const Role& role) { SendGuild(world, role); });
}

// Builds one message and sends it to all connected members, which works because it holds nothing
// about a single member.
void SendGuildStats(World& world, const Guild& guild) {
    QEND::MsgData_sUpdateGuildInfo update;
    FillGuild(world, guild, update);
    update.GuildId = guild.id;
    update.AllianceGuildId = guild.ally;
    update.MemCnt = static_cast<int32_t>(guild.members.size());
    update.Captial = guild.capital;
    for (auto& resource : update.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    SendToMembers(world, guild, NetMsgDef::S_GUILD_UPDATE, update);
}

// Each connected member gets the same notice with the same parameters, for example a guild's name
// as NameForNotice writes it.
void InformMembers(World& world, const Guild& guild, int32_t notice, const std::string& parameters) {
    ForEachConnectedMember(world, guild, [&](const Role& role) { Inform(role, notice, parameters); });
}

}  // namespace sample
