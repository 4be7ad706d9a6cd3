/*
 * Lets players fight for places in a ranking whose other places come from a table of fighters in
 * the game data. What a player has reached lives in his `RoleArena`, which requests and steps
 * fetch through `GetTodaysArena`, so that a new day resets his tries. `Challenge` opens a fight by
 * setting `opponentRank`, then either decides it at once by chance or summons an opponent.
 * `UpdateArena` watches a summoned opponent until somebody dies, the time runs out or the player
 * is gone. However a fight ends, `EndArenaFight` clears `opponentRank`, writes the record, settles
 * the rank and gives the reward, so that it counts once.
 */
#include "server/Arena.h"

#include <algorithm>
#include <deque>

#include "net/NetMsgDef.h"
#include "net/msg/Arena.h"
#include "net/msg/Dungeon.h"
#include "server/Accounts.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/Things.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

// The numbers run opposite to `PastFight::won`: a victory is 0 here, but 1 in the record.
enum ArenaResult : int32_t { ARENA_WON = 0, ARENA_LOST = 1 };

constexpr int32_t maxRanksAbove = 3;     // how many ranks above his own he may challenge
constexpr int64_t fighterIdBase = 9000;  // a fighter in the list has this id plus his rank
constexpr int32_t arenaTask = 17;
constexpr size_t maxRecords = 20;

struct PastFight {
    int32_t won;
    int64_t time;
    std::string name;
};

struct RoleArena {
    int32_t rank = 0;  // 0 until he has won one
    int64_t day = 0;
    int32_t tries = 0, wins = 0;  // `tries`: today; `wins`: ever
    double readyAt = 0;
    std::deque<PastFight> records;

    int32_t opponentRank = 0;  // the rank of his opponent; 0 once the fight is decided
    int64_t opponent = 0;      // id of an opponent that the server plays
    // On the clock of `world.now`, like `readyAt`; `SendOpponent` turns it into Unix time for the
    // game.
    double endsAt = 0;
};

RoleArena& GetTodaysArena(Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleArena>();
    // The day is saved along with the tries, so tries loaded from an earlier day are dropped at
    // the first access today.
    if (own.day != Today()) {
        own.day = Today();
        own.tries = 0;
    }
    return own;
}

// Returns his rank today. Until he has won one he is the last, and also if there are no longer so many fighters.
int32_t ArenaRankOf(const World& world, const RoleArena& own) {
    // With 10 fighters the last place is 11: a stored rank of 0 or 15 gives 11, and a rank of 4
    // stays 4. The stored rank itself is left alone.
    const auto last = static_cast<int32_t>(world.data.arena.fighters.size()) + 1;
    return own.rank > 0 ? std::min(own.rank, last) : last;
}

// Returns the fighter who has this rank. The table has no row for the player, so those behind him stand one row
// earlier.
const FighterData& FighterAtRank(const World& world, const RoleArena& own, int32_t rank) {
    // At own rank 4, rank 3 is index 2 and rank 5 is index 3, because rank 4 is the player
    // himself. The answer therefore depends on his present rank, and his own rank must not be
    // asked for.
    return world.data.arena.fighters.at(static_cast<size_t>(rank < ArenaRankOf(world, own) ? rank : rank - 1) - 1);
}

// Returns whether he may challenge this rank: one of those before him. The first one defends his place against the
// second.
bool MayChallenge(const World& world, const RoleArena& own, int32_t rank) {
    // From rank 11 he may challenge 8, 9 and 10; from rank 2 just 1.
    const int32_t ownRank = ArenaRankOf(world, own);
    return ownRank == 1 ? rank == 2 && !world.data.arena.fighters.empty()
                        : rank >= 1 && rank < ownRank && ownRank - rank <= maxRanksAbove;
}

