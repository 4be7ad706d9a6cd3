// The teams as the server keeps them, and what all that players do with them stands on. Who comes and goes is in
// Teams.cpp, the search for mates in TeamSearch.cpp, and how a team enters a place together in Departures.cpp.
#pragma once

#include <map>
#include <set>

#include "server/Client.h"
#include "server/Teams.h"
#include "server/World.h"

namespace sample {

constexpr int32_t accepts = 1;  // a yes in Operate, Reply and Status
constexpr int32_t noTarget = 1000;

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

std::vector<Role*> MembersOf(World& world, int64_t team);
// The team that he leads, if he does.
Team* LedBy(World& world, const Role& role);
bool CanInvite(World& world, const Role& leader);
// Whether he looks for mates.
bool IsSearching(World& world, const Role& role);
void EndSearch(World& world, const Role& role);
// Guests lead nobody: whoever goes along with one leads him.
void JoinTeam(World& world, Role& role, Role& leader);

template <class M>
void TellTeam(World& world, int64_t team, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    for (const Role* member : MembersOf(world, team)) {
        if (member->client && member != except) member->client->Send(message, body);
    }
}

// The question whether all enter a dungeon. It ends when others belong to the team than were asked.
void TellQuestion(World& world, int64_t id, const Team& team);
void EndQuestion(World& world, int64_t id, Team& team);

}  // namespace sample
