#include "server/Guilds.h"

#include <algorithm>
#include <array>
#include <ctime>

#include "data/ChatMessage.h"
#include "data/GuildData.h"
#include "engine/text/Format.h"
#include "net/NetMsgDef.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Growth.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

enum GuildResult : int8_t { GUILD_OK = 0, GUILD_REFUSED = 1, GUILD_NAME_TAKEN = 2, GUILD_TOO_POOR = 3, GUILD_FULL = 4 };

constexpr double founding = 100, levelling = 500, learning = 200;  // gold
constexpr int32_t mostLevel = 5, groups = 8, mostSkill = 5;
constexpr size_t mostEvents = 50;
constexpr double thinksFor = 3;  // seconds that a guest takes

struct GuildMember {
    int64_t id = 0;
    int32_t pos = QEND::GUILD_POS_MEM;
    int32_t contribution = 0, total = 0;
    int64_t joined = 0;
};

struct GuildNews {
    int32_t kind = 0;
    int64_t time = 0;
    std::string text;
};

struct Guild {
    int64_t id = 0;
    std::string name, notice;
    int32_t level = 1;
    double capital = 0;
    bool open = false;  // everybody may join
    int32_t openFrom = 1;
    std::array<int32_t, groups> skills{};  // how far its members may learn
    std::vector<GuildMember> members = {};
    std::vector<int64_t> applicants = {}, allies = {};  // roles, and guilds that want an alliance
    int64_t ally = 0;
    std::vector<GuildNews> news = {};
};

struct Guilds {
    std::vector<Guild> all;
    int64_t next = 2;  // the game asks for its own by 0 and 1
};

// What a role has from its guilds.
struct Learned {
    std::array<int32_t, groups> skills{};
    std::array<int64_t, 3> prayed{};  // the days
    std::array<int32_t, 4> aid{}, refined{};
    int32_t aidLevel = 0;
    int64_t rewarded = 0;  // the day
};

struct GuestsAnswer {
    double at;
    int64_t guest, guild;
};

int64_t Today() { return World::ServerTime() / (24 * 3600); }

Guild* FindGuild(World& world, int64_t id) {
    auto& all = world.kept.Of<Guilds>().all;
    auto found = std::ranges::find(all, id, &Guild::id);
    return found == all.end() ? nullptr : &*found;
}

const Guild* GuildWith(const World& world, int64_t role) {
    const auto* guilds = world.kept.Find<Guilds>();
    if (!guilds) return nullptr;
    for (const Guild& guild : guilds->all) {
        if (std::ranges::find(guild.members, role, &GuildMember::id) != guild.members.end()) return &guild;
    }
    return nullptr;
}
Guild* GuildWith(World& world, int64_t role) {
    return const_cast<Guild*>(GuildWith(static_cast<const World&>(world), role));
}

GuildMember* MemberOf(Guild& guild, int64_t role) {
    auto found = std::ranges::find(guild.members, role, &GuildMember::id);
    return found == guild.members.end() ? nullptr : &*found;
}

size_t RoomOf(const Guild& guild) { return 20 + static_cast<size_t>(guild.level) * 10; }

std::string NameOf(const Guild& guild) {
    return engine::Format("{0},{1},{2}", int32_t{QEND::CHAT_PARAM_GUILD}, guild.id, guild.name);
}

Role* MasterRole(World& world, const Guild& guild) {
    auto master = std::ranges::find(guild.members, int32_t{QEND::GUILD_POS_MASTER}, &GuildMember::pos);
    return master == guild.members.end() ? nullptr : world.FindRole(master->id);
}

std::string MasterOf(World& world, const Guild& guild) {
    const Role* role = MasterRole(world, guild);
    return role ? role->name : "";
}

int64_t PowerOf(World& world, const Guild& guild) {
    double power = 0;
    for (const GuildMember& member : guild.members) {
        if (const Role* role = world.FindRole(member.id)) power += role->Get(QEND::eaPower);
    }
    return static_cast<int64_t>(power);
}

template <class M>
void TellMembers(World& world, const Guild& guild, QEND::MsgId<M> message, const M& body) {
    for (const GuildMember& member : guild.members) {
        const Role* role = world.FindRole(member.id);
        if (role && role->client) role->client->Send(message, body);
    }
}

void Remember(Guild& guild, int32_t kind, const std::string& text) {
    guild.news.push_back({kind, World::ServerTime(), text});
    if (guild.news.size() > mostEvents) guild.news.erase(guild.news.begin());
}

// --- What is told of a guild

// From what all messages about one have in common.
template <class M>
void Fill(World& world, const Guild& guild, M& record) {
    const auto& all = world.kept.Of<Guilds>().all;
    record.Rank = 1 + static_cast<int32_t>(std::ranges::count_if(
                          all, [&](const Guild& other) { return other.capital > guild.capital; }));
    record.Level = guild.level;
    record.Power = PowerOf(world, guild);
    record.ExtendNum = static_cast<int32_t>(RoomOf(guild));
}

void SendAlly(World& world, const Role& role, const Guild& ally) {
    QEND::MsgData_sQueryAllianceGuildInfo info;
    Fill(world, ally, info);
    info.MemCnt = static_cast<int32_t>(ally.members.size());
    info.GuildName = ally.name;
    role.client->Send(NetMsgDef::S_GUILD_ALLIANCE_INFO, info);
}

