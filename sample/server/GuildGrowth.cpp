// The growth of guilds: their gold and their levels, and what members learn and get there.
#include <algorithm>

#include "engine/text/Format.h"
#include "net/NetMsgDef.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Growth.h"
#include "server/GuildWords.h"
#include "server/Guilds.h"
#include "server/Quests.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr int32_t maxLevel = 5, maxSkillLevel = 5;

void SendOwnMembership(Client& client, const GuildMember& member) {
    QEND::MsgData_sUpdateMyGuildMemInfo own;
    own.Pos = static_cast<int8_t>(member.pos);
    own.Con = member.contribution;
    own.TotalCon = member.total;
    client.Send(NetMsgDef::S_GUILD_UPDATE_MY_INFO, own);
}

// Gives a player's gold to his guild, and counts it as his contribution.
void Contribute(World& world, Client& client, const QEND::MsgData_cGuildContribute& request) {
    Role& role = *client.role;
    Guild* guild = FindGuildOfRole(world, role.id);
    if (!guild || request.Count < 1 || !SpendGold(role, request.Count)) return Inform(role, NOTICE_TOO_POOR);
    guild->capital += request.Count;
    GuildMember& member = *MemberOf(*guild, role.id);
    member.contribution += request.Count;
    member.total += request.Count;
    AddNews(*guild, QEND::GUILD_EVENT_CONTRIBUTE, engine::Format("{0},{1}", role.name, request.Count));
    QEND::MsgData_sGuildContribute given;
    given.Captial = guild->capital;
    given.Contribute = request.Count;
    for (auto& resource : given.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    TellMembers(world, *guild, NetMsgDef::S_GUILD_CONTRIBUTE, given);
    SendOwnMembership(client, member);
}

GuildResult Spend(Guild& guild, double price) {
    if (guild.capital < price) return GUILD_TOO_POOR;
    guild.capital -= price;
    return GUILD_OK;
}

void LevelUp(World& world, Client& client, const QEND::MsgData_cLvUpGuild&) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLevelUpGuild reply;
    const bool may = guild && guild->level < maxLevel;
    reply.Result = may ? Spend(*guild, world.data.guildCost.raise * guild->level) : GUILD_REFUSED;
    if (reply.Result != GUILD_OK) return client.Send(NetMsgDef::S_GUILD_LEVEL_UP, reply);
    reply.Level = ++guild->level;
    AddNews(*guild, QEND::GUILD_EVENT_LEVELUP, std::to_string(guild->level));
    SendGuildUpdate(world, *guild);
    TellMembers(world, *guild, NetMsgDef::S_GUILD_LEVEL_UP, reply);
}

bool IsLesson(const World& world, int32_t group) {
    return group >= 1 && group <= std::min<std::ptrdiff_t>(guildSkills, std::ssize(world.data.guildLessons));
}

// Lets members learn a skill one level further, up to the guild's own level.
void LevelUpSkill(World& world, Client& client, const QEND::MsgData_cLvUpGuildSkill& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLvUpGuildSkill reply;
    reply.GroupId = request.GroupId;
    const bool may = guild && IsLesson(world, request.GroupId) && guild->skills[request.GroupId - 1] < guild->level;
    reply.Result = may ? Spend(*guild, world.data.guildCost.teach) : GUILD_REFUSED;
    if (reply.Result != GUILD_OK) return client.Send(NetMsgDef::S_GUILD_LEVEL_UP_SKILL, reply);
    ++guild->skills[request.GroupId - 1];
    ForEachConnectedMember(world, *guild, [&](const Role& role) { SendGuild(world, role); });
    TellMembers(world, *guild, NetMsgDef::S_GUILD_LEVEL_UP_SKILL, reply);
}

// Learns a guild's skill for a part of his contribution. It makes him stronger for good.
void LearnGuildSkill(World& world, Client& client, const QEND::MsgData_cLevelUpMyGuildSkill& request) {
    const int32_t price = world.data.guildCost.lesson;
    Role& role = *client.role;
    Guild* guild = FindGuildOfRole(world, role.id);
    QEND::MsgData_sLevelUpMyGuildSkill reply;
    reply.Id = request.GroupId;
    reply.Result = GUILD_REFUSED;
    if (guild && IsLesson(world, request.GroupId)) {
        int32_t& level = role.featureData.GetOrAdd<RoleGuildGrowth>().skills[request.GroupId - 1];
        GuildMember& member = *MemberOf(*guild, role.id);
        if (level < std::min(guild->skills[request.GroupId - 1], maxSkillLevel) && member.contribution >= price) {
            ++level;
            member.contribution -= price;
            AddAttributes(world, role, world.data.guildLessons[static_cast<size_t>(request.GroupId) - 1]);
            reply.Result = GUILD_OK;
            SendOwnMembership(client, member);
        }
    }
    client.Send(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL, reply);
}

