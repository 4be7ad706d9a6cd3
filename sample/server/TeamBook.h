// The teams as the server keeps them, and the functions that all features for teams share. Joining and leaving is in
// Teams.cpp, the search for teammates in TeamSearch.cpp, and how a team enters a place together in Departures.cpp.
#pragma once

#include <map>
#include <set>

#include "server/Client.h"
#include "server/Teams.h"
#include "server/World.h"

namespace sample {

constexpr int32_t answerYes = 1;  // a yes in Operate, Reply and Status
constexpr int32_t noTarget = 1000;

// A team. Its id is that of its leader.
struct Team {
    int32_t targetId = noTarget, minPower = 0, minGloryLevel = 0;
    bool acceptsEverybody = false;  // everybody who asks may join
    std::set<int64_t> applicants = {};
    Departure departure = {};  // where its members are asked to go; map 0 without a question
    double questionEndsAt = 0;
    std::map<int64_t, int32_t> answers = {};  // by ids of members: 0 has not answered, 1 comes along
};
using Teams = std::map<int64_t, Team>;

std::vector<Role*> MembersOf(World& world, int64_t teamId);
// Returns the team that this role leads, or null.
Team* FindTeamLedBy(World& world, const Role& role);
// Returns whether the role's team has other members, also absent ones. Whoever is alone in his team can join another
// one.
bool HasTeammates(World& world, const Role& role);
bool CanInvite(World& world, const Role& leader);
// Returns whether the role looks for teammates.
bool IsSearchingTeammates(World& world, const Role& role);
void EndTeammateSearch(World& world, const Role& role);
// Puts `role` into the team of `leader`, or the other way round if `leader` is a guest: guests never lead. A team in
// which `role` was alone ends.
void JoinTeam(World& world, Role& role, Role& leader);

template <class M>
void SendToTeam(World& world, int64_t teamId, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    for (const Role* member : MembersOf(world, teamId)) {
        if (member->client && member != except) member->client->Send(message, body);
    }
}

// Sends a team where it is asked to go, and who has said yes; without a question, that there is none.
void SendDepartureState(World& world, int64_t teamId, const Team& team);
// Takes the question back. Call this when somebody joins or leaves the team.
void EndDepartureQuestion(World& world, int64_t teamId, Team& team);

}  // namespace sample
