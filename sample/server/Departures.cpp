// Dungeons and other places that a team enters together, when all of them say yes.
#include <algorithm>
#include <utility>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Team.h"
#include "server/Chat.h"
#include "server/Dungeons.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/TeamBook.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr double waitsFor = 20;  // seconds, for everybody's answer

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

// All of them hear who can't come: he stays behind, or the leader had rather choose another place. Guests say it
// themselves.
void TellWhoStays(World& world, int64_t team, int32_t map, const std::vector<Role*>& players) {
    const auto members = MembersOf(world, team);
    for (Role* member : members) {
        if (!member->client || !member->map || member->place.map == map || engine::Contains(players, member)) continue;
        for (const Role* other : members) Inform(*other, NOTICE_STAYS, NameOf(*member));
    }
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
    if (players.empty() || (asked.contains(id) && players.front()->id != id)) {
        for (const Role* member : MembersOf(world, id)) Inform(*member, NOTICE_NOT_POSSIBLE);
        return;
    }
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
                            EnterMap(world, *player, start);
                        }
                    }});
}

void Refuse(World& world, int64_t id, Team& team, const Role& role) {
    for (const Role* member : MembersOf(world, id)) {
        if (member != &role) Inform(*member, NOTICE_REFUSES, NameOf(role));
    }
    EndQuestion(world, id, team);
}

void AnswerDungeon(World& world, Client& client, const QEND::MsgData_cReplyTeamDungeon& request) {
    auto& all = world.kept.Of<Teams>();
    auto found = all.find(client.role->team);
    if (found == all.end() || !found->second.ready.contains(client.role->id))
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    Team& team = found->second;
    if (request.Reply != accepts) return Refuse(world, found->first, team, *client.role);
    team.ready[client.role->id] = accepts;
    QEND::MsgData_sUpdateTeamPreparte answer;
    answer.RoleID = client.role->id;
    answer.RoomType = accepts;
    TellTeam(world, found->first, NetMsgDef::S_TEAM_UPDATE_DUNGEON_PREPARE, answer);
    EnterWhenReady(world, found->first, team);
}

void StepDepartures(World& world) {
    for (auto& [id, team] : world.kept.Of<Teams>()) {
        if (team.departure.map == 0 || world.now <= team.until) continue;
        // Who keeps silent stays.
        auto silent = std::ranges::find_if(team.ready, [](const auto& one) { return one.second != accepts; });
        Refuse(world, id, team, *world.FindRole(silent->first));
    }
}

constexpr Handler departureHandlers[] = {
    {NetMsgDef::C_SecretTeamStart, Needs::Role, Call<AskForDungeon>},
    {NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, Needs::Role, Call<AnswerDungeon>},
};

}  // namespace

const Feature departures{.name = "departures", .handlers = departureHandlers, .step = StepDepartures};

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

void GoTogether(World& world, Role& leader, Departure departure) {
    Team* team = LedBy(world, leader);
    const auto players = PlayersFor(world, leader, departure);
    if (players.empty()) return Inform(leader, NOTICE_NOT_POSSIBLE);
    const bool alone = !team || std::ranges::all_of(players, [&](const Role* player) { return player == &leader; });
    if (!alone && team->departure.map != 0) return Inform(leader, NOTICE_NOT_POSSIBLE);
    if (team) TellWhoStays(world, leader.id, departure.map, players);
    if (alone) return departure.go({&leader});
    team->departure = std::move(departure);
    team->until = world.now + waitsFor;
    team->ready.clear();
    for (const Role* player : players) team->ready[player->id] = player == &leader ? accepts : 0;
    TellQuestion(world, leader.id, *team);
}

}  // namespace sample