void SendArenaInfo(World& world, Client& client, const QEND::MsgData_cReqMeArenaInfo&) {
    const RoleArena& own = GetTodaysArena(*client.role);
    QEND::MsgData_sResMeArenaInfo info;
    info.Rank = info.RankAt0 = ArenaRankOf(world, own);
    info.ChallengeTimes = own.tries;
    info.MaxChallengeTimes = world.data.arena.triesPerDay;
    info.CD = world.SecondsUntil(own.readyAt);
    info.WinTimes = own.wins;
    client.Send(NetMsgDef::S_ARENAINFO, info);
}

void SendOpponentList(World& world, Client& client, const QEND::MsgData_cReqArenaList& request) {
    const RoleArena& own = GetTodaysArena(*client.role);
    QEND::MsgData_sResArenaList list;
    list.Type = request.Type;
    const int32_t ownRank = ArenaRankOf(world, own);
    // The range may reach past both ends: from rank 2 it runs from -1 to 3, and `MayChallenge`
    // lets only 1 through. The step beyond his own rank is there for the first, who gets the
    // second.
    for (int32_t rank = ownRank - maxRanksAbove; rank <= ownRank + 1; ++rank) {
        if (!MayChallenge(world, own, rank)) continue;
        const FighterData& fighter = FighterAtRank(world, own, rank);
        auto entry = list.List.emplace_back(engine::New<QEND::MsgData_sResArenaRoleVo>());
        // The id follows the rank and not the fighter: rank 8 gives 9008, whoever stands there.
        entry->RoleID = fighterIdBase + rank;
        entry->Name = fighter.likeness.name;
        entry->Power = fighter.power;
        entry->Rank = rank;
        entry->Job = fighter.likeness.job;
        entry->Weapon = fighter.weapon;
        entry->Dress = fighter.dress;
    }
    list.Size = static_cast<uint32_t>(list.List.size());
    client.Send(NetMsgDef::S_ARENALIST, list);
}

void SendPastFights(World&, Client& client, const QEND::MsgData_cReqArenaRecord&) {
    QEND::MsgData_sResArenaRecord list;
    // The newest fight comes first, as `EndArenaFight` adds at the front. `ID` carries 1 for a
    // victory and 0 for a defeat.
    for (const PastFight& record : GetTodaysArena(*client.role).records) {
        auto entry = list.List.emplace_back(engine::New<QEND::MsgData_sResArenaRecordItem>());
        entry->ID = record.won;
        entry->Time = record.time;
        entry->Param = record.name;
    }
    list.Size = static_cast<uint32_t>(list.List.size());
    client.Send(NetMsgDef::S_ARENARECORD, list);
}

// Tells which map he visits, not whether a fight is going on: after the decision he stays there
// until he returns.
bool IsInArena(const World& world, const Role& role) { return role.IsVisiting(world.data.arena.start.map); }

const RewardData& RewardFor(const World& world, const Role& role, ArenaResult result) {
    return (result == ARENA_WON ? world.data.arena.winReward : world.data.arena.loseReward)
        .ForLevel(role.Get(QEND::eaLevel));
}

void SendFightResult(const World& world, const Role& role, const RoleArena& own) {
    QEND::MsgData_sResArenaChallenge message;
    // Needs at least one record, so a fight has to be decided before this is called. The rank sent
    // is the one after the fight.
    message.Result = own.records.front().won ? ARENA_WON : ARENA_LOST;
    message.Rank = ArenaRankOf(world, own);
    message.Exp = engine::ToInt(RewardFor(world, role, static_cast<ArenaResult>(message.Result)).experience);
    if (role.client) role.client->Send(NetMsgDef::S_ARENACHALLENGE, message);
}

void SendOpponent(const World& world, const Role& role, const RoleArena& own) {
    QEND::MsgData_sResEnterArena enter;
    enter.guidVirtualPlayer = own.opponent;
    // With `endsAt` at 500 and `now` at 440, the game is told a time 60 seconds from the present.
    enter.endTime = World::UnixTime() + engine::ToInt<int64_t>(own.endsAt - world.now);
    role.client->Send(NetMsgDef::S_ARENAENTER, enter);
}