void SendPrayers(World&, Client& client, const QEND::MsgData_cReqGetUnionPray&) {
    const auto& prayed = client.role->featureData.GetOrAdd<RoleGuildGrowth>().lastPrayerDays;
    QEND::MsgData_sGetUnionPray info;
    info.Pray1 = prayed[0] == Today();
    info.Pray2 = prayed[1] == Today();
    info.Pray3 = prayed[2] == Today();
    client.Send(NetMsgDef::S_GUILD_PRAY_INFO, info);
}

// Says one of the prayers, each of which is possible once a day.
void Pray(World& world, Client& client, const QEND::MsgData_cReqUnionPray& request) {
    Role& role = *client.role;
    QEND::MsgData_sUnionPray reply;
    reply.PrayID = request.PrayID;
    auto& days = role.featureData.GetOrAdd<RoleGuildGrowth>().lastPrayerDays;
    const auto& prayers = world.data.prayers;
    const size_t which = static_cast<size_t>(request.PrayID) - 1;
    const bool known = FindGuildOfRole(world, role.id) && which < std::min(days.size(), prayers.size());
    if (!known || days[which] == Today()) {
        reply.Result = GUILD_REFUSED;
    } else if (!SpendGold(role, prayers[which].price)) {
        reply.Result = GUILD_TOO_POOR;
    } else {
        days[which] = Today();
        GiveRewardOrMailIt(world, role, prayers[which].reward, "From your guild");
    }
    client.Send(NetMsgDef::S_GUILD_PRAY, reply);
}

template <class M>
void FillAid(M& record, const std::array<int32_t, 4>& aid) {
    record.Att = aid[0];
    record.Def = aid[1];
    record.MaxHP = aid[2];
    record.SubDef = aid[3];
}

void SendOffer(Client& client, const RoleGuildGrowth& learned) {
    QEND::MsgData_sBackAidBapInfo refined;
    FillAid(refined, learned.offeredAid);
    client.Send(NetMsgDef::S_GUILD_AID_BAP, refined);
}

// Sends the guild's aid that he has, and the offer that he has not answered yet.
void SendAid(World&, Client& client, const QEND::MsgData_cReqAidInfo&) {
    const RoleGuildGrowth& learned = client.role->featureData.GetOrAdd<RoleGuildGrowth>();
    QEND::MsgData_sBackAidInfo info;
    info.AidLevel = learned.aidLevel;
    FillAid(info, learned.aid);
    client.Send(NetMsgDef::S_GUILD_AID_INFO, info);
    if (learned.offeredAid[0] > 0) SendOffer(client, learned);
}

// Offers values by chance, which he may take or leave.
void RefineAid(World& world, Client& client, const QEND::MsgData_cReqUnionBapAid&) {
    const double price = world.data.guildCost.refineAid;
    Role& role = *client.role;
    if (!FindGuildOfRole(world, role.id) || !SpendGold(role, price)) return Inform(role, NOTICE_TOO_POOR);
    RoleGuildGrowth& learned = role.featureData.GetOrAdd<RoleGuildGrowth>();
    const int32_t best = 10 * (learned.aidLevel + 1);
    for (int32_t& value : learned.offeredAid) value = world.random.Range(1, best + 1);
    SendOffer(client, learned);
}

// `State` 1 takes the offered values, any other drops them.
void TakeAid(World& world, Client& client, const QEND::MsgData_cReqClearBapAidInfo& request) {
    Role& role = *client.role;
    RoleGuildGrowth& learned = role.featureData.GetOrAdd<RoleGuildGrowth>();
    const auto refined = std::exchange(learned.offeredAid, {});
    if (request.State == 1 && refined[0] > 0) {
        constexpr QEND::EStatType what[] = {QEND::eaAtk, QEND::eaDef, QEND::eaMaxHp, QEND::eaSubDef};
        Attributes gains;
        for (size_t i = 0; i < refined.size(); ++i) gains[what[i]] = refined[i] - learned.aid[i];
        AddAttributes(world, role, gains);
        learned.aid = refined;
    }
    SendAid(world, client, {});
}

