// How players find teams, and teams players: lists of those nearby, and the search for teammates.
#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Team.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/TeamBook.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// A player who looks for teammates.
struct Search {
    int64_t role;
    double since;
};
using Searches = std::vector<Search>;
constexpr double playersOnlySeconds = 8;  // then guests come along, too

// Lists name only players in view, because a game hears when somebody leaves its view and can ask for the list again.
bool IsNear(const Role& viewer, const Role& role) { return viewer.knownIds.contains(role.id); }

void SendTeamsNearby(World& world, Client& client, const QEND::MsgData_cTeamNearbyTeam&) {
    QEND::MsgData_sTeamNearbyTeam list;
    for (const Role* leader : client.role->map->roles) {
        if (leader->team != leader->id || !IsNear(*client.role, *leader)) continue;
        const auto members = MembersOf(world, leader->id);
        auto record = list.TeamList.emplace_back(engine::New<QEND::MsgData_sTeamCase>());
        record->TeamID = leader->id;
        record->LeaderName = leader->name;
        record->RoleNum = static_cast<int32_t>(members.size());
        for (const Role* member : members) {
            const auto level = member->GetInt(QEND::eaLevel);
            const auto power = member->GetInt<int64_t>(QEND::eaPower);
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
        if (!IsNear(*client.role, *role) || list.RoleList.size() >= 50) continue;
        auto record = list.RoleList.emplace_back(engine::New<QEND::MsgData_sTeamNearbyRoleInfo>());
        record->RoleID = role->id;
        record->RoleName = role->name;
        record->Level = role->GetInt(QEND::eaLevel);
        record->Prof = role->job;
        // A player who is alone in his team is listed as a team for players without one, who can join him. For all
        // others he is listed as a player without a team, whom they can invite.
        record->TeamState = HasTeammates(world, *role) || (role->team != 0 && client.role->team == 0);
        record->GuildName = GuildNameOf(world, *role);
        record->Power = role->GetInt(QEND::eaPower);
    }
    list.RoleListCount = static_cast<uint32_t>(list.RoleList.size());
    client.Send(NetMsgDef::S_TEAM_NEARBY_ROLE, list);
}

void SendTargetTeams(World& world, Client& client, const QEND::MsgData_cTargetTeamList& request) {
    QEND::MsgData_sTargetTeamList list;
    for (const auto& [id, team] : world.featureData.GetOrAdd<Teams>()) {
        const Role* leader = world.FindRole(id);
        if (!leader || leader->team != id || team.targetId != request.TargetID) continue;
        auto record = list.TeamList.emplace_back(engine::New<QEND::MsgData_sTargetTeamInfo>());
        record->TeamID = id;
        record->LeaderName = leader->name;
        record->LeaderProf = leader->job;
        record->TargetID = team.targetId;
        record->AverageLevel = leader->GetInt(QEND::eaLevel);
        record->AveragePower = leader->GetInt<int64_t>(QEND::eaPower);
        record->RoleNum = static_cast<int32_t>(MembersOf(world, id).size());
    }
    list.TeamListCount = static_cast<uint32_t>(list.TeamList.size());
    client.Send(NetMsgDef::S_TEAM_TARGET_LIST, list);
}

// --- The search for teammates

bool RemoveSearch(World& world, int64_t role) {
    return std::erase_if(world.featureData.GetOrAdd<Searches>(),
                         [&](const Search& search) { return search.role == role; }) > 0;
}

void HandleSearchRequest(World& world, Client& client, const QEND::MsgData_cAutoTeam& request) {
    constexpr int32_t startSearch = 1;
    const Role& role = *client.role;
    const bool wasSearching = RemoveSearch(world, role.id);
    if (request.Type != startSearch) return;
    world.featureData.GetOrAdd<Searches>().push_back({role.id, world.now});
    if (wasSearching || !FindTeamLedBy(world, role) || !CanInvite(world, role)) return;
    for (const Role* teammate : MembersOf(world, role.team)) {
        if (teammate != &role) Inform(*teammate, NOTICE_LOOKS_FOR_MATES, NameForNotice(role));
    }
}

void SendSearchState(World& world, Client& client, const QEND::MsgData_cSetAutoTeam&) {
    QEND::MsgData_sAutoTeamSetting setting;
    setting.Setting = IsSearchingTeammates(world, *client.role);
    client.Send(NetMsgDef::S_TEAM_AUTO_SETTING, setting);
}

// Returns whether neither of the two ignores the other.
bool AcceptEachOther(const Role& first, const Role& second) {
    return !Ignores(first, second) && !Ignores(second, first);
}

// Returns a leader whose team has room for this player, and looks for teammates or lets everybody in; null without any.
Role* FindJoinableLeader(World& world, const Role& role) {
    for (const auto& [id, team] : world.featureData.GetOrAdd<Teams>()) {
        Role* leader = world.FindRole(id);
        if (!leader || !leader->client || leader == &role || leader->team != id ||
            role.Get(QEND::eaPower) < team.minPower || !CanInvite(world, *leader))
            continue;
        const auto fits = [&](const Role* member) { return AcceptEachOther(role, *member); };
        if ((team.acceptsEverybody || IsSearchingTeammates(world, *leader)) &&
            std::ranges::all_of(MembersOf(world, id), fits))
            return leader;
    }
    return nullptr;
}

// Returns somebody without a team: another player who looks for teammates, or after a while a guest in the same map.
// Null without any.
Role* FindTeammateFor(World& world, const Role& role, double since) {
    const Team* team = FindTeamLedBy(world, role);
    const auto fits = [&](const Role& other) {
        return !other.team && AcceptEachOther(role, other) && (!team || other.Get(QEND::eaPower) >= team->minPower);
    };
    for (const Search& search : world.featureData.GetOrAdd<Searches>()) {
        Role* other = search.role == role.id ? nullptr : world.FindRole(search.role);
        if (other && other->client && fits(*other)) return other;
    }
    if (world.now < since + playersOnlySeconds) return nullptr;
    return engine::FindIf(role.map->roles, [&](const Role* other) { return other->isGuest && fits(*other); });
}

// Brings players together. A player without teammates joins a team that has room for him. If there is none, somebody
// without a team joins him, and he goes on looking until his team is full.
void MatchSearchingPlayers(World& world) {
    // A copy of the list: a player's search ends when he leaves his own team for another one.
    for (const auto [id, since] : Searches(world.featureData.GetOrAdd<Searches>())) {
        Role* role = world.FindRole(id);
        if (!role || !role->map) {
            RemoveSearch(world, id);
            continue;
        }
        if (!role->client) continue;
        if (!HasTeammates(world, *role)) {
            if (Role* leader = FindJoinableLeader(world, *role))
                JoinTeam(world, *role, *leader);
            else if (Role* teammate = FindTeammateFor(world, *role, since))
                JoinTeam(world, *teammate, *role);
        }
        if (!CanInvite(world, *role)) EndTeammateSearch(world, *role);
    }
}

constexpr Handler teamSearchHandlers[] = {
    {NetMsgDef::C_TEAM_NEARBY_TEAM, Needs::Role, Call<SendTeamsNearby>},
    {NetMsgDef::C_TEAM_NEARBY_ROLE, Needs::Role, Call<SendRolesNearby>},
    {NetMsgDef::C_TEAM_TARGET_LIST, Needs::Role, Call<SendTargetTeams>},
    {NetMsgDef::C_TEAM_AUTO, Needs::Role, Call<HandleSearchRequest>},
    {NetMsgDef::C_TEAM_SET_AUTO, Needs::Role, Call<SendSearchState>},
};

}  // namespace

const Feature teamSearch{.name = "team search", .handlers = teamSearchHandlers, .onStep = MatchSearchingPlayers};

bool IsSearchingTeammates(World& world, const Role& role) {
    return engine::Contains(world.featureData.GetOrAdd<Searches>(), role.id, &Search::role);
}

void EndTeammateSearch(World& world, const Role& role) {
    if (RemoveSearch(world, role.id) && role.client)
        role.client->Send(NetMsgDef::S_TEAM_AUTO_TEAM, QEND::MsgData_sAutoTeamResult());
}

}  // namespace sample