void SendGuild(World& world, const Role& role) {
    if (!role.client) return;
    QEND::MsgData_sQueryMyGuildInfo info;
    for (auto& resource : info.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    for (auto& skill : info.GuildSkillList) skill = engine::New<QEND::MsgData_sRespGuildSkillVo>();
    if (Guild* guild = GuildWith(world, role.id)) {
        const GuildMember& own = *MemberOf(*guild, role.id);
        Fill(world, *guild, info);
        info.GuidId = guild->id;
        info.AllianceGuildId = guild->ally;
        info.MemCnt = static_cast<int32_t>(guild->members.size());
        info.Captial = guild->capital;
        info.Pos = static_cast<int8_t>(own.pos);
        info.Autoagree = guild->open;
        info.Contribution = own.contribution;
        info.TotalContribution = own.total;
        info.GuildName = guild->name;
        info.GuildNotice = guild->notice;
        info.GuildMasterName = MasterOf(world, *guild);
        info.ApplyNum = static_cast<int32_t>(guild->applicants.size());
        const auto* learned = role.kept.Find<Learned>();
        for (size_t i = 0; i < guild->skills.size(); ++i) {
            info.GuildSkillList[i]->SkillId = learned ? learned->skills[i] : 0;
            info.GuildSkillList[i]->OpenFlag = guild->skills[i];
        }
    }
    role.client->Send(NetMsgDef::S_GUILD_INFO, info);
    if (const Guild* ally = FindGuild(world, info.AllianceGuildId)) SendAlly(world, role, *ally);
}

void SendMembers(World& world, Client& client, const QEND::MsgData_cQueryMyGuildMems&) {
    QEND::MsgData_sQueryMyGuildMems list;
    list.TimeNow = World::ServerTime();
    if (Guild* guild = GuildWith(world, client.role->id)) {
        for (const GuildMember& member : guild->members) {
            const Role* role = world.FindRole(member.id);
            if (!role) continue;
            auto record = list.GuildMemList.emplace_back(engine::New<QEND::MsgData_sRespGuildMemsVo>());
            record->Gid = member.id;
            record->Name = role->name;
            record->Time = role->lastLogin;
            record->Jointime = member.joined;
            record->Level = static_cast<int32_t>(role->Get(QEND::eaLevel));
            record->VipLevel = static_cast<int32_t>(role->Get(QEND::eaVipLevel));
            record->Contribute = member.contribution;
            record->AllContribute = member.total;
            record->Power = static_cast<int64_t>(role->Get(QEND::eaPower));
            record->Pos = static_cast<int8_t>(member.pos);
            record->Online = role->map != nullptr;
            record->Prof = role->job;
            record->MapID = role->place.map;
        }
    }
    list.Size = static_cast<int32_t>(list.GuildMemList.size());
    client.Send(NetMsgDef::S_GUILD_MEMBER_LIST, list);
}

template <class F>
void SendGuilds(World& world, Client& client, int32_t page, int32_t pageSize, F&& fits) {
    QEND::MsgData_sGuildList list;
    list.Page = page;
    int64_t at = 0;
    const int64_t size = std::clamp(pageSize, 1, 50), first = (std::clamp<int64_t>(page, 1, 1000) - 1) * size;
    for (const Guild& guild : world.kept.Of<Guilds>().all) {
        if (!fits(guild) || at++ < first || at > first + size) continue;
        auto record = list.GuildAllianceApplyList.emplace_back(engine::New<QEND::MsgData_sRespGuildVo>());
        Fill(world, guild, *record);
        record->GuildId = guild.id;
        record->MemeCnt = static_cast<int32_t>(guild.members.size());
        record->AppleFlag = std::ranges::find(guild.applicants, client.role->id) != guild.applicants.end();
        record->GuildName = guild.name;
        record->GuildMasterName = MasterOf(world, guild);
    }
    list.Size = static_cast<uint32_t>(list.GuildAllianceApplyList.size());
    client.Send(NetMsgDef::S_GUILD_LIST, list);
}

void List(World& world, Client& client, const QEND::MsgData_cQueryGuildList& request) {
    SendGuilds(world, client, request.Page, request.PageSize,
               [&](const Guild& guild) { return request.OnlyAutoAgree == 0 || guild.open; });
}

void Search(World& world, Client& client, const QEND::MsgData_cSearchGuild& request) {
    const std::string name = request.Name;
    SendGuilds(world, client, 1, request.PageSize,
               [&](const Guild& guild) { return guild.name.find(name) != guild.name.npos; });
}

void SendOwn(World& world, Client& client, const QEND::MsgData_cQueryMyGuildInfo&) { SendGuild(world, *client.role); }

void SendOther(World& world, Client& client, const QEND::MsgData_cQueryOtherGuildInfo& request) {
    const Guild* guild = FindGuild(world, request.GuildId);
    if (!guild) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    QEND::MsgData_sQueryOtherGuildInfo info;
    Fill(world, *guild, info);
    info.GuildId = guild->id;
    info.MemCnt = static_cast<int32_t>(guild->members.size());
    info.Captial = static_cast<int64_t>(guild->capital);
    info.GuildName = guild->name;
    info.GuildMasterName = MasterOf(world, *guild);
    info.GuildNotice = guild->notice;
    client.Send(NetMsgDef::S_GUILD_OTHER_INFO, info);
}

void SendNews(World& world, Client& client, const QEND::MsgData_cQueryMyGuildEvent&) {
    QEND::MsgData_sQueryMyGuildEvent list;
    if (const Guild* guild = GuildWith(world, client.role->id)) {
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

// All of it that changes by itself.
void TellUpdate(World& world, const Guild& guild) {
    QEND::MsgData_sUpdateGuildInfo update;
    Fill(world, guild, update);
    update.GuildId = guild.id;
    update.AllianceGuildId = guild.ally;
    update.MemCnt = static_cast<int32_t>(guild.members.size());
    update.Captial = guild.capital;
    for (auto& resource : update.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    TellMembers(world, guild, NetMsgDef::S_GUILD_UPDATE, update);
}

// --- Coming and going

// Whether this member may do what only the highest of them may.
Guild* RuledBy(World& world, const Role& role, int32_t from) {
    Guild* guild = GuildWith(world, role.id);
    return guild && MemberOf(*guild, role.id)->pos >= from ? guild : nullptr;
}

bool Join(World& world, Guild& guild, Role& role) {
    if (GuildWith(world, role.id) || guild.members.size() >= RoomOf(guild)) return false;
    guild.members.push_back({.id = role.id, .joined = World::ServerTime()});
    for (Guild& other : world.kept.Of<Guilds>().all) std::erase(other.applicants, role.id);
    Remember(guild, QEND::GUILD_EVENT_ADDMEM, role.name);
    SendGuild(world, role);
    TellUpdate(world, guild);
    return true;
}

template <class M>
void Reply(Client& client, QEND::MsgId<M> message, GuildResult result) {
    M reply;
    reply.Result = result;
    client.Send(message, reply);
}

void Create(World& world, Client& client, const QEND::MsgData_cCreateGuild& request) {
    Role& role = *client.role;
    Guild guild{.name = request.Name, .notice = request.Notice};
    auto& guilds = world.kept.Of<Guilds>();
    GuildResult result = GUILD_OK;
    if (guild.name.empty() || guild.name.find_first_of("]#,<") != guild.name.npos || GuildWith(world, role.id))
        result = GUILD_REFUSED;
    else if (std::ranges::find(guilds.all, guild.name, &Guild::name) != guilds.all.end())
        result = GUILD_NAME_TAKEN;
    else if (role.Get(QEND::eaUnbindGold) < founding)
        result = GUILD_TOO_POOR;
    if (result == GUILD_OK) {
        Earn(role, {{QEND::eaUnbindGold, -founding}});
        guild.id = guilds.next++;
        guild.members = {{.id = role.id, .pos = QEND::GUILD_POS_MASTER, .joined = World::ServerTime()}};
        guilds.all.push_back(guild);
        Announce(world, NOTICE_GUILD, NameOf(role) + "#" + NameOf(guild));
    }
    Reply(client, NetMsgDef::S_GUILD_CREATE, result);
}

void RemoveMember(World& world, Guild& guild, int64_t role) {
    std::erase_if(guild.members, [&](const GuildMember& member) { return member.id == role; });
    TellUpdate(world, guild);
}

// A master has to hand it over, or to dissolve it.
void Quit(World& world, Client& client, const QEND::MsgData_cQuitGuild&) {
    Guild* guild = GuildWith(world, client.role->id);
    const bool may = guild && MemberOf(*guild, client.role->id)->pos != QEND::GUILD_POS_MASTER;
    if (may) {
        Remember(*guild, QEND::GUILD_EVENT_DELMEM, client.role->name);
        RemoveMember(world, *guild, client.role->id);
    }
    Reply(client, NetMsgDef::S_GUILD_QUIT, may ? GUILD_OK : GUILD_REFUSED);
}

void EndAlliance(World& world, Guild& guild) {
    QEND::MsgData_sDismissGuildAlliance ended;
    for (Guild* one : {FindGuild(world, guild.ally), &guild}) {
        if (!one || one->ally == 0) continue;
        ended.GuildId = static_cast<int32_t>(std::exchange(one->ally, 0));
        TellMembers(world, *one, NetMsgDef::S_GUILD_DISMISS_ALLIANCE, ended);
    }
}

void Dismiss(World& world, Client& client, const QEND::MsgData_cDismissGuild&) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_MASTER);
    if (!guild) return Reply(client, NetMsgDef::S_GUILD_DISMISS, GUILD_REFUSED);
    EndAlliance(world, *guild);
    TellMembers(world, *guild, NetMsgDef::S_GUILD_DISMISS, QEND::MsgData_sDismissGuild());
    const int64_t id = guild->id;
    std::erase_if(world.kept.Of<Guilds>().all, [&](const Guild& one) { return one.id == id; });
}

void TellApplicants(World& world, const Guild& guild) {
    QEND::MsgData_sGuildReplyCountTip tip;
    tip.ReplyNum = static_cast<int32_t>(guild.applicants.size());
    TellMembers(world, guild, NetMsgDef::S_GUILD_APPLY_NUM, tip);
}

void Apply(World& world, Client& client, const QEND::MsgData_cApplyGuild& request) {
    Role& role = *client.role;
    Guild* guild = FindGuild(world, request.GuildId);
    if (!guild || GuildWith(world, role.id)) return Inform(role, NOTICE_NOT_POSSIBLE);
    QEND::MsgData_sApplyGuild reply;
    reply.GuildId = guild->id;
    reply.Apply = static_cast<int8_t>(request.Apply != 0);
    std::erase(guild->applicants, role.id);
    const bool joins = request.Apply != 0 && guild->open && role.Get(QEND::eaLevel) >= guild->openFrom;
    if (!(joins && Join(world, *guild, role)) && request.Apply != 0 && guild->applicants.size() < 100) {
        guild->applicants.push_back(role.id);
        reply.ApplyFlag = 1;
    }
    client.Send(NetMsgDef::S_GUILD_APPLY, reply);
    TellApplicants(world, *guild);
}

void SendApplicants(World& world, Client& client, const QEND::MsgData_cQueryMyGuildApplys&) {
    QEND::MsgData_sQueryMyGuildApplys list;
    if (const Guild* guild = GuildWith(world, client.role->id)) {
        for (int64_t id : guild->applicants) {
            const Role* role = world.FindRole(id);
            if (!role) continue;
            auto record = list.GuildApplysList.emplace_back(engine::New<QEND::MsgData_sRespGuildApplysVo>());
            record->Gid = id;
            record->Name = role->name;
            record->Time = World::ServerTime();
            record->Level = static_cast<int32_t>(role->Get(QEND::eaLevel));
            record->Power = static_cast<int64_t>(role->Get(QEND::eaPower));
        }
    }
    list.Size = static_cast<int32_t>(list.GuildApplysList.size());
    client.Send(NetMsgDef::S_GUILD_APPLY_LIST, list);
}

// 0 takes them in.
void Verify(World& world, Client& client, const QEND::MsgData_cVerifyGuildApply& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_ELDER);
    QEND::MsgData_sVerifyGuildApply reply;
    reply.Verify = request.Verify;
    for (const auto& asked : request.GuildApplyList) {
        auto record = reply.GuildApplyList.emplace_back(engine::New<QEND::MsgData_sRespGuildApplyVo>());
        record->MemGid = asked->MemGid;
        Role* role = world.FindRole(asked->MemGid);
        const bool known = guild && role && std::erase(guild->applicants, asked->MemGid) > 0;
        record->Result = !known || (request.Verify == 0 && !Join(world, *guild, *role));
        if (known && request.Verify != 0) Inform(*role, NOTICE_REFUSES, NameOf(*guild));
    }
    reply.Size = static_cast<int32_t>(reply.GuildApplyList.size());
    client.Send(NetMsgDef::S_GUILD_VERIFY_APPLY, reply);
}

void Invite(World& world, Client& client, const QEND::MsgData_cInviteToGuild& request) {
    const Guild* guild = GuildWith(world, client.role->id);
    Role* role = world.FindRole(request.RoleId);
    if (!guild || !role || !role->map || (!role->client && !role->isGuest) || GuildWith(world, role->id))
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    if (role->isGuest) {
        world.kept.Of<std::vector<GuestsAnswer>>().push_back({world.now + thinksFor, role->id, guild->id});
        return;
    }
    role->kept.Of<std::map<int64_t, int64_t>>()[client.role->id] = guild->id;
    QEND::MsgData_sNotifyBeInvitedGuild question;
    question.Name = client.role->name;
    question.InviterId = client.role->id;
    question.GuildName = guild->name;
    role->client->Send(NetMsgDef::S_GUILD_BE_INVITED, question);
}

// 0 accepts.
void AnswerInvitation(World& world, Client& client, const QEND::MsgData_cInviteToGuildResult& request) {
    Role& role = *client.role;
    auto invitation = role.kept.Of<std::map<int64_t, int64_t>>().extract(request.InviterId);
    Guild* guild = invitation ? FindGuild(world, invitation.mapped()) : nullptr;
    if (request.Result != 0) {
        const Role* inviter = guild ? world.FindRole(request.InviterId) : nullptr;
        if (inviter) Inform(*inviter, NOTICE_REFUSES, NameOf(role));
    } else if (!guild || !Join(world, *guild, role)) {
        Inform(role, NOTICE_NOT_POSSIBLE);
    }
}

void Kick(World& world, Client& client, const QEND::MsgData_cKickGuildMem& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    const GuildMember* member = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sKickGuildMemeber reply;
    reply.MemGid = request.MemGid;
    if (!member || member->pos >= MemberOf(*guild, client.role->id)->pos) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_KICK_MEMBER, reply);
    }
    TellMembers(world, *guild, NetMsgDef::S_GUILD_KICK_MEMBER, reply);
    const Role* role = world.FindRole(request.MemGid);
    Remember(*guild, QEND::GUILD_EVENT_KICK, role ? role->name : "");
    RemoveMember(world, *guild, request.MemGid);
}

