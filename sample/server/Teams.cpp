#include "server/Teams.h"

#include <algorithm>
#include <set>

#include "net/NetMsgDef.h"
#include "net/msg/Team.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Dungeons.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Guilds.h"
#include "server/Maps.h"
#include "server/View.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr size_t mostMembers = 4;
constexpr float nearby = 20;
constexpr int32_t accepts = 1;  // Operate, and Reply
constexpr int32_t noTarget = 1000;
constexpr double waitsFor = 20;  // seconds, for everybody's answer

// A team has the number of its leader.
struct Team {
    int32_t target = noTarget, power = 0, glory = 0;
    bool open = false;  // whoever asks is in
    std::set<int64_t> applies = {};
    Departure departure = {};  // what it is asked about; map 0 without a question
    double until = 0;
    std::map<int64_t, int32_t> ready = {};  // 0 has not answered, 1 comes along
};
using Teams = std::map<int64_t, Team>;

// Whose invitations he has not answered yet, and which guests need not ask him again.
struct Invitations {
    std::set<int64_t> open, refused;
};

// What the others have been told of him.
struct Told {
    int32_t map = 0, level = 0, dress = 0, weapon = 0;
    bool online = false;
    bool operator==(const Told&) const = default;
};
struct ToldHealth {
    double now = 0, most = 0, power = 0;
    bool operator==(const ToldHealth&) const = default;
};

// Somebody who looks for mates.
struct Search {
    int64_t role;
    double since;
};
using Searches = std::vector<Search>;
constexpr double looksForPlayers = 8;  // seconds; then guests come along, too

std::vector<Role*> MembersOf(World& world, int64_t team) {
    std::vector<Role*> members;
    if (team) {
        world.ForEachRole([&](Role& role) {
            if (role.team == team) members.push_back(&role);
        });
    }
    return members;
}

template <class M>
void TellTeam(World& world, int64_t team, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    for (const Role* member : MembersOf(world, team)) {
        if (member->client && member != except) member->client->Send(message, body);
    }
}

bool IsOnline(const Role& role) { return role.map && (role.client || role.isGuest); }

// What a list, the notice of a new member and that of a change tell in the same words.
template <class T>
void Fill(const World& world, T& record, const Role& role) {
    record.RoleID = role.id;
    record.RoleName = role.name;
    record.Line = 1;
    record.MapID = role.place.map;
    record.Prof = role.job;
    record.Level = static_cast<int32_t>(role.Get(QEND::eaLevel));
    record.GuildName = GuildNameOf(world, role);
    record.TeamPos = role.id == role.team;
    record.Online = IsOnline(role);
    record.Icon = role.icon;
    record.Arms = role.look.weapon;
    record.Dress = role.look.dress;
}
template <class T>
void FillHealth(T& record, const Role& role) {
    record.RoleID = role.id;
    record.HP = static_cast<int32_t>(role.Get(QEND::eaHp));
    record.MaxHP = static_cast<int32_t>(role.Get(QEND::eaMaxHp));
    record.Power = static_cast<int64_t>(role.Get(QEND::eaPower));
}

void SendTeam(World& world, const Role& role) {
    if (!role.client) return;
    QEND::MsgData_sTeamInfo list;
    list.TeamID = role.team;
    for (const Role* member : MembersOf(world, role.team)) {
        auto entry = list.RoleList.emplace_back(engine::New<QEND::MsgData_sTeamRole>());
        Fill(world, *entry, *member);
        FillHealth(*entry, *member);
    }
    list.RoleListCount = static_cast<uint32_t>(list.RoleList.size());
    role.client->Send(NetMsgDef::S_TEAM_INFO, list);
    if (role.team == 0) return;
    const Team& team = world.kept.Of<Teams>()[role.team];
    QEND::MsgData_sTeamTargetData target;
    target.teamTargetID = team.target;
    target.powerLimit = team.power;
    target.gloryLevelLimit = team.glory;
    role.client->Send(NetMsgDef::S_TeamTargetData, target);
}

