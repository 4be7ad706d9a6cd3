// Players who go together: they share experience and drops, can't hurt each other, and enter dangerous places when all
// of them are ready.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature teams, teamSearch, departures;

// Lets a guest invite a player nearby who has no team yet.
void InviteNearbyPlayer(World& world, Role& leader);
void LeaveTeam(World& world, Role& role);

// A place where a team goes when everybody says yes.
struct Departure {
    int32_t map = 0;                          // the map that the question names
    std::function<bool(Role&)> mayCome = {};  // players who can't come are not asked, and stay
    std::function<void(const std::vector<Role*>& players)> depart = {};
};
// Asks the members of the leader's team, and the leader whether he goes into a dungeon without those who can't come. A
// player who has no team, or nobody to ask, goes at once.
void DepartOrAskTeam(World& world, Role& leader, Departure departure);

}  // namespace sample
