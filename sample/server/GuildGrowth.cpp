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

// The first limit holds for a guild's level and also for the level of a role's aid, the second for
// what a role learns of each skill.
constexpr int32_t maxLevel = 5, maxSkillLevel = 5;

// Tells a player his own position and contribution. Call it after the member has been changed,
// since it sends the values as they are at that moment.
void SendOwnMembership(Client& client, const GuildMember& member) {
    QEND::MsgData_sUpdateMyGuildMemInfo own;
    own.Pos = static_cast<int8_t>(member.pos);
    own.Con = member.contribution;
    own.TotalCon = member.totalContribution;
    client.Send(NetMsgDef::S_GUILD_UPDATE_MY_INFO, own);
}

// Gives a player's gold to his guild, and counts it as his contribution.
void Contribute(World& world, Client& client, const QEND::MsgData_cGuildContribute& request) {
    Role& role = *client.role;
    Guild* guild = FindGuildOfRole(world, role.id);
    // SpendGold stands last because it takes the gold: nothing is taken from a player without a
    // guild. Counts below 1 are refused first, as a negative one would lower the guild's capital.
    if (!guild || request.Count < 1 || !SpendGold(role, request.Count)) return Inform(role, NOTICE_TOO_POOR);
    guild->capital += request.Count;
    // The guild was found through this role, so the member exists. The reference stays valid
    // because nothing below adds or removes members.
    GuildMember& member = *MemberOf(*guild, role.id);
    // Learning skills uses up the first number, while the second keeps the sum of all that he
    // gave.
    member.contribution += request.Count;
    member.totalContribution += request.Count;
    AddNews(*guild, QEND::GUILD_EVENT_CONTRIBUTE, engine::Format("{0},{1}", role.name, request.Count));
    QEND::MsgData_sGuildContribute contribution;
    contribution.Captial = guild->capital;
    contribution.Contribute = request.Count;
    // The list holds pointers, so each slot gets a record, whose values stay at their defaults.
    for (auto& resource : contribution.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_CONTRIBUTE, contribution);
    SendOwnMembership(client, member);
}

// Takes the price from the guild's capital, or leaves the capital untouched if it is too small. A
// capital equal to the price is enough and leaves 0. Callers check everything else first, because
// there is no way here to give the gold back.
GuildResult SpendGuildGold(Guild& guild, double price) {
    if (guild.capital < price) return GUILD_TOO_POOR;
    guild.capital -= price;
    return GUILD_OK;
}

// Raises the guild by one level at the cost of its own capital. A refusal goes only to the player
// who asked, a success to all connected members.
void LevelUpGuild(World& world, Client& client, const QEND::MsgData_cLvUpGuild&) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLevelUpGuild reply;
    const bool isAllowed = guild && guild->level < maxLevel;
    // The price grows with the level that the guild has before the step: if raiseGuild were 1000,
    // going from level 3 to 4 would cost 3000. The guild is dereferenced only when isAllowed
    // holds, which includes that it is not null.
    reply.Result = isAllowed ? SpendGuildGold(*guild, world.data.guildCost.raiseGuild * guild->level) : GUILD_REFUSED;
    if (reply.Result != GUILD_OK) return client.Send(NetMsgDef::S_GUILD_LEVEL_UP, reply);
    // The level must rise before the news and the statistics are made, since both read it from the
    // guild.
    reply.Level = ++guild->level;
    AddNews(*guild, QEND::GUILD_EVENT_LEVELUP, std::to_string(guild->level));
    SendGuildStats(world, *guild);
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_LEVEL_UP, reply);
}

// Groups count from 1, arrays from 0, so callers index with the group minus 1. The group must fit
// both the skill arrays and the list of lessons: with 6 lessons, groups 1 to 6 pass although there
// is room for 8 skills. Check this before using a group from a request as an index.
bool IsGuildSkill(const World& world, int32_t group) {
    return group >= 1 && group <= std::min<std::ptrdiff_t>(guildSkills, std::ssize(world.data.guildLessons));
}