// Ends the fight. The winner gets the better one of their two places.
void EndArenaFight(World& world, Role& role, RoleArena& own, ArenaResult result, bool sendsResult = true) {
    const int32_t rank = std::exchange(own.opponentRank, 0);
    // Has to come before the rank changes, because `FighterAtRank` depends on it. At rank 4
    // against rank 3 it finds index 2; once he is third himself, it would find index 1, which is
    // another fighter.
    own.records.push_front({result == ARENA_WON, World::UnixTime(), FighterAtRank(world, own, rank).likeness.name});
    if (own.records.size() > maxRecords) own.records.pop_back();
    // Winning against a better rank takes that rank, and losing as the first against the second
    // makes him second. Losing to a better rank or winning as the first makes the two sides
    // differ, and he keeps his place.
    if ((result == ARENA_WON) == (rank < ArenaRankOf(world, own))) own.rank = rank;
    if (result == ARENA_WON) ++own.wins;
    // Sent before the reward is given, so that both look it up at the same level.
    if (sendsResult) SendFightResult(world, role, own);
    GiveRewardOrMailIt(world, role, RewardFor(world, role, result), "From the arena");
}

// An arena without an activity is an open map: `CanStartVisit` alone would allow a second fight there.
bool MayFight(const World& world, const Role& role, const RoleArena& own, int32_t rank) {
    return MayChallenge(world, own, rank) && own.tries < world.data.arena.triesPerDay && world.now >= own.readyAt &&
           !IsInArena(world, role) && CanStartVisit(role);
}

void Challenge(World& world, Client& client, const QEND::MsgData_cReqArenaChallenge& request) {
    Role& role = *client.role;
    RoleArena& own = GetTodaysArena(role);
    const ArenaData& arena = world.data.arena;
    // Tells a game that believed otherwise how it stands.
    if (!MayFight(world, role, own, request.Rank)) return SendArenaInfo(world, client, {});
    // Looked up only after the rank has been checked, since `at` throws for a row that does not
    // exist.
    const FighterData& fighter = FighterAtRank(world, own, request.Rank);
    Map& arenaMap = world.AddMapCopy(arena.start.map);
    ++own.tries;
    own.readyAt = world.now + arena.cooldown;
    own.opponentRank = request.Rank;
    CountDailyTask(world, role, arenaTask);
    if (fighter.steered) {
        own.opponent = Summon(world, arenaMap, fighter.likeness);
        own.endsAt = world.now + arena.fightSeconds;
        SendOpponent(world, role, own);
    } else {
        // Decided before he even enters: with power 300 against 100 he wins when the fraction is
        // below 0.75. The visit still follows, and `UpdateArena` then finds no open fight.
        const double power = role.Get(QEND::eaPower);
        EndArenaFight(world, role, own,
                      world.random.Fraction() < power / (power + fighter.power) ? ARENA_WON : ARENA_LOST);
    }
    SetAttributes(role, {{QEND::eaHp, role.Get(QEND::eaMaxHp)}});  // he begins with full health, like his opponent
    Visit(role, arena.start, arenaMap);
}

void DismissOpponent(const World& world, const Role& role, RoleArena& own) {
    // Swapping the id for 0 makes a second call do nothing.
    const int64_t id = std::exchange(own.opponent, 0);
    if (!id || !IsInArena(world, role)) return;  // if he has left, the empty map is deleted with the opponent
    // Things that still wait to be added go in first, so that the search does not miss an opponent
    // summoned a moment ago.
    AddNewThings(*role.map);
    if (Thing* opponent = FindThing(*role.map, id)) opponent->staysUntil = world.now;
}