// --- The question whether all enter a dungeon. It ends when others belong to the team than were asked.

void TellQuestion(World& world, int64_t id, const Team& team) {
    QEND::MsgData_sTeamDungeonUpdate question;
    question.DungeonId = team.departure.map;
    question.Line = 1;
    for (auto [role, status] : team.ready) {
        auto record = question.RoleList.emplace_back(engine::New<QEND::MsgData_sDungeonTeamStatus>());
        record->RoleID = role;
        record->Status = status;
    }
    question.RoleListCount = static_cast<uint32_t>(question.RoleList.size());
    TellTeam(world, id, NetMsgDef::S_TEAM_DUNGEON_UPDATE, question);
}

void EndQuestion(World& world, int64_t id, Team& team) {
    if (std::exchange(team.departure, {}).map == 0) return;
    team.ready.clear();
    TellQuestion(world, id, team);
}

// --- Coming and going

void Join(World& world, Role& role, Role& leader) {
    const bool isNew = leader.team == 0;
    Team& team = world.kept.Of<Teams>()[leader.id];
    EndQuestion(world, leader.id, team);
    team.applies.erase(role.id);
    leader.team = role.team = leader.id;
    QEND::MsgData_sTeamRoleJoin join;
    join.TeamID = role.team;
    Fill(world, join, role);
    FillHealth(join, role);
    SendTeam(world, role);
    if (isNew)
        SendTeam(world, leader);
    else
        TellTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_JOIN, join, &role);
}

void Ask(const Role& leader, Role& role) {
    role.kept.Of<Invitations>().open.insert(leader.id);
    QEND::MsgData_sTeamInviteRequest question;
    question.TeamID = leader.id;
    question.LeaderName = leader.name;
    role.client->Send(NetMsgDef::S_TEAM_INVITE_REQUEST, question);
}

bool CanInvite(World& world, const Role& leader) {
    return (leader.team == 0 || leader.team == leader.id) && MembersOf(world, leader.team).size() < mostMembers;
}

void AskToLetIn(const Role& leader, const Role& role) {
    if (!leader.client) return;  // he hears it when he is back
    QEND::MsgData_sTeamJoinRequest question;
    question.RoleID = role.id;
    question.RoleName = role.name;
    question.Level = static_cast<int32_t>(role.Get(QEND::eaLevel));
    question.Power = static_cast<int32_t>(role.Get(QEND::eaPower));
    question.Prof = role.job;
    leader.client->Send(NetMsgDef::S_TEAM_JOIN_REQUEST, question);
}

void AskToLetAllIn(World& world, const Role& leader) {
    for (int64_t id : world.kept.Of<Teams>()[leader.id].applies) {
        if (const Role* role = world.FindRole(id)) AskToLetIn(leader, *role);
    }
}

// Everybody has another number now.
void Hand(World& world, int64_t team, const Role& heir) {
    auto& all = world.kept.Of<Teams>();
    if (auto handed = all.extract(team)) {
        EndQuestion(world, team, handed.mapped());
        handed.key() = heir.id;
        all.insert(std::move(handed));
    }
    const auto members = MembersOf(world, team);
    for (Role* member : members) member->team = heir.id;
    for (const Role* member : members) SendTeam(world, *member);
    AskToLetAllIn(world, heir);
}

// The leader, or none for others.
Team* LedBy(World& world, const Role& role) {
    return role.team == role.id ? &world.kept.Of<Teams>()[role.id] : nullptr;
}

// --- Requests

void SendOwn(World& world, Client& client, const QEND::MsgData_cTeamInfo&) { SendTeam(world, *client.role); }

// With somebody whom he invites at once, or alone.
void Create(World& world, Client& client, const QEND::MsgData_cTeamCreate& request) {
    Role& leader = *client.role;
    if (leader.team == 0) {
        leader.team = leader.id;
        world.kept.Of<Teams>()[leader.id] = {.target = request.targetID ? request.targetID : noTarget};
        SendTeam(world, leader);
    }
    Role* role = world.FindRole(request.TargetRoleID);
    if (role && role != &leader && role->client && !role->team && CanInvite(world, leader)) Ask(leader, *role);
}

