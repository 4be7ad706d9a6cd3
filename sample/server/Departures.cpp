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

constexpr double answerSeconds = 20;  // for everybody's answer

// The players of a team, by whether they can come along. Guests stay where they are, and say so themselves.
struct Attendance {
    std::vector<Role*> canCome;  // the leader first
    std::vector<Role*> cannotCome;
    bool leaderDecides = false;
};

// Sorts the players of a team. A dungeon costs its leader one of his tries, so he decides whether he goes without
// somebody. Where a teammate fights already, he only follows.
Attendance AttendanceFor(World& world, Role& leader, const Departure& departure) {
    Attendance attendance;
    bool joinsFight = false;
    const auto addRole = [&](Role& role) {
        if (departure.mayCome(role))
            attendance.canCome.push_back(&role);
        else if (role.place.map != departure.map)
            attendance.cannotCome.push_back(&role);
        else
            joinsFight = true;
    };
    addRole(leader);
    for (Role* member : MembersOf(world, leader.team)) {
        if (member != &leader && member->client && member->map) addRole(*member);
    }
    attendance.leaderDecides =
        !joinsFight && !attendance.cannotCome.empty() && world.FindMap(departure.map)->data->isDungeon;
    return attendance;
}

// Tells everybody who can't come: perhaps the leader chooses another place then.
void SendWhoStays(World& world, const Role& leader, const Attendance& attendance) {
    for (const Role* role : attendance.cannotCome) {
        Inform(*role, NOTICE_YOU_STAY);
        for (const Role* member : MembersOf(world, leader.id)) {
            if (member != role) Inform(*member, NOTICE_STAYS, NameForNotice(*role));
        }
    }
}

bool IsAsked(const Team& team, const Role* role) { return team.answers.contains(role->id); }

// Tells everybody who was asked, and the leader, who is not asked when he calls the others to where he is.
void InformLeaderAndAsked(World& world, int64_t leader, const Team& team, int32_t notice,
                          const std::string& parameters = {}, const Role* except = nullptr) {
    for (const Role* member : MembersOf(world, leader)) {
        const bool isInformed = member->id == leader || IsAsked(team, member);
        if (isInformed && member != except) Inform(*member, notice, parameters);
    }
}

// Asks the players who can come. Those who have said yes need not do so again.
void AskWhoCanCome(World& world, const Role& leader, Team& team, const Attendance& attendance) {
    const auto previousAnswers = std::exchange(team.answers, {});
    for (const Role* player : attendance.canCome)
        team.answers[player->id] = engine::Lookup(previousAnswers, player->id);
    if (IsAsked(team, &leader)) team.answers[leader.id] = attendance.leaderDecides ? 0 : answerYes;
    team.questionEndsAt = world.now + answerSeconds;
    SendDepartureState(world, leader.id, team);
}

void EnterWhenReady(World& world, int64_t id, Team& team) {
    if (team.departure.map == 0 ||
        !std::ranges::all_of(team.answers, [](const auto& answer) { return answer.second == answerYes; }))
        return;
    Role& leader = *world.FindRole(id);
    Attendance attendance = AttendanceFor(world, leader, team.departure);
    const auto isAsked = [&](const Role* role) { return IsAsked(team, role); };
    const bool hasLeader = !isAsked(&leader) || engine::Contains(attendance.canCome, &leader);
    // Somebody who has said yes can't come any more: the leader decides anew.
    if (hasLeader && attendance.leaderDecides && std::ranges::any_of(attendance.cannotCome, isAsked)) {
        SendWhoStays(world, leader, attendance);
        return AskWhoCanCome(world, leader, team, attendance);
    }
    std::erase_if(attendance.canCome, [&](const Role* role) { return !isAsked(role); });
    // If the leader wanted to come along, nobody goes without him.
    if (attendance.canCome.empty() || !hasLeader) {
        InformLeaderAndAsked(world, id, team, NOTICE_NOT_POSSIBLE);
        return EndDepartureQuestion(world, id, team);
    }
    const Departure departure = team.departure;
    EndDepartureQuestion(world, id, team);
    departure.depart(attendance.canCome);
}

void AskForDungeon(World& world, Client& client, const QEND::MsgData_cSecretTeamStart& request) {
    const Map* map = world.FindMap(request.dungeonID);
    if (!FindTeamLedBy(world, *client.role) || !map || map->data->activityId != 0 ||
        !HasLevelFor(*client.role, *map->data))
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    if (map->data->isDungeon) return EnterDungeonOnMap(world, *client.role, request.dungeonID);
    const Place start = map->data->start;
    DepartOrAskTeam(world, *client.role,
                    {.map = start.map,
                     .mayCome =
                         [start, map](const Role& role) {
                             return role.place.map != start.map && role.map->data->IsOpen() &&
                                    HasLevelFor(role, *map->data);
                         },
                     .depart =
                         [&world, start](const std::vector<Role*>& players) {
                             for (Role* player : players) {
                                 if (player->dead) ReviveRole(world, *player);
                                 EnterMap(world, *player, start);
                             }
                         }});
}