// Ends a fight that the player leaves: he has lost it.
void GiveUpFight(World& world, Role& role, RoleArena& own) {
    DismissOpponent(world, role, own);
    // This is 0 once the fight is decided, so leaving afterwards costs him nothing.
    if (own.opponentRank) EndArenaFight(world, role, own, ARENA_LOST);
}

void LeaveArena(World& world, Client& client, const QEND::MsgData_cReqExitArena&) {
    Role& role = *client.role;
    RoleArena& own = GetTodaysArena(role);
    if (!IsInArena(world, role)) return;
    // Has to happen before he returns, because the opponent is looked for on the map where he is
    // now.
    GiveUpFight(world, role, own);
    ReturnFromVisit(world, role);
}

void UpdateArena(World& world) {
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        RoleArena& own = GetTodaysArena(role);
        if (!own.opponentRank) return;
        if (!IsInArena(world, role)) {  // he has left by another way, and plays something else
            // Only forgets the id, since the opponent is not on his present map.
            own.opponent = 0;
            return EndArenaFight(world, role, own, ARENA_LOST, false);
        }
        const Thing* opponent = FindThing(*role.map, own.opponent);
        // An opponent that is no longer on the map counts as beaten. If both are dead, or the time
        // runs out first, the player has lost.
        const bool won = !opponent || opponent->dead;
        if (!won && !role.dead && world.now < own.endsAt) return;
        DismissOpponent(world, role, own);
        EndArenaFight(world, role, own, won && !role.dead ? ARENA_WON : ARENA_LOST);
    });
}

void SendArenaOnConnect(World& world, Role& role) {
    const RoleArena& own = GetTodaysArena(role);
    if (!IsInArena(world, role))
        SendArenaInfo(world, *role.client, {});
    else if (own.opponentRank)
        SendOpponent(world, role, own);
    else
        SendFightResult(world, role, own);
}

void GiveUpFightOnLeaving(World& world, Role& role) { GiveUpFight(world, role, GetTodaysArena(role)); }

Json SaveArena(const Role& role) {
    // A running fight and the cooldown are not written, so a freshly loaded role has neither.
    const auto* own = role.featureData.Find<RoleArena>();
    if (!own) return Json::Object();
    Json records = Json::Array();
    for (const PastFight& record : own->records) records.Add(Json::Array({record.won, record.time, record.name}));
    return Json::Object(
        {{"rank", own->rank}, {"day", own->day}, {"tries", own->tries}, {"wins", own->wins}, {"records", records}});
}

void LoadArena(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleArena>();
    own.rank = ReadRequiredInt(json, "rank");
    own.day = json.At("day").Int();
    own.tries = ReadRequiredInt(json, "tries");
    own.wins = ReadRequiredInt(json, "wins");
    for (const Json& entry : json.At("records").Items()) {
        const auto& values = entry.Items();
        // Added at the back, because the saved list already runs from newest to oldest.
        own.records.push_back({ReadInt(values.at(0)), values.at(1).Int(), values.at(2).Text()});
    }
}

// The handlers use `client.role` without checking it, so each entry has to ask for `Needs::Role`.
constexpr Handler arenaHandlers[] = {
    {NetMsgDef::C_ARENAINFO, Needs::Role, Call<SendArenaInfo>},
    {NetMsgDef::C_ARENALIST, Needs::Role, Call<SendOpponentList>},
    {NetMsgDef::C_ARENARECORD, Needs::Role, Call<SendPastFights>},
    {NetMsgDef::C_ARENACHALLENGE, Needs::Role, Call<Challenge>},
    {NetMsgDef::C_ARENAEXIT, Needs::Role, Call<LeaveArena>},
};

}  // namespace

const Feature arena{.name = "arena",
                    .handlers = arenaHandlers,
                    .onConnected = SendArenaOnConnect,
                    .onRoleLeft = GiveUpFightOnLeaving,
                    .onStep = UpdateArena,
                    .write = SaveArena,
                    .read = LoadArena};

}  // namespace sample