void Invite(World& world, Client& client, const QEND::MsgData_cTeamInvite& request) {
    Role& leader = *client.role;
    Role* role = world.FindRole(request.TargetRoleID);
    if (!role || role == &leader || !IsOnline(*role) || role->team || !CanInvite(world, leader))
        return Inform(leader, NOTICE_NOT_POSSIBLE);
    // Guests like company.
    if (role->isGuest)
        Join(world, *role, leader);
    else
        Ask(leader, *role);
}

void AnswerInvitation(World& world, Client& client, const QEND::MsgData_cTeamInviteApprove& request) {
    Role& role = *client.role;
    auto& invitations = role.kept.Of<Invitations>();
    const bool wasAsked = invitations.open.erase(request.TeamID) > 0;
    Role* leader = wasAsked ? world.FindRole(request.TeamID) : nullptr;
    if (leader && request.Operate != accepts) {
        if (leader->isGuest) invitations.refused.insert(leader->id);
        return Inform(*leader, NOTICE_REFUSES, NameOf(role));
    }
    if (!leader || !leader->map || role.team || !CanInvite(world, *leader)) return Inform(role, NOTICE_NOT_POSSIBLE);
    Join(world, role, *leader);
}

void Apply(World& world, Client& client, const QEND::MsgData_cTeamApply& request) {
    constexpr size_t mostApplies = 20;
    Role& role = *client.role;
    Role* leader = world.FindRole(request.TeamID);
    if (role.team || !leader || leader->team != leader->id || !CanInvite(world, *leader))
        return Inform(role, NOTICE_NOT_POSSIBLE);
    Team& team = *LedBy(world, *leader);
    if (role.Get(QEND::eaPower) < team.power || team.applies.size() >= mostApplies)
        return Inform(role, NOTICE_NOT_POSSIBLE);
    if (team.open || leader->isGuest) return Join(world, role, *leader);
    team.applies.insert(role.id);
    AskToLetIn(*leader, role);
}

void AnswerApply(World& world, Client& client, const QEND::MsgData_cTeamJoinApprove& request) {
    const Role& leader = *client.role;
    Team* team = LedBy(world, leader);
    Role* role = team && team->applies.erase(request.TargetRoleID) ? world.FindRole(request.TargetRoleID) : nullptr;
    if (role && request.Operate != accepts) return Inform(*role, NOTICE_REFUSES, NameOf(leader));
    if (!role || !role->map || role->team || !CanInvite(world, leader)) return Inform(leader, NOTICE_NOT_POSSIBLE);
    Join(world, *role, *client.role);
}

void Quit(World& world, Client& client, const QEND::MsgData_cTeamQuit&) { LeaveTeam(world, *client.role); }

void Fire(World& world, Client& client, const QEND::MsgData_cTeamFire& request) {
    Role* role = LedBy(world, *client.role) ? world.FindRole(request.TargetRoleID) : nullptr;
    if (!role || role == client.role || role->team != client.role->id) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    LeaveTeam(world, *role);
}

void Transfer(World& world, Client& client, const QEND::MsgData_cTeamTransfer& request) {
    const Role* heir = LedBy(world, *client.role) ? world.FindRole(request.TargetRoleID) : nullptr;
    if (!heir || heir == client.role || heir->team != client.role->id || !heir->client)
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    Hand(world, heir->team, *heir);
}

void Set(World& world, Client& client, const QEND::MsgData_cTeamSetting& request) {
    if (Team* team = LedBy(world, *client.role)) team->open = request.AutoAgreeEnter != 0;
}

void SetTarget(World& world, Client& client, const QEND::MsgData_cUpdateTeamTarget& request) {
    Team* team = LedBy(world, *client.role);
    if (!team) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    team->target = request.teamTargetID;
    for (const Role* member : MembersOf(world, client.role->team)) SendTeam(world, *member);
}