// Below his own.
void ChangePos(World& world, Client& client, const QEND::MsgData_cChangeGuildPos& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    GuildMember* member = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sChangeGuildPos reply;
    reply.MemGid = request.MemGid;
    reply.Pos = static_cast<int8_t>(request.Pos);
    const int32_t own = guild ? MemberOf(*guild, client.role->id)->pos : 0;
    if (!member || member->pos >= own || request.Pos < QEND::GUILD_POS_MEM || request.Pos >= own) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_CHANGE_POS, reply);
    }
    member->pos = request.Pos;
    TellMembers(world, *guild, NetMsgDef::S_GUILD_CHANGE_POS, reply);
}

void ChangeLeader(World& world, Client& client, const QEND::MsgData_cChangeLeader& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_MASTER);
    GuildMember* heir = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sChangeLeader reply;
    reply.OldId = client.role->id;
    reply.NewId = request.MemGid;
    reply.Pos = QEND::GUILD_POS_MEM;
    if (!heir || heir->id == client.role->id) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_CHANGE_LEADER, reply);
    }
    MemberOf(*guild, client.role->id)->pos = QEND::GUILD_POS_MEM;
    heir->pos = QEND::GUILD_POS_MASTER;
    TellMembers(world, *guild, NetMsgDef::S_GUILD_CHANGE_LEADER, reply);
    QEND::MsgData_sUpdateGuildMasterName name;
    name.GuildMasterName = MasterOf(world, *guild);
    TellMembers(world, *guild, NetMsgDef::S_GUILD_UPDATE_MASTER, name);
}