// Lets members learn a skill one level further, up to the guild's own level.
void LevelUpGuildSkill(World& world, Client& client, const QEND::MsgData_cLvUpGuildSkill& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLvUpGuildSkill reply;
    reply.GroupId = request.GroupId;
    // The order of the conditions matters: the group is checked before it serves as an index. A
    // guild at level 3 can open a skill up to level 3 and must then rise itself.
    const bool isAllowed =
        guild && IsGuildSkill(world, request.GroupId) && guild->skills[request.GroupId - 1] < guild->level;
    // Unlike the price of a guild level, this one is the same at each level of the skill.
    reply.Result = isAllowed ? SpendGuildGold(*guild, world.data.guildCost.raiseSkill) : GUILD_REFUSED;
    if (reply.Result != GUILD_OK) return client.Send(NetMsgDef::S_GUILD_LEVEL_UP_SKILL, reply);
    ++guild->skills[request.GroupId - 1];
    // The whole guild is sent again, because the opened levels of the skills travel in that
    // message and not in the reply.
    SendGuildToMembers(world, *guild);
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_LEVEL_UP_SKILL, reply);
}

// Learns a guild's skill for a part of his contribution. It makes him stronger for good.
void LearnGuildSkill(World& world, Client& client, const QEND::MsgData_cLevelUpMyGuildSkill& request) {
    const int32_t price = world.data.guildCost.learnSkill;
    Role& role = *client.role;
    Guild* guild = FindGuildOfRole(world, role.id);
    QEND::MsgData_sLevelUpMyGuildSkill reply;
    reply.Id = request.GroupId;
    // Refusal is the default, so that each failed condition below ends in the same reply.
    reply.Result = GUILD_REFUSED;
    if (guild && IsGuildSkill(world, request.GroupId)) {
        // A reference into the role's saved growth, so raising it below changes what is kept.
        int32_t& level = role.featureData.GetOrAdd<RoleGuildGrowth>().skills[request.GroupId - 1];
        GuildMember& member = *MemberOf(*guild, role.id);
        // Two limits hold at once: with a guild skill opened to level 3 he stops at 3, and beyond
        // 5 he cannot go even if the guild's number is higher. The price is paid from his
        // contribution, not from his gold or the guild's capital.
        if (level < std::min(guild->skills[request.GroupId - 1], maxSkillLevel) && member.contribution >= price) {
            ++level;
            member.contribution -= price;
            // Each level adds the same attributes again, the lesson of this group. They are added
            // once at the moment of learning.
            AddAttributes(world, role, world.data.guildLessons[static_cast<size_t>(request.GroupId) - 1]);
            reply.Result = GUILD_OK;
            SendOwnMembership(client, member);
        }
    }
    client.Send(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL, reply);
}

void SendPrayers(World&, Client& client, const QEND::MsgData_cReqGetUnionPray&) {
    const auto& prayerDays = client.role->featureData.GetOrAdd<RoleGuildGrowth>().lastPrayerDays;
    QEND::MsgData_sGetUnionPray info;
    // A prayer counts as said when its stored day is today, so nothing has to be reset at the
    // change of day.
    info.Pray1 = prayerDays[0] == Today();
    info.Pray2 = prayerDays[1] == Today();
    info.Pray3 = prayerDays[2] == Today();
    client.Send(NetMsgDef::S_GUILD_PRAY_INFO, info);
}

// Says one of the prayers, each of which is possible once a day.
void Pray(World& world, Client& client, const QEND::MsgData_cReqUnionPray& request) {
    Role& role = *client.role;
    QEND::MsgData_sUnionPray reply;
    reply.PrayID = request.PrayID;
    auto& days = role.featureData.GetOrAdd<RoleGuildGrowth>().lastPrayerDays;
    const auto& prayers = world.data.prayers;
    // An id of 0 wraps around to the largest size_t and so fails the comparison with the sizes
    // below, which saves a separate check for it.
    const size_t index = static_cast<size_t>(request.PrayID) - 1;
    const bool isPossible = FindGuildOfRole(world, role.id) && index < std::min(days.size(), prayers.size());
    // The day is read only if isPossible holds, as otherwise the index may lie outside the array.
    // Asking for the day before spending keeps a second prayer from costing gold.
    if (!isPossible || days[index] == Today()) {
        reply.Result = GUILD_REFUSED;
    } else if (!SpendGold(role, prayers[index].price)) {
        reply.Result = GUILD_TOO_POOR;
    } else {
        // The day is marked only after the payment, so a player who is too poor can try again on
        // the same day.
        days[index] = Today();
        GiveRewardOrMailIt(world, role, prayers[index].reward, "From your guild");
    }
    client.Send(NetMsgDef::S_GUILD_PRAY, reply);
}