void SetLimit(World& world, Client& client, const QEND::MsgData_cUpdateTeamLimit& request) {
    Team* team = LedBy(world, *client.role);
    if (!team) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    team->target = request.teamTargetID;
    team->power = request.powerLimit;
    team->glory = request.gloryLevelLimit;
    for (const Role* member : MembersOf(world, client.role->team)) SendTeam(world, *member);
}

void SendTeamsNearby(World& world, Client& client, const QEND::MsgData_cTeamNearbyTeam&) {
    QEND::MsgData_sTeamNearbyTeam list;
    for (const Role* leader : client.role->map->roles) {
        if (leader->team != leader->id || leader == client.role) continue;
        const auto members = MembersOf(world, leader->id);
        auto record = list.TeamList.emplace_back(engine::New<QEND::MsgData_sTeamCase>());
        record->TeamID = leader->id;
        record->LeaderName = leader->name;
        record->RoleNum = static_cast<int32_t>(members.size());
        for (const Role* member : members) {
            const auto level = static_cast<int32_t>(member->Get(QEND::eaLevel));
            const auto power = static_cast<int64_t>(member->Get(QEND::eaPower));
            record->MaxRoleLevel = std::max(record->MaxRoleLevel, level);
            record->MaxRolePower = std::max(record->MaxRolePower, power);
            record->AverageRoleLevel += level / record->RoleNum;
            record->AverageRolePower += power / record->RoleNum;
        }
    }
    list.TeamListCount = static_cast<uint32_t>(list.TeamList.size());
    client.Send(NetMsgDef::S_TEAM_NEARBY_TEAM, list);
}

void SendRolesNearby(World& world, Client& client, const QEND::MsgData_cTeamNearbyRole&) {
    QEND::MsgData_sTeamNearbyRole list;
    for (const Role* role : client.role->map->roles) {
        if (role == client.role || list.RoleList.size() >= 50) continue;
        auto record = list.RoleList.emplace_back(engine::New<QEND::MsgData_sTeamNearbyRoleInfo>());
        record->RoleID = role->id;
        record->RoleName = role->name;
        record->Level = static_cast<int32_t>(role->Get(QEND::eaLevel));
        record->Prof = role->job;
        record->TeamState = role->team != 0;
        record->GuildName = GuildNameOf(world, *role);
        record->Power = static_cast<int32_t>(role->Get(QEND::eaPower));
    }
    list.RoleListCount = static_cast<uint32_t>(list.RoleList.size());
    client.Send(NetMsgDef::S_TEAM_NEARBY_ROLE, list);
}

void SendTargetTeams(World& world, Client& client, const QEND::MsgData_cTargetTeamList& request) {
    QEND::MsgData_sTargetTeamList list;
    for (const auto& [id, team] : world.kept.Of<Teams>()) {
        const Role* leader = world.FindRole(id);
        if (!leader || leader->team != id || team.target != request.TargetID) continue;
        auto record = list.TeamList.emplace_back(engine::New<QEND::MsgData_sTargetTeamInfo>());
        record->TeamID = id;
        record->LeaderName = leader->name;
        record->LeaderProf = leader->job;
        record->TargetID = team.target;
        record->AverageLevel = static_cast<int32_t>(leader->Get(QEND::eaLevel));
        record->AveragePower = static_cast<int64_t>(leader->Get(QEND::eaPower));
        record->RoleNum = static_cast<int32_t>(MembersOf(world, id).size());
    }
    list.TeamListCount = static_cast<uint32_t>(list.TeamList.size());
    client.Send(NetMsgDef::S_TEAM_TARGET_LIST, list);
}

// --- The search for mates

bool IsSearching(World& world, int64_t role) {
    return std::ranges::find(world.kept.Of<Searches>(), role, &Search::role) != world.kept.Of<Searches>().end();
}

void LookForMates(World& world, Client& client, const QEND::MsgData_cAutoTeam& request) {
    constexpr int32_t looks = 1;
    auto& searches = world.kept.Of<Searches>();
    std::erase_if(searches, [&](const Search& search) { return search.role == client.role->id; });
    if (request.Type == looks) searches.push_back({client.role->id, world.now});
}