void RaiseAid(World& world, Client& client, const QEND::MsgData_cReqAidUpLevel&) {
    Role& role = *client.role;
    RoleGuildGrowth& learned = role.featureData.GetOrAdd<RoleGuildGrowth>();
    const double price = world.data.guildCost.raiseAid * (learned.aidLevel + 1);
    GuildResult result = GUILD_OK;
    if (!FindGuildOfRole(world, role.id) || learned.aidLevel >= maxLevel)
        result = GUILD_REFUSED;
    else if (!SpendGold(role, price))
        result = GUILD_TOO_POOR;
    else
        ++learned.aidLevel;
    Reply(client, NetMsgDef::S_GUILD_AID_LEVEL_UP, result);
    SendAid(world, client, {});
}

void TakeReward(World& world, Client& client, const QEND::MsgData_cGuildReward&) {
    Role& role = *client.role;
    const Guild* guild = FindGuildOfRole(world, role.id);
    QEND::MsgData_sGuildReward reply;
    reply.result = !guild || role.featureData.GetOrAdd<RoleGuildGrowth>().lastRewardDay == Today();
    if (reply.result == 0) {
        role.featureData.GetOrAdd<RoleGuildGrowth>().lastRewardDay = Today();
        AddPrivateAttributes(role, {{QEND::eaUnbindGold, 20.0 * guild->level * role.Get(QEND::eaLevel)}});
    }
    client.Send(NetMsgDef::S_GUILD_REWARD, reply);
}

// --- Saving

using engine::Json;

Json SaveGuildGrowth(const Role& role) {
    const auto* learned = role.featureData.Find<RoleGuildGrowth>();
    const RoleGuildGrowth none;
    if (!learned) learned = &none;
    return Json::Object({{"skills", WriteNumbers(learned->skills)},
                         {"prayed", WriteNumbers(learned->lastPrayerDays)},
                         {"aid", WriteNumbers(learned->aid)},
                         {"refined", WriteNumbers(learned->offeredAid)},
                         {"aidLevel", learned->aidLevel},
                         {"rewarded", learned->lastRewardDay}});
}

void LoadGuildGrowth(World&, Role& role, const Json& json) {
    RoleGuildGrowth& learned = role.featureData.GetOrAdd<RoleGuildGrowth>();
    ReadNumbers(json.At("skills"), learned.skills);
    ReadNumbers(json.At("prayed"), learned.lastPrayerDays);
    ReadNumbers(json.At("aid"), learned.aid);
    if (const Json* refined = json.Find("refined")) ReadNumbers(*refined, learned.offeredAid);
    learned.aidLevel = ReadNumber(json, "aidLevel");
    learned.lastRewardDay = json.At("rewarded").Int();
}

constexpr Handler guildGrowthHandlers[] = {
    {NetMsgDef::C_GUILD_CONTRIBUTE, Needs::Role, Call<Contribute>},
    {NetMsgDef::C_GUILD_LEVEL_UP, Needs::Role, Call<LevelUp>},
    {NetMsgDef::C_GUILD_LEVEL_UP_SKILL, Needs::Role, Call<LevelUpSkill>},
    {NetMsgDef::C_GUILD_LEVEL_UP_MY_SKILL, Needs::Role, Call<LearnGuildSkill>},
    {NetMsgDef::C_GUILD_PRAY_INFO, Needs::Role, Call<SendPrayers>},
    {NetMsgDef::C_GUILD_PRAY, Needs::Role, Call<Pray>},
    {NetMsgDef::C_GUILD_AID_INFO, Needs::Role, Call<SendAid>},
    {NetMsgDef::C_GUILD_AID_BAP, Needs::Role, Call<RefineAid>},
    {NetMsgDef::C_GUILD_AID_BAP_OP, Needs::Role, Call<TakeAid>},
    {NetMsgDef::C_GUILD_AID_LEVEL_UP, Needs::Role, Call<RaiseAid>},
    {NetMsgDef::C_GUILD_REWARD, Needs::Role, Call<TakeReward>},
};

}  // namespace

// Both features are called "guilds" in the accounts file: this one writes the part of each role, `guilds` that of the
// world.
const Feature guildGrowth{
    .name = "guilds", .handlers = guildGrowthHandlers, .write = SaveGuildGrowth, .read = LoadGuildGrowth};

}  // namespace sample