// Two messages carry the same four fields but are different types, hence the template. The order
// of the values is attack, defence, maximum health, SubDef, and the list of attributes in
// AnswerAidOffer must keep to it.
template <class M>
void FillAid(M& record, const std::array<int32_t, 4>& aid) {
    record.Att = aid[0];
    record.Def = aid[1];
    record.MaxHP = aid[2];
    record.SubDef = aid[3];
}

void SendAidOffer(Client& client, const RoleGuildGrowth& growth) {
    QEND::MsgData_sBackAidBapInfo offer;
    FillAid(offer, growth.offeredAid);
    client.Send(NetMsgDef::S_GUILD_AID_BAP, offer);
}

// Sends the guild's aid that he has, and the offer that he has not answered yet.
void SendAid(World&, Client& client, const QEND::MsgData_cReqAidInfo&) {
    const RoleGuildGrowth& growth = client.role->featureData.GetOrAdd<RoleGuildGrowth>();
    QEND::MsgData_sBackAidInfo info;
    info.AidLevel = growth.aidLevel;
    FillAid(info, growth.aid);
    client.Send(NetMsgDef::S_GUILD_AID_INFO, info);
    // The values of an offer start at 1, so a first value of 0 means that no offer is open. An
    // open offer is kept with the role and saved, so it can be shown again after he returns.
    if (growth.offeredAid[0] > 0) SendAidOffer(client, growth);
}

// Offers values by chance, which he may take or leave.
void RefineAid(World& world, Client& client, const QEND::MsgData_cReqUnionBapAid&) {
    const double price = world.data.guildCost.refineAid;
    Role& role = *client.role;
    // The guild is checked first, so that a role without one pays nothing.
    if (!FindGuildOfRole(world, role.id) || !SpendGold(role, price)) return Inform(role, NOTICE_TOO_POOR);
    RoleGuildGrowth& growth = role.featureData.GetOrAdd<RoleGuildGrowth>();
    // The bound grows with the level of his aid: 10 at level 0, 30 at level 2, 60 at level 5.
    const int32_t maxValue = 10 * (growth.aidLevel + 1);
    // A new offer overwrites one that was not answered. The values he already has stay as they are
    // until he accepts.
    for (int32_t& value : growth.offeredAid) value = world.random.Range(1, maxValue + 1);
    SendAidOffer(client, growth);
}

// `State` 1 takes the offered values, any other drops them.
void AnswerAidOffer(World& world, Client& client, const QEND::MsgData_cReqClearBapAidInfo& request) {
    Role& role = *client.role;
    RoleGuildGrowth& growth = role.featureData.GetOrAdd<RoleGuildGrowth>();
    // Takes the offer out and clears it in one step, whatever the answer is. A second answer then
    // finds zeros and changes nothing.
    const auto offered = std::exchange(growth.offeredAid, {});
    if (request.State == 1 && offered[0] > 0) {
        constexpr QEND::EStatType attributes[] = {QEND::eaAtk, QEND::eaDef, QEND::eaMaxHp, QEND::eaSubDef};
        Attributes gains;
        // The old aid is already part of his attributes, so only the difference is added. If he
        // has 12 and takes 9, the gain is -3, and accepting can make him weaker in one value while
        // it helps another.
        for (size_t i = 0; i < offered.size(); ++i) gains[attributes[i]] = offered[i] - growth.aid[i];
        AddAttributes(world, role, gains);
        // Must come after the gains are computed, which need the old values.
        growth.aid = offered;
    }
    SendAid(world, client, {});
}

void RaiseAid(World& world, Client& client, const QEND::MsgData_cReqAidUpLevel&) {
    Role& role = *client.role;
    RoleGuildGrowth& growth = role.featureData.GetOrAdd<RoleGuildGrowth>();
    // Level 0 to 1 costs the base price once, level 4 to 5 five times.
    const double price = world.data.guildCost.raiseAid * (growth.aidLevel + 1);
    GuildResult result = GUILD_OK;
    // SpendGold is reached only when the level can really rise, so a refusal costs nothing.
    if (!FindGuildOfRole(world, role.id) || growth.aidLevel >= maxLevel)
        result = GUILD_REFUSED;
    else if (!SpendGold(role, price))
        result = GUILD_TOO_POOR;
    else
        ++growth.aidLevel;
    Reply(client, NetMsgDef::S_GUILD_AID_LEVEL_UP, result);
    // Sent after success and failure alike, so the player sees the level that now holds.
    SendAid(world, client, {});
}