void SendSearch(World& world, Client& client, const QEND::MsgData_cSetAutoTeam&) {
    QEND::MsgData_sAutoTeamSetting setting;
    setting.Setting = IsSearching(world, client.role->id);
    client.Send(NetMsgDef::S_TEAM_AUTO_SETTING, setting);
}

// One whose team has room for him, and looks for somebody or lets everybody in.
Role* FindLeader(World& world, const Role& role) {
    for (const auto& [id, team] : world.kept.Of<Teams>()) {
        Role* leader = world.FindRole(id);
        if (!leader || leader->team != id || role.Get(QEND::eaPower) < team.power || !CanInvite(world, *leader))
            continue;
        if (team.open || leader->isGuest || IsSearching(world, id)) return leader;
    }
    return nullptr;
}

// One who is as alone as he is: another player who looks for mates, or after a while a guest nearby.
Role* FindMate(World& world, const Role& role, double since) {
    for (const Search& search : world.kept.Of<Searches>()) {
        Role* other = search.role == role.id ? nullptr : world.FindRole(search.role);
        if (other && other->client && !other->team) return other;
    }
    if (world.now < since + looksForPlayers) return nullptr;
    auto guest =
        std::ranges::find_if(role.map->roles, [](const Role* other) { return other->isGuest && !other->team; });
    return guest == role.map->roles.end() ? nullptr : *guest;
}

// Whoever looks longest leads, and goes on looking until his team is full.
void Match(World& world) {
    std::erase_if(world.kept.Of<Searches>(), [&](const Search& search) {
        Role* role = world.FindRole(search.role);
        if (!role || !role->map) return true;
        if (!role->client) return false;
        if (!role->team) {
            if (Role* leader = FindLeader(world, *role))
                Join(world, *role, *leader);
            else if (Role* mate = FindMate(world, *role, search.since))
                Join(world, *mate, *role);
        }
        const bool ends = role->team && (role->team != role->id || !CanInvite(world, *role));
        if (ends) role->client->Send(NetMsgDef::S_TEAM_AUTO_TEAM, QEND::MsgData_sAutoTeamResult());
        return ends;
    });
}

// --- Dungeons and other places that a team enters together

// Those who can come by now, the leader first.
std::vector<Role*> PlayersFor(World& world, Role& leader, const Departure& departure) {
    std::vector<Role*> players;
    if (departure.mayCome(leader)) players.push_back(&leader);
    for (Role* member : MembersOf(world, leader.team)) {
        // Guests stay where they are.
        if (member != &leader && member->client && member->map && departure.mayCome(*member)) players.push_back(member);
    }
    return players;
}

void EnterWhenReady(World& world, int64_t id, Team& team) {
    if (team.departure.map == 0 ||
        !std::ranges::all_of(team.ready, [](const auto& one) { return one.second == accepts; }))
        return;
    const Departure departure = team.departure;
    const auto asked = team.ready;
    EndQuestion(world, id, team);
    auto players = PlayersFor(world, *world.FindRole(id), departure);
    std::erase_if(players, [&](const Role* player) { return !asked.contains(player->id); });
    // Nobody goes without a leader who wanted to.
    if (players.empty() || (asked.contains(id) && players.front()->id != id))
        return Inform(*world.FindRole(id), NOTICE_NOT_POSSIBLE);
    departure.go(players);
}

void AskForDungeon(World& world, Client& client, const QEND::MsgData_cSecretTeamStart& request) {
    const Map* map = world.FindMap(request.dungeonID);
    if (!LedBy(world, *client.role) || !map || map->data->activity != 0 || !IsGrownFor(*client.role, *map->data))
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    if (map->data->isDungeon) return EnterDungeonIn(world, *client.role, request.dungeonID);
    const Place start = map->data->start;
    GoTogether(world, *client.role,
               {.map = start.map,
                .mayCome =
                    [start, map](const Role& role) {
                        return role.place.map != start.map && !role.map->data->isDungeon &&
                               IsGrownFor(role, *map->data);
                    },
                .go =
                    [&world, start](const std::vector<Role*>& players) {
                        for (Role* player : players) {
                            if (player->dead) ReturnToLife(world, *player);
                            EnterMap(world, *player, Beside(start, *world.FindMap(start.map)));
                        }
                    }});
}