void ChangeNotice(World& world, Client& client, const QEND::MsgData_cChangeGuildNotice& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    if (!guild) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    guild->notice = request.Notice;
    QEND::MsgData_sUpdateGuildNotice notice;
    notice.GuildNotice = guild->notice;
    TellMembers(world, *guild, NetMsgDef::S_GUILD_UPDATE_NOTICE, notice);
}

void SetOpen(World& world, Client& client, const QEND::MsgData_cSetAutoVerify& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    if (!guild) {
        Inform(*client.role, NOTICE_NOT_POSSIBLE);
        return SendGuild(world, *client.role);  // his game has it changed already
    }
    guild->open = request.Auto != 0;
    guild->openFrom = request.Level;
}

// --- What it owns and can do

// Gold becomes the guild's, and counts for who gives it.
void Contribute(World& world, Client& client, const QEND::MsgData_cGuildContribute& request) {
    Role& role = *client.role;
    Guild* guild = GuildWith(world, role.id);
    if (!guild || request.Count < 1 || role.Get(QEND::eaUnbindGold) < request.Count)
        return Inform(role, NOTICE_TOO_POOR);
    Earn(role, {{QEND::eaUnbindGold, -request.Count}});
    guild->capital += request.Count;
    GuildMember& member = *MemberOf(*guild, role.id);
    member.contribution += request.Count;
    member.total += request.Count;
    Remember(*guild, QEND::GUILD_EVENT_CONTRIBUTE, engine::Format("{0},{1}", role.name, request.Count));
    QEND::MsgData_sGuildContribute given;
    given.Captial = guild->capital;
    given.Contribute = request.Count;
    for (auto& resource : given.GuildResList) resource = engine::New<QEND::MsgData_sRespGuildResVo>();
    TellMembers(world, *guild, NetMsgDef::S_GUILD_CONTRIBUTE, given);
    QEND::MsgData_sUpdateMyGuildMemInfo own;
    own.Pos = static_cast<int8_t>(member.pos);
    own.Con = member.contribution;
    own.TotalCon = member.total;
    client.Send(NetMsgDef::S_GUILD_UPDATE_MY_INFO, own);
}