void EndQuestionAfterRefusal(World& world, int64_t id, Team& team, const Role& role) {
    InformLeaderAndAsked(world, id, team, NOTICE_REFUSES, NameForNotice(role), &role);
    EndDepartureQuestion(world, id, team);
}

void AnswerDungeon(World& world, Client& client, const QEND::MsgData_cReplyTeamDungeon& request) {
    const Role& role = *client.role;
    Team* team = engine::Find(world.featureData.GetOrAdd<Teams>(), role.team);
    if (!team || !team->answers.contains(role.id)) return Inform(role, NOTICE_NOT_POSSIBLE);
    if (request.Reply != answerYes) return EndQuestionAfterRefusal(world, role.team, *team, role);
    team->answers[role.id] = answerYes;
    QEND::MsgData_sUpdateTeamPreparte answer;
    answer.RoleID = role.id;
    answer.RoomType = answerYes;
    SendToTeam(world, role.team, NetMsgDef::S_TEAM_UPDATE_DUNGEON_PREPARE, answer);
    EnterWhenReady(world, role.team, *team);
}

// Asks players who have become free while the leader still decides whether he goes without them.
void AskWhoBecameFree(World& world, int64_t id, Team& team) {
    if (team.departure.map == 0 || engine::Lookup(team.answers, id, answerYes) == answerYes) return;
    Role& leader = *world.FindRole(id);
    const Attendance attendance = AttendanceFor(world, leader, team.departure);
    const auto isNew = [&](const Role* role) { return !IsAsked(team, role); };
    if (engine::Contains(attendance.canCome, &leader) && std::ranges::any_of(attendance.canCome, isNew))
        AskWhoCanCome(world, leader, team, attendance);
}

void UpdateDepartures(World& world) {
    for (auto& [id, team] : world.featureData.GetOrAdd<Teams>()) {
        AskWhoBecameFree(world, id, team);
        if (team.departure.map == 0 || world.now <= team.questionEndsAt) continue;
        // A player who hasn't answered in time has refused.
        auto silent = std::ranges::find_if(team.answers, [](const auto& answer) { return answer.second != answerYes; });
        EndQuestionAfterRefusal(world, id, team, *world.FindRole(silent->first));
    }
}

void EndQuestionOfTeam(World& world, Role& role) {
    if (role.team) EndDepartureQuestion(world, role.team, world.featureData.GetOrAdd<Teams>()[role.team]);
}

constexpr Handler departureHandlers[] = {
    {NetMsgDef::C_SecretTeamStart, Needs::Role, Call<AskForDungeon>},
    {NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, Needs::Role, Call<AnswerDungeon>},
};

}  // namespace

const Feature departures{
    .name = "departures", .handlers = departureHandlers, .onRoleLeft = EndQuestionOfTeam, .onStep = UpdateDepartures};

void SendDepartureState(World& world, int64_t teamId, const Team& team) {
    QEND::MsgData_sTeamDungeonUpdate question;
    question.DungeonId = team.departure.map;
    question.Line = 1;
    for (auto [role, status] : team.answers) {
        auto record = question.RoleList.emplace_back(engine::New<QEND::MsgData_sDungeonTeamStatus>());
        record->RoleID = role;
        record->Status = status;
    }
    question.RoleListCount = static_cast<uint32_t>(question.RoleList.size());
    SendToTeam(world, teamId, NetMsgDef::S_TEAM_DUNGEON_UPDATE, question);
}

void EndDepartureQuestion(World& world, int64_t teamId, Team& team) {
    if (std::exchange(team.departure, {}).map == 0) return;
    team.answers.clear();
    SendDepartureState(world, teamId, team);
}

void DepartOrAskTeam(World& world, Role& leader, Departure departure) {
    Team* team = FindTeamLedBy(world, leader);
    if (!team) return departure.depart({&leader});
    const Attendance attendance = AttendanceFor(world, leader, departure);
    const bool isAlone = attendance.canCome == std::vector{&leader} && !attendance.leaderDecides;
    if (attendance.canCome.empty() || (!isAlone && team->departure.map != 0))
        return Inform(leader, NOTICE_NOT_POSSIBLE);
    SendWhoStays(world, leader, attendance);
    EndDepartureQuestion(world, leader.id, *team);
    if (isAlone) return departure.depart({&leader});
    team->departure = std::move(departure);
    AskWhoCanCome(world, leader, *team, attendance);
}

}  // namespace sample