void AnswerDungeon(World& world, Client& client, const QEND::MsgData_cReplyTeamDungeon& request) {
    auto& all = world.kept.Of<Teams>();
    auto found = all.find(client.role->team);
    if (found == all.end() || !found->second.ready.contains(client.role->id))
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    Team& team = found->second;
    if (request.Reply != accepts) {
        for (const Role* member : MembersOf(world, found->first)) {
            if (member != client.role) Inform(*member, NOTICE_REFUSES, NameOf(*client.role));
        }
        return EndQuestion(world, found->first, team);
    }
    team.ready[client.role->id] = accepts;
    QEND::MsgData_sUpdateTeamPreparte answer;
    answer.RoleID = client.role->id;
    answer.RoomType = accepts;
    TellTeam(world, found->first, NetMsgDef::S_TEAM_UPDATE_DUNGEON_PREPARE, answer);
    EnterWhenReady(world, found->first, team);
}

// --- What the others see of him

void TellState(World& world, Role& role) {
    const Told now{role.place.map, static_cast<int32_t>(role.Get(QEND::eaLevel)), role.look.dress, role.look.weapon,
                   IsOnline(role)};
    if (std::exchange(role.kept.Of<Told>(), now) == now) return;
    QEND::MsgData_sTeamRoleUpdate update;
    Fill(world, update, role);
    TellTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_UPDATE, update);
}

void TellHealth(World& world, Role& role) {
    const ToldHealth now{role.Get(QEND::eaHp), role.Get(QEND::eaMaxHp), role.Get(QEND::eaPower)};
    if (std::exchange(role.kept.Of<ToldHealth>(), now) == now) return;
    QEND::MsgData_sTeamRoleUpdateInfo health;
    FillHealth(health, role);
    TellTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP, health);
}

void Step(World& world) {
    for (auto& [id, team] : world.kept.Of<Teams>()) {
        if (team.departure.map == 0 || world.now <= team.until) continue;
        // Who keeps silent stays.
        auto silent = std::ranges::find_if(team.ready, [](const auto& one) { return one.second != accepts; });
        const Role* member = silent == team.ready.end() ? nullptr : world.FindRole(silent->first);
        if (const Role* leader = world.FindRole(id); leader && member) Inform(*leader, NOTICE_REFUSES, NameOf(*member));
        EndQuestion(world, id, team);
    }
    Match(world);
    world.ForEachRole([&](Role& role) {
        if (!role.team) return;
        TellState(world, role);
        TellHealth(world, role);
    });
}

// Much may have happened to his team, and who asked has got no answer.
void Resume(World& world, Role& role) {
    SendTeam(world, role);
    if (role.team) TellQuestion(world, role.team, world.kept.Of<Teams>()[role.team]);
    if (role.team == role.id) AskToLetAllIn(world, role);
    for (int64_t id : std::exchange(role.kept.Of<Invitations>().open, {})) {
        const Role* leader = world.FindRole(id);
        if (leader && leader->map && !role.team && CanInvite(world, *leader)) Ask(*leader, role);
    }
}