GuildResult Pay(Guild* guild, double price) {
    if (!guild) return GUILD_REFUSED;
    if (guild->capital < price) return GUILD_TOO_POOR;
    guild->capital -= price;
    return GUILD_OK;
}

void LevelUp(World& world, Client& client, const QEND::MsgData_cLvUpGuild&) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLevelUpGuild reply;
    reply.Result =
        guild && guild->level >= mostLevel ? GUILD_REFUSED : Pay(guild, levelling * (guild ? guild->level : 1));
    if (reply.Result == GUILD_OK) {
        reply.Level = ++guild->level;
        Remember(*guild, QEND::GUILD_EVENT_LEVELUP, std::to_string(guild->level));
        TellUpdate(world, *guild);
    }
    client.Send(NetMsgDef::S_GUILD_LEVEL_UP, reply);
}

// How far its members may learn depends on its own level.
void LevelUpSkill(World& world, Client& client, const QEND::MsgData_cLvUpGuildSkill& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    QEND::MsgData_sLvUpGuildSkill reply;
    reply.GroupId = request.GroupId;
    const bool may =
        guild && request.GroupId >= 1 && request.GroupId <= groups && guild->skills[request.GroupId - 1] < guild->level;
    reply.Result = may ? Pay(guild, learning) : GUILD_REFUSED;
    if (reply.Result == GUILD_OK) ++guild->skills[request.GroupId - 1];
    client.Send(NetMsgDef::S_GUILD_LEVEL_UP_SKILL, reply);
    if (reply.Result == GUILD_OK) {
        for (const GuildMember& member : guild->members) {
            if (const Role* role = world.FindRole(member.id)) SendGuild(world, *role);
        }
    }
}

// For what he has given; it makes him stronger for good.
void LearnSkill(World& world, Client& client, const QEND::MsgData_cLevelUpMyGuildSkill& request) {
    constexpr std::pair<QEND::EStatType, double> gains[groups] = {
        {QEND::eaAtk, 2},   {QEND::eaDef, 2}, {QEND::eaMaxHp, 30}, {QEND::eaHit, 1},
        {QEND::eaDodge, 1}, {QEND::eaCri, 1}, {QEND::eaAtk, 3},    {QEND::eaMaxHp, 50}};
    constexpr int32_t price = 50;
    Role& role = *client.role;
    Guild* guild = GuildWith(world, role.id);
    QEND::MsgData_sLevelUpMyGuildSkill reply;
    reply.Id = request.GroupId;
    reply.Result = GUILD_REFUSED;
    if (guild && request.GroupId >= 1 && request.GroupId <= groups) {
        int32_t& level = role.kept.Of<Learned>().skills[request.GroupId - 1];
        GuildMember& member = *MemberOf(*guild, role.id);
        if (level < std::min(guild->skills[request.GroupId - 1], mostSkill) && member.contribution >= price) {
            ++level;
            member.contribution -= price;
            Grow(world, role, {{gains[request.GroupId - 1].first, gains[request.GroupId - 1].second}});
            reply.Result = GUILD_OK;
        }
    }
    client.Send(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL, reply);
}

void SendPrayers(World&, Client& client, const QEND::MsgData_cReqGetUnionPray&) {
    const auto& prayed = client.role->kept.Of<Learned>().prayed;
    QEND::MsgData_sGetUnionPray info;
    info.Pray1 = prayed[0] == Today();
    info.Pray2 = prayed[1] == Today();
    info.Pray3 = prayed[2] == Today();
    client.Send(NetMsgDef::S_GUILD_PRAY_INFO, info);
}

