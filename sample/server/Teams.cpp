#include "server/Teams.h"

#include <algorithm>

#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr size_t mostMembers = 4;
constexpr float nearby = 20;
constexpr int32_t accepts = 1;  // Operate

std::vector<Role*> MembersOf(World& world, int64_t team) {
    std::vector<Role*> members;
    if (team) {
        world.ForEachRole([&](Role& role) {
            if (role.team == team) members.push_back(&role);
        });
    }
    return members;
}

// What a list and the notice of a new member tell in the same words.
template <class T>
void Fill(T& record, const Role& role) {
    auto number = [&](QEND::EStatType type) { return static_cast<int32_t>(role.Get(type)); };
    record.RoleID = role.id;
    record.RoleName = role.name;
    record.Line = 1;
    record.MapID = role.place.map;
    record.Prof = role.job;
    record.Level = number(QEND::eaLevel);
    record.HP = number(QEND::eaHp);
    record.MaxHP = number(QEND::eaMaxHp);
    record.Power = number(QEND::eaPower);
    record.TeamPos = role.id == role.team;  // the leader's id is the team's
    record.Online = role.map != nullptr;
    record.Icon = role.icon;
    record.Arms = role.look.weapon;
    record.Dress = role.look.dress;
}

QEND::MsgData_sTeamInfo ListOf(World& world, int64_t team) {
    QEND::MsgData_sTeamInfo list;
    list.TeamID = team;
    for (const Role* role : MembersOf(world, team)) {
        auto entry = engine::New<QEND::MsgData_sTeamRole>();
        Fill(*entry, *role);
        list.RoleList.push_back(std::move(entry));
    }
    list.RoleListCount = static_cast<uint32_t>(list.RoleList.size());
    return list;
}

void Join(World& world, Role& role, Role& leader) {
    const bool isNew = leader.team == 0;
    leader.team = role.team = leader.id;
    QEND::MsgData_sTeamRoleJoin join;
    join.TeamID = role.team;
    Fill(join, role);
    for (Role* member : MembersOf(world, role.team)) {
        if (!member->client) continue;
        if (member == &role || isNew)
            member->client->Send(NetMsgDef::S_TEAM_INFO, ListOf(world, role.team));
        else
            member->client->Send(NetMsgDef::S_TEAM_ROLE_JOIN, join);
    }
}

void Ask(const Role& leader, Role& role) {
    role.invitedBy = leader.id;
    QEND::MsgData_sTeamInviteRequest question;
    question.TeamID = leader.id;
    question.LeaderName = leader.name;
    role.client->Send(NetMsgDef::S_TEAM_INVITE_REQUEST, question);
}

bool CanInvite(World& world, const Role& leader) {
    return (leader.team == 0 || leader.team == leader.id) && MembersOf(world, leader.team).size() < mostMembers;
}

}  // namespace

void InviteSomebody(World& world, Role& leader) {
    if (!leader.map || !CanInvite(world, leader)) return;
    for (Role* role : leader.map->roles) {
        if (role->client && role->shown && !role->team && Distance(role->place.at, leader.place.at) < nearby)
            return Ask(leader, *role);
    }
}

void LeaveTeam(World& world, Role& role) {
    if (!role.team) return;
    std::vector<Role*> members = MembersOf(world, role.team);
    const bool ends = role.id == role.team || members.size() <= 2;
    for (Role* member : members) {
        if (!ends && member != &role) {
            if (member->client) {
                QEND::MsgData_sTeamRoleExit exit;
                exit.RoleID = role.id;
                member->client->Send(NetMsgDef::S_TEAM_EXIT, exit);
            }
            continue;
        }
        member->team = 0;
        if (!member->client) continue;
        QEND::MsgData_sTeamRoleExit exit;
        exit.RoleID = member->id;
        member->client->Send(NetMsgDef::S_TEAM_EXIT, exit);
    }
}

void TellHealth(const Role& role) {
    if (!role.team || !role.map) return;
    QEND::MsgData_sTeamRoleUpdateInfo health;
    health.RoleID = role.id;
    health.HP = static_cast<int32_t>(role.Get(QEND::eaHp));
    health.MaxHP = static_cast<int32_t>(role.Get(QEND::eaMaxHp));
    health.Power = static_cast<int64_t>(role.Get(QEND::eaPower));
    for (const Role* member : role.map->roles) {
        if (member->team == role.team && member->client)
            member->client->Send(NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP, health);
    }
}

void SendTeam(World& world, Client& client, const QEND::MsgData_cTeamInfo&) {
    client.Send(NetMsgDef::S_TEAM_INFO, ListOf(world, client.role->team));
}

void Invite(World& world, Client& client, const QEND::MsgData_cTeamInvite& request) {
    Role& leader = *client.role;
    Role* role = world.FindRole(request.TargetRoleID);
    if (!role || role == &leader || !role->map || role->team || !CanInvite(world, leader)) return;
    // Guests like company.
    if (role->client)
        Ask(leader, *role);
    else
        Join(world, *role, leader);
}

void AnswerInvitation(World& world, Client& client, const QEND::MsgData_cTeamInviteApprove& request) {
    Role& role = *client.role;
    Role* leader = request.TeamID == role.invitedBy ? world.FindRole(request.TeamID) : nullptr;
    role.invitedBy = 0;
    if (leader && leader->map && request.Operate == accepts && !role.team && CanInvite(world, *leader))
        Join(world, role, *leader);
}

void QuitTeam(World& world, Client& client, const QEND::MsgData_cTeamQuit&) { LeaveTeam(world, *client.role); }

}  // namespace sample