constexpr Handler handlers[] = {{NetMsgDef::C_TEAM_INFO, Needs::Role, Call<SendOwn>},
                                {NetMsgDef::C_TEAM_CREATE, Needs::Role, Call<Create>},
                                {NetMsgDef::C_TEAM_INVITE, Needs::Role, Call<Invite>},
                                {NetMsgDef::C_TEAM_INVITE_APPROVE, Needs::Role, Call<AnswerInvitation>},
                                {NetMsgDef::C_TEAM_APPLY, Needs::Role, Call<Apply>},
                                {NetMsgDef::C_TEAM_JOIN_APPROVE, Needs::Role, Call<AnswerApply>},
                                {NetMsgDef::C_TEAM_QUIT, Needs::Role, Call<Quit>},
                                {NetMsgDef::C_TEAM_FIRE, Needs::Role, Call<Fire>},
                                {NetMsgDef::C_TEAM_TRANSFER, Needs::Role, Call<Transfer>},
                                {NetMsgDef::C_TEAM_SETTING, Needs::Role, Call<Set>},
                                {NetMsgDef::C_UpdateTeamTarget, Needs::Role, Call<SetTarget>},
                                {NetMsgDef::C_UpdateTeamLimit, Needs::Role, Call<SetLimit>},
                                {NetMsgDef::C_TEAM_NEARBY_TEAM, Needs::Role, Call<SendTeamsNearby>},
                                {NetMsgDef::C_TEAM_NEARBY_ROLE, Needs::Role, Call<SendRolesNearby>},
                                {NetMsgDef::C_TEAM_TARGET_LIST, Needs::Role, Call<SendTargetTeams>},
                                {NetMsgDef::C_TEAM_AUTO, Needs::Role, Call<LookForMates>},
                                {NetMsgDef::C_TEAM_SET_AUTO, Needs::Role, Call<SendSearch>},
                                {NetMsgDef::C_SecretTeamStart, Needs::Role, Call<AskForDungeon>},
                                {NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, Needs::Role, Call<AnswerDungeon>}};

}  // namespace

const Feature teams{.name = "teams", .handlers = handlers, .resume = Resume, .step = Step};

void InviteSomebody(World& world, Role& leader) {
    if (!leader.map || !CanInvite(world, leader)) return;
    for (Role* role : leader.map->roles) {
        if (role->client && role->shown && !role->team && Distance(role->place.at, leader.place.at) < nearby &&
            !role->kept.Of<Invitations>().refused.contains(leader.id))
            return Ask(leader, *role);
    }
}

void GoTogether(World& world, Role& leader, Departure departure) {
    Team* team = LedBy(world, leader);
    const auto players = PlayersFor(world, leader, departure);
    if (players.empty()) return Inform(leader, NOTICE_NOT_POSSIBLE);
    if (!team || std::ranges::all_of(players, [&](const Role* player) { return player == &leader; }))
        return departure.go({&leader});
    if (team->departure.map != 0) return Inform(leader, NOTICE_NOT_POSSIBLE);
    team->departure = std::move(departure);
    team->until = world.now + waitsFor;
    team->ready.clear();
    for (const Role* player : players) team->ready[player->id] = player == &leader ? accepts : 0;
    TellQuestion(world, leader.id, *team);
}

void LeaveTeam(World& world, Role& role) {
    if (!role.team) return;
    const int64_t team = role.team;
    auto& all = world.kept.Of<Teams>();
    EndQuestion(world, team, all[team]);
    const auto tellExit = [](const Role& to, int64_t who) {
        QEND::MsgData_sTeamRoleExit exit;
        exit.RoleID = who;
        if (to.client) to.client->Send(NetMsgDef::S_TEAM_EXIT, exit);
    };
    role.team = 0;
    tellExit(role, role.id);
    const std::vector<Role*> left = MembersOf(world, team);
    // One who is there leads on, rather than one who may come back.
    auto heir = std::ranges::find_if(left, [](const Role* member) { return member->client != nullptr; });
    if (heir == left.end()) heir = std::ranges::find_if(left, [](const Role* member) { return !member->isGuest; });
    if (left.size() < 2 || heir == left.end()) {
        for (Role* member : left) {
            member->team = 0;
            tellExit(*member, member->id);
        }
        for (int64_t id : all[team].applies) {
            if (const Role* other = world.FindRole(id)) Inform(*other, NOTICE_NOT_POSSIBLE);
        }
        all.erase(team);
        return;
    }
    for (const Role* member : left) tellExit(*member, role.id);
    if (role.id == team) Hand(world, team, **heir);
}

}  // namespace sample