// Once a day each; the dearer ones give more.
void Pray(World& world, Client& client, const QEND::MsgData_cReqUnionPray& request) {
    constexpr double experience[] = {20, 60, 150}, price[] = {0, 30, 100};
    Role& role = *client.role;
    QEND::MsgData_sUnionPray reply;
    reply.PrayID = request.PrayID;
    const bool known = GuildWith(world, role.id) && request.PrayID >= 1 && request.PrayID <= 3;
    const int32_t which = known ? request.PrayID - 1 : 0;
    int64_t& day = role.kept.Of<Learned>().prayed[which];
    if (!known || day == Today())
        reply.Result = GUILD_REFUSED;
    else if (role.Get(QEND::eaUnbindGold) < price[which])
        reply.Result = GUILD_TOO_POOR;
    if (reply.Result == GUILD_OK) {
        day = Today();
        Earn(role, {{QEND::eaUnbindGold, -price[which]}});
        GainExperience(world, role, experience[which]);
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

void SendAid(World&, Client& client, const QEND::MsgData_cReqAidInfo&) {
    const Learned& learned = client.role->kept.Of<Learned>();
    QEND::MsgData_sBackAidInfo info;
    info.AidLevel = learned.aidLevel;
    FillAid(info, learned.aid);
    client.Send(NetMsgDef::S_GUILD_AID_INFO, info);
}

// Values by chance, which he may take or leave.
void RefineAid(World& world, Client& client, const QEND::MsgData_cReqUnionBapAid&) {
    constexpr double price = 20;
    Role& role = *client.role;
    if (!GuildWith(world, role.id) || role.Get(QEND::eaUnbindGold) < price) return Inform(role, NOTICE_TOO_POOR);
    Earn(role, {{QEND::eaUnbindGold, -price}});
    Learned& learned = role.kept.Of<Learned>();
    const int32_t best = 10 * (learned.aidLevel + 1);
    for (int32_t& value : learned.refined) value = world.random.Range(1, best + 1);
    QEND::MsgData_sBackAidBapInfo refined;
    FillAid(refined, learned.refined);
    client.Send(NetMsgDef::S_GUILD_AID_BAP, refined);
}

// 1 takes them.
void TakeAid(World& world, Client& client, const QEND::MsgData_cReqClearBapAidInfo& request) {
    Role& role = *client.role;
    Learned& learned = role.kept.Of<Learned>();
    const auto refined = std::exchange(learned.refined, {});
    if (request.State == 1 && refined[0] > 0) {
        constexpr QEND::EStatType what[] = {QEND::eaAtk, QEND::eaDef, QEND::eaMaxHp, QEND::eaSubDef};
        Attributes gains;
        for (size_t i = 0; i < refined.size(); ++i) gains[what[i]] = refined[i] - learned.aid[i];
        Grow(world, role, gains);
        learned.aid = refined;
    }
    SendAid(world, client, {});
}

void RaiseAid(World& world, Client& client, const QEND::MsgData_cReqAidUpLevel&) {
    Role& role = *client.role;
    Learned& learned = role.kept.Of<Learned>();
    const double price = 100 * (learned.aidLevel + 1);
    GuildResult result = !GuildWith(world, role.id) || learned.aidLevel >= mostLevel ? GUILD_REFUSED
                         : role.Get(QEND::eaUnbindGold) < price                      ? GUILD_TOO_POOR
                                                                                     : GUILD_OK;
    if (result == GUILD_OK) {
        Earn(role, {{QEND::eaUnbindGold, -price}});
        ++learned.aidLevel;
    }
    Reply(client, NetMsgDef::S_GUILD_AID_LEVEL_UP, result);
    SendAid(world, client, {});
}

void TakeReward(World& world, Client& client, const QEND::MsgData_cGuildReward&) {
    Role& role = *client.role;
    const Guild* guild = GuildWith(world, role.id);
    QEND::MsgData_sGuildReward reply;
    reply.result = !guild || role.kept.Of<Learned>().rewarded == Today();
    if (reply.result == 0) {
        role.kept.Of<Learned>().rewarded = Today();
        Earn(role, {{QEND::eaUnbindGold, 20.0 * guild->level}});
    }
    client.Send(NetMsgDef::S_GUILD_REWARD, reply);
}

// --- Alliances

void TellAllianceApplicants(World& world, const Guild& own, Client& client) {
    QEND::MsgData_sQueryGuildAllianceApplys list;
    for (int64_t id : own.allies) {
        const Guild* guild = FindGuild(world, id);
        if (!guild) continue;
        auto record =
            list.GuildAllianceApplysList.emplace_back(engine::New<QEND::MsgData_sRespGuildAllianceApplysVo>());
        record->Id = id;
        record->Name = guild->name;
        record->Level = guild->level;
        record->Power = PowerOf(world, *guild);
        record->MemCnt = static_cast<int32_t>(guild->members.size());
        record->ExtendNum = static_cast<int32_t>(RoomOf(*guild));
    }
    list.Size = static_cast<int32_t>(list.GuildAllianceApplysList.size());
    client.Send(NetMsgDef::S_GUILD_ALLIANCE_APPLY_LIST, list);
}

// His own guild's number ends the one that it has.
void AskForAlliance(World& world, Client& client, const QEND::MsgData_cCreateAlliance& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_MASTER);
    Guild* other = FindGuild(world, request.GuildId);
    if (guild && other == guild) return EndAlliance(world, *guild);
    QEND::MsgData_sCreateAlliance reply;
    reply.Result = GUILD_REFUSED;
    if (!guild || !other || guild->ally || other->ally) return client.Send(NetMsgDef::S_GUILD_CREATE_ALLIANCE, reply);
    if (std::ranges::find(other->allies, guild->id) == other->allies.end()) other->allies.push_back(guild->id);
    Inform(*client.role, NOTICE_ALLIANCE_ASKED, NameOf(*other));
    const Role* master = MasterRole(world, *other);
    if (!master || !master->client) return;
    Inform(*master, NOTICE_ALLIANCE_WANTED, NameOf(*guild));
    TellAllianceApplicants(world, *other, *master->client);
}

void SendAllianceApplicants(World& world, Client& client, const QEND::MsgData_cQueryGuildAllianceApplys&) {
    const Guild* own = GuildWith(world, client.role->id);
    TellAllianceApplicants(world, own ? *own : Guild(), client);
}

void VerifyAlliance(World& world, Client& client, const QEND::MsgData_cGuildAllianceVerify& request) {
    Guild* guild = RuledBy(world, *client.role, QEND::GUILD_POS_MASTER);
    QEND::MsgData_sGuildAllianceVerify reply;
    reply.Verify = request.Verify;
    for (const auto& asked : request.GuildAllianceApplyList) {
        auto record = reply.GuildAllianceApplyList.emplace_back(engine::New<QEND::MsgData_sReqGuildAllianceApplyVo>());
        record->GuildId = asked->GuildId;
        Guild* other = FindGuild(world, asked->GuildId);
        const bool known = guild && other && std::erase(guild->allies, asked->GuildId) > 0;
        record->Result = !known || (request.Verify == 0 && (guild->ally || other->ally));
        if (known && request.Verify != 0) {
            if (const Role* master = MasterRole(world, *other)) Inform(*master, NOTICE_REFUSES, NameOf(*guild));
        }
        if (record->Result != 0 || request.Verify != 0) continue;
        guild->ally = other->id;
        other->ally = guild->id;
        for (auto [one, ally] : {std::pair(guild, other), std::pair(other, guild)}) {
            QEND::MsgData_sCreateAlliance made;
            made.GuildId = static_cast<int32_t>(ally->id);
            TellMembers(world, *one, NetMsgDef::S_GUILD_CREATE_ALLIANCE, made);
            for (const GuildMember& member : one->members) {
                const Role* role = world.FindRole(member.id);
                if (role && role->client) SendAlly(world, *role, *ally);
            }
        }
    }
    reply.Size = static_cast<int32_t>(reply.GuildAllianceApplyList.size());
    client.Send(NetMsgDef::S_GUILD_ALLIANCE_VERIFY_APPLY, reply);
}

// --- From one run to the next

void Enter(World& world, Role& role) { SendGuild(world, role); }

void Step(World& world) {
    std::erase_if(world.kept.Of<std::vector<GuestsAnswer>>(), [&](const GuestsAnswer& answer) {
        if (world.now < answer.at) return false;
        Guild* guild = FindGuild(world, answer.guild);
        Role* guest = world.FindRole(answer.guest);
        if (guild && guest && Join(world, *guild, *guest)) Say(world, *guest, "I am with " + guild->name + " now!");
        return true;
    });
}

using engine::Json;

template <class List>
Json NumbersOf(const List& list) {
    Json json = Json::Array();
    for (auto number : list) json.Add(number);
    return json;
}
template <class List>
void ReadNumbers(const Json& json, List& list) {
    for (size_t i = 0; i < std::min(list.size(), json.Items().size()); ++i)
        list[i] = static_cast<typename List::value_type>(json.Items()[i].Int());
}

Json Write(const Role& role) {
    const auto* learned = role.kept.Find<Learned>();
    const Learned none;
    if (!learned) learned = &none;
    return Json::Object({{"skills", NumbersOf(learned->skills)},
                         {"prayed", NumbersOf(learned->prayed)},
                         {"aid", NumbersOf(learned->aid)},
                         {"aidLevel", learned->aidLevel},
                         {"rewarded", learned->rewarded}});
}

void Read(World&, Role& role, const Json& json) {
    Learned& learned = role.kept.Of<Learned>();
    ReadNumbers(json.At("skills"), learned.skills);
    ReadNumbers(json.At("prayed"), learned.prayed);
    ReadNumbers(json.At("aid"), learned.aid);
    learned.aidLevel = static_cast<int32_t>(json.At("aidLevel").Int());
    learned.rewarded = json.At("rewarded").Int();
}

Json WriteWorld(const World& world) {
    Json list = Json::Array();
    const auto* guilds = world.kept.Find<Guilds>();
    for (const Guild& guild : guilds ? guilds->all : std::vector<Guild>()) {
        Json members = Json::Array(), news = Json::Array();
        for (const GuildMember& member : guild.members)
            members.Add(Json::Array({member.id, member.pos, member.contribution, member.total, member.joined}));
        for (const GuildNews& one : guild.news) news.Add(Json::Array({one.kind, one.time, one.text}));
        list.Add(Json::Object({{"id", guild.id},
                               {"name", guild.name},
                               {"notice", guild.notice},
                               {"level", guild.level},
                               {"capital", guild.capital},
                               {"open", guild.open},
                               {"openFrom", guild.openFrom},
                               {"skills", NumbersOf(guild.skills)},
                               {"members", members},
                               {"applicants", NumbersOf(guild.applicants)},
                               {"allies", NumbersOf(guild.allies)},
                               {"ally", guild.ally},
                               {"news", news}}));
    }
    return list;
}

void ReadWorld(World& world, const Json& json) {
    auto& guilds = world.kept.Of<Guilds>();
    for (const Json& entry : json.Items()) {
        Guild guild{.id = entry.At("id").Int(), .name = entry.At("name").Text(), .notice = entry.At("notice").Text()};
        guild.level = static_cast<int32_t>(entry.At("level").Int());
        guild.capital = entry.At("capital").Number();
        guild.open = entry.At("open").Bool();
        guild.openFrom = static_cast<int32_t>(entry.At("openFrom").Int());
        ReadNumbers(entry.At("skills"), guild.skills);
        guild.ally = entry.At("ally").Int();
        for (const Json& member : entry.At("members").Items()) {
            auto number = [&](size_t i) { return member.Items().at(i).Int(); };
            guild.members.push_back({number(0), static_cast<int32_t>(number(1)), static_cast<int32_t>(number(2)),
                                     static_cast<int32_t>(number(3)), number(4)});
        }
        for (const Json& id : entry.At("applicants").Items()) guild.applicants.push_back(id.Int());
        for (const Json& id : entry.At("allies").Items()) guild.allies.push_back(id.Int());
        for (const Json& one : entry.At("news").Items())
            guild.news.push_back(
                {static_cast<int32_t>(one.Items().at(0).Int()), one.Items().at(1).Int(), one.Items().at(2).Text()});
        guilds.next = std::max(guilds.next, guild.id + 1);
        guilds.all.push_back(std::move(guild));
    }
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_GUILD_QUERY_LIST, Needs::Role, Call<List>},
    {NetMsgDef::C_GUILD_SEARCH, Needs::Role, Call<Search>},
    {NetMsgDef::C_GUILD_QUERY_MY_INFO, Needs::Role, Call<SendOwn>},
    {NetMsgDef::C_GUILD_QUERY_OTHER_INFO, Needs::Role, Call<SendOther>},
    {NetMsgDef::C_GUILD_QUERY_MY_MEMBER, Needs::Role, Call<SendMembers>},
    {NetMsgDef::C_GUILD_QUERY_MY_EVENT, Needs::Role, Call<SendNews>},
    {NetMsgDef::C_GUILD_CREATE, Needs::Role, Call<Create>},
    {NetMsgDef::C_GUILD_QUIT, Needs::Role, Call<Quit>},
    {NetMsgDef::C_GUILD_DISMISS, Needs::Role, Call<Dismiss>},
    {NetMsgDef::C_GUILD_LEVEL_UP, Needs::Role, Call<LevelUp>},
    {NetMsgDef::C_GUILD_LEVEL_UP_SKILL, Needs::Role, Call<LevelUpSkill>},
    {NetMsgDef::C_GUILD_CHANGE_POS, Needs::Role, Call<ChangePos>},
    {NetMsgDef::C_GUILD_CHANGE_NOTICE, Needs::Role, Call<ChangeNotice>},
    {NetMsgDef::C_GUILD_VERIFY_APPLY, Needs::Role, Call<Verify>},
    {NetMsgDef::C_GUILD_KICK_MEMEBER, Needs::Role, Call<Kick>},
    {NetMsgDef::C_GUILD_APPLY, Needs::Role, Call<Apply>},
    {NetMsgDef::C_GUILD_INVITE, Needs::Role, Call<Invite>},
    {NetMsgDef::C_GUILD_INVITE_RES, Needs::Role, Call<AnswerInvitation>},
    {NetMsgDef::C_GUILD_SET_AUTO_VERIFY, Needs::Role, Call<SetOpen>},
    {NetMsgDef::C_GUILD_QUERY_MY_APPLYS, Needs::Role, Call<SendApplicants>},
    {NetMsgDef::C_GUILD_CHANGE_LEADER, Needs::Role, Call<ChangeLeader>},
    {NetMsgDef::C_GUILD_CONTRIBUTE, Needs::Role, Call<Contribute>},
    {NetMsgDef::C_GUILD_LEVEL_UP_MY_SKILL, Needs::Role, Call<LearnSkill>},
    {NetMsgDef::C_GUILD_CREATE_ALLIANCE, Needs::Role, Call<AskForAlliance>},
    {NetMsgDef::C_GUILD_QUERY_ALLIANCE_APPLYS, Needs::Role, Call<SendAllianceApplicants>},
    {NetMsgDef::C_GUILD_ALLIANCE_VERIFY, Needs::Role, Call<VerifyAlliance>},
    {NetMsgDef::C_GUILD_AID_INFO, Needs::Role, Call<SendAid>},
    {NetMsgDef::C_GUILD_AID_BAP, Needs::Role, Call<RefineAid>},
    {NetMsgDef::C_GUILD_AID_BAP_OP, Needs::Role, Call<TakeAid>},
    {NetMsgDef::C_GUILD_AID_LEVEL_UP, Needs::Role, Call<RaiseAid>},
    {NetMsgDef::C_GUILD_PRAY_INFO, Needs::Role, Call<SendPrayers>},
    {NetMsgDef::C_GUILD_PRAY, Needs::Role, Call<Pray>},
    {NetMsgDef::C_GUILD_REWARD, Needs::Role, Call<TakeReward>},
};

}  // namespace

const Feature guilds{.name = "guilds",
                     .handlers = handlers,
                     .enter = Enter,
                     .resume = Enter,
                     .step = Step,
                     .write = Write,
                     .read = Read,
                     .writeWorld = WriteWorld,
                     .readWorld = ReadWorld};

int64_t GuildOf(const World& world, const Role& role) {
    const Guild* guild = GuildWith(world, role.id);
    return guild ? guild->id : 0;
}

std::string GuildNameOf(const World& world, const Role& role) {
    const Guild* guild = GuildWith(world, role.id);
    return guild ? guild->name : "";
}

}  // namespace sample