void GiveGuildReward(World& world, Client& client, const QEND::MsgData_cGuildReward&) {
    Role& role = *client.role;
    const Guild* guild = FindGuildOfRole(world, role.id);
    QEND::MsgData_sGuildReward reply;
    // The result is 1 for a refusal, when he has no guild or already had today's reward, and 0
    // otherwise. Below, a result of 0 therefore means that the guild is not null.
    reply.result = !guild || role.featureData.GetOrAdd<RoleGuildGrowth>().lastRewardDay == Today();
    if (reply.result == 0) {
        role.featureData.GetOrAdd<RoleGuildGrowth>().lastRewardDay = Today();
        // The gold grows with both levels: a base of 100, a guild at level 3 and a role at level
        // 20 would give 6000.
        AddPrivateAttributes(
            role, {{QEND::eaUnbindGold, world.data.guildCost.dailyGold * guild->level * role.Get(QEND::eaLevel)}});
    }
    client.Send(NetMsgDef::S_GUILD_REWARD, reply);
}

// --- Saving

using engine::Json;

// The role is const, so its growth is looked up and not created. A role without one is written
// with default values, so that the keys that LoadGuildGrowth requires are present.
Json SaveGuildGrowth(const Role& role) {
    const auto* growth = role.featureData.Find<RoleGuildGrowth>();
    const RoleGuildGrowth none;
    if (!growth) growth = &none;
    return Json::Object({{"skills", WriteNumbers(growth->skills)},
                         {"prayed", WriteNumbers(growth->lastPrayerDays)},
                         {"aid", WriteNumbers(growth->aid)},
                         {"refined", WriteNumbers(growth->offeredAid)},
                         {"aidLevel", growth->aidLevel},
                         {"rewarded", growth->lastRewardDay}});
}

void LoadGuildGrowth(World&, Role& role, const Json& json) {
    RoleGuildGrowth& growth = role.featureData.GetOrAdd<RoleGuildGrowth>();
    ReadNumbers(json.At("skills"), growth.skills);
    ReadNumbers(json.At("prayed"), growth.lastPrayerDays);
    ReadNumbers(json.At("aid"), growth.aid);
    // This key may be absent, and then the role simply has no open offer. The other keys are
    // required.
    if (const Json* refined = json.Find("refined")) ReadNumbers(*refined, growth.offeredAid);
    growth.aidLevel = ReadRequiredInt(json, "aidLevel");
    growth.lastRewardDay = json.At("rewarded").Int();
}

// The handlers use client.role without a check, so each entry has to ask for a role.
constexpr Handler guildGrowthHandlers[] = {
    {NetMsgDef::C_GUILD_CONTRIBUTE, Needs::Role, Call<Contribute>},
    {NetMsgDef::C_GUILD_LEVEL_UP, Needs::Role, Call<LevelUpGuild>},
    {NetMsgDef::C_GUILD_LEVEL_UP_SKILL, Needs::Role, Call<LevelUpGuildSkill>},
    {NetMsgDef::C_GUILD_LEVEL_UP_MY_SKILL, Needs::Role, Call<LearnGuildSkill>},
    {NetMsgDef::C_GUILD_PRAY_INFO, Needs::Role, Call<SendPrayers>},
    {NetMsgDef::C_GUILD_PRAY, Needs::Role, Call<Pray>},
    {NetMsgDef::C_GUILD_AID_INFO, Needs::Role, Call<SendAid>},
    {NetMsgDef::C_GUILD_AID_BAP, Needs::Role, Call<RefineAid>},
    {NetMsgDef::C_GUILD_AID_BAP_OP, Needs::Role, Call<AnswerAidOffer>},
    {NetMsgDef::C_GUILD_AID_LEVEL_UP, Needs::Role, Call<RaiseAid>},
    {NetMsgDef::C_GUILD_REWARD, Needs::Role, Call<GiveGuildReward>},
};

}  // namespace

// Both features are called "guilds" in the accounts file: this one writes the part of each role, `guilds` that of the
// world.
const Feature guildGrowth{
    .name = "guilds", .handlers = guildGrowthHandlers, .write = SaveGuildGrowth, .read = LoadGuildGrowth};

}  // namespace sample
