/*
 * Runs dungeons as timed fights against waves of monsters, and records what each role has used up
 * and won. A run lives in the featureData of its map, and a role's records in its own
 * RoleDungeons, which DungeonsOf brings up to the current day. EnterDungeon checks who may come,
 * BeginRun prepares the map and the first wave, and EnterRun takes a try and sends the player in.
 * Then UpdateDungeons carries the run on: UpdateRun starts the clock, UpdateWave counts monsters,
 * and EndRun rates and pays. A finished run lingers until its players go on or leave.
 */
#include "server/Dungeons.h"

#include <algorithm>
#include <ranges>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Dungeon.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/DungeonMessages.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/TeamBook.h"
#include "server/Things.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

// It lies before `startsAt`, so it costs neither fighting time nor stars.
constexpr double countdown = 4;     // seconds in which a game counts down
constexpr double staySeconds = 30;  // seconds that everybody may stay after the end

// A run through a dungeon. Each has a copy of the map for itself.
struct Run {
    // The variant for the lowest level in the group, set by BeginRun. The functions below use it
    // without a check for null.
    const DungeonData* data = nullptr;
    std::vector<int64_t> monsters = {};  // ids, of this wave
    int32_t monstersLeft = 0;            // how many of them live
    bool hasBegun = false;               // a player has loaded the map
    bool isOver = false;
    // `endsAt` is the end of the fight while the run goes on, and the end of the stay once EndRun
    // has set it anew.
    double startsAt = 0, endsAt = 0;
    int32_t stars = 0;  // won, once it is over
    // The roles that have got the state of the run, each with its `disconnectedAt` of that moment.
    std::map<int64_t, double> informedRoles = {};
};

// Having a Run is what makes a map a dungeon. So this asks with Find first: GetOrAdd alone would
// turn every map that is asked about into one.
Run* FindRunIn(Map& map) { return map.featureData.Find<Run>() ? &map.featureData.GetOrAdd<Run>() : nullptr; }
Run* FindRunOf(const Role& role) { return role.map ? FindRunIn(*role.map) : nullptr; }

// Goes through a copy of the list, since `each` may send players out of the map.
template <class F>
void ForEachPlayerIn(const Map& map, F&& each) {
    for (Role* role : std::vector(map.roles)) each(*role);
}

// --- The course of a run

void SendClock(const World& world, Role& role, const Run& run) {
    // A role can be in the run while its connection is lost; then there is nobody to send to.
    if (!role.client) return;
    QEND::MsgData_sDungeonCountDown clock;
    clock.id = run.data->id;
    clock.line = static_cast<int32_t>(run.data->waves.size());
    clock.time = world.SecondsUntil(run.endsAt);
    role.client->Send(NetMsgDef::S_DungeonCountDown, clock);
}

// Tells a player how many waves are beaten, which opens doors, and how many monsters of this one are left.
void SendRunGoal(Role& role, const Run& run, int32_t beaten) {
    if (!role.client) return;
    QEND::MsgData_sStoryStep step;
    step.stepId = beaten;
    step.id = run.monstersLeft;
    role.client->Send(NetMsgDef::S_StoryStep, step);
    // The goal counts waves from 1: with 2 beaten it names wave 3. After the end there is no
    // further goal, and beaten + 1 could point past the last wave.
    if (!run.isOver) MessagesOf(run.data->kind).sendGoal(role, *run.data, beaten + 1, run.monstersLeft);
}

// Zero stars tell the game that the run was lost.
void SendRunResult(Role& role, const Run& run) {
    if (!role.client) return;
    QEND::MsgData_sDungeonPassResult result;
    result.id = run.data->id;
    result.result = run.stars;
    role.client->Send(NetMsgDef::S_DungeonPassResult, result);
}

// Needs `wavesBeaten` to be a valid index into the waves. UpdateWave sees to that by ending the
// run after the last one instead of calling this again.
void SpawnWave(World& world, Map& map, Run& run) {
    run.monsters.clear();
    for (const ThingData& group : run.data->waves[static_cast<size_t>(map.wavesBeaten)]) {
        for (int32_t i = 0; i < group.count; ++i) run.monsters.push_back(Summon(world, map, group));
    }
    run.monstersLeft = static_cast<int32_t>(run.monsters.size());
}

// Lets the monsters' time run out instead of erasing them, so the list does not change during the
// loop. Things with an owner stay.
void RemoveMonsters(World& world, Map& map) {
    AddNewThings(map);
    for (Thing& thing : map.things) {
        if (thing.monster && !thing.owner) thing.staysUntil = world.now;
    }
}

// Zero stars mean a defeat; it is recorded and shown like a victory, but pays nothing and clears
// the map of monsters.
void EndRun(World& world, Map& map, Run& run, int32_t stars) {
    run.isOver = true;
    run.stars = stars;
    run.monstersLeft = 0;
    run.endsAt = world.now + staySeconds;
    if (stars == 0) RemoveMonsters(world, map);
    ForEachPlayerIn(map, [&](Role& role) {
        // Before he is paid: his game shows the reward for the level that he has now.
        SendClock(world, role, run);
        SendRunResult(role, run);
        DungeonRecord& record = RecordOf(role, *run.data);
        // Must be worked out before the next line raises `bestStars`, or no victory would ever
        // count as the first.
        const bool first = record.bestStars == 0 && stars > 0;
        record.bestStars = std::max(record.bestStars, stars);
        if (stars > 0) {
            auto& highest = DungeonsOf(role).highestSinceRestart[run.data->kind];
            highest = std::max(highest, run.data->id);
            // Rides are paid later, by GivePendingDungeonRewards; the other kinds are paid on the
            // spot.
            record.rewardPending = run.data->kind == DungeonKind::Rides;
            if (!record.rewardPending) GiveDungeonReward(world, role, *run.data);
        }
        // Record and reward come before this check, so a player whose connection is lost at the
        // end still gets both.
        if (!role.client) return;
        MessagesOf(run.data->kind).sendEnded(role, *run.data, stars, first);
        MessagesOf(run.data->kind).sendList(world, role);
    });
}

// A victory is worth one star, plus one for each time limit that was kept. With limits of 60 and
// 120 seconds, 90 seconds give 1 + 1 = 2 stars, and exactly 60 seconds give 3.
int32_t StarsOf(const DungeonData& data, double seconds) {
    return 1 + static_cast<int32_t>(
                   std::ranges::count_if(data.starTimes, [&](double within) { return seconds <= within; }));
}

// Counts the living monsters of the wave afresh and acts only when the number has changed. A
// monster that is no longer on the map counts as beaten.
void UpdateWave(World& world, Map& map, Run& run) {
    int32_t monstersLeft = 0;
    for (int64_t id : run.monsters) {
        Thing* monster = FindThing(map, id);
        if (!monster) continue;
        if (!monster->dead)
            ++monstersLeft;
        else
            monster->staysUntil = std::min(monster->staysUntil, monster->restsUntil);  // none of them returns
    }
    if (monstersLeft == run.monstersLeft) return;
    run.monstersLeft = monstersLeft;
    if (monstersLeft == 0) {
        // The order matters: SpawnWave picks the wave by this number and sets `monstersLeft`, and
        // the message at the end sends both. When wave 1 of 3 falls, players hear of 1 wave beaten
        // and the full count of wave 2.
        ++map.wavesBeaten;
        if (map.wavesBeaten == static_cast<int32_t>(run.data->waves.size()))
            EndRun(world, map, run, StarsOf(*run.data, world.now - run.startsAt));
        else
            SpawnWave(world, map, run);
    }
    ForEachPlayerIn(map, [&](Role& role) { SendRunGoal(role, run, map.wavesBeaten); });
}

// Returns the map of this dungeon in which somebody of the role's team fights right now, or null.
Map* FindMapOfMates(World& world, const Role& role, const DungeonData& data) {
    for (const Role* teammate : MembersOf(world, role.team)) {
        const Run* run = teammate->client ? FindRunOf(*teammate) : nullptr;
        // Kind and id must both match, since ids are told apart only within a kind. A run that is
        // over can't be joined.
        if (run && !run->isOver && run->data->kind == data.kind && run->data->id == data.id) return teammate->map;
    }
    return nullptr;
}

// The try is used up here, also for those who join a run that teammates have begun.
void EnterRun(World& world, Role& role, const DungeonData& data, Map& map) {
    ++RecordOf(role, data).usedTries;
    Run& run = *FindRunIn(map);
    // Without this UpdateRun would take him for informed and not send him the clock and the goal.
    run.informedRoles.erase(role.id);  // he may have been there before
    // Before the first player has loaded the map, `endsAt` includes the countdown. With a limit of
    // 300 seconds, 304 would be left, and the clamp shows 300.
    MessagesOf(data.kind).sendEntered(role, data.id, DUNGEON_OK,
                                      std::clamp(run.endsAt - world.now, 0.0, data.timeLimit));
    MessagesOf(data.kind).sendList(world, role);  // one try less
    // Players who go on to the next layer stand on the map already.
    if (role.map == &map) return;
    Visit(role, data.start, map);
}

// Needs at least one player. The first one decides whose team is joined and which map is used
// again.
void BeginRun(World& world, const DungeonData& data, const std::vector<Role*>& players) {
    if (Map* teammatesMap = FindMapOfMates(world, *players.front(), data)) {
        for (Role* role : players) EnterRun(world, *role, data, *teammatesMap);
        return;
    }
    // The next layer lies on the same map.
    const bool continues = FindRunOf(*players.front()) != nullptr;
    Map& map = continues ? *players.front()->map : world.AddMapCopy(data.start.map);
    RemoveMonsters(world, map);
    map.wavesBeaten = 0;
    // The monsters are those for the lowest level among the players.
    const auto level = [](const Role* role) { return role->Get(QEND::eaLevel); };
    const DungeonData& fittingData = data.ForLevel(std::ranges::min(players | std::views::transform(level)));
    // Assigning a whole new Run also resets what the last layer left behind: `hasBegun`, `isOver`,
    // the stars and the informed roles. `endsAt` is provisional until UpdateRun sees the first
    // player with a loaded map.
    Run& run =
        map.featureData.GetOrAdd<Run>() = {.data = &fittingData, .endsAt = world.now + countdown + data.timeLimit};
    SpawnWave(world, map, run);
    for (Role* role : players) EnterRun(world, *role, data, map);
    // Players who can't come along go home.
    ForEachPlayerIn(map, [&](Role& role) {
        if (!engine::Contains(players, &role)) LeaveDungeon(world, role);
    });
}

// --- Who may enter

bool IsFreeToEnter(const Role& role, const DungeonData& data) {
    if (role.dead || !role.hasLoadedMap || !role.client || role.fightsPlayers) return false;
    // From inside a dungeon one can go on only after its end, and only to a dungeon on the same
    // map.
    if (const Run* run = FindRunOf(role)) return run->isOver && run->data->start.map == data.start.map;
    return CanStartVisit(role);
}

// Returns whether a layer is the role's next one. Dungeons without layers always are.
bool IsNextLayer(Role& role, const DungeonData& data) {
    if (data.kind != DungeonKind::Rides && data.kind != DungeonKind::Beasts) return true;
    // A kind without an entry starts at 0, so layer 1 comes first. After winning layer 3 only
    // layer 4 is open, not 3 again.
    return data.id == DungeonsOf(role).highestSinceRestart[data.kind] + 1;
}

bool CanEnter(Role& role, const DungeonData& data) {
    return IsFreeToEnter(role, data) && role.Get(QEND::eaLevel) >= data.level && TriesLeft(role, data) > 0 &&
           IsNextLayer(role, data);
}

// --- The feature

void UpdateRun(World& world, Map& map, Run& run) {
    // Each role is told once per connection. A new `disconnectedAt` no longer matches the one
    // noted here, so a player who comes back is told again.
    ForEachPlayerIn(map, [&](Role& role) {
        // A player who has lost his connection may have missed how it went on.
        const double* informedAt = engine::Find(run.informedRoles, role.id);
        if (!role.hasLoadedMap || !role.client || (informedAt && *informedAt == role.disconnectedAt)) return;
        // Only the first player to load the map starts the clock. At time 1000 with a limit of
        // 300, the run starts at 1004 and ends at 1304; those who load later share that clock.
        if (!std::exchange(run.hasBegun, true)) {
            run.startsAt = world.now + countdown;
            run.endsAt = run.startsAt + run.data->timeLimit;
        }
        run.informedRoles[role.id] = role.disconnectedAt;
        SendClock(world, role, run);
        SendRunGoal(role, run, map.wavesBeaten);
        if (run.isOver) SendRunResult(role, run);
    });
    if (run.isOver && world.now >= run.endsAt) {
        ForEachPlayerIn(map, [&](Role& role) { LeaveDungeon(world, role); });
    } else if (!run.isOver && run.hasBegun) {
        // Defeat is checked before the wave is counted, so a last monster that falls in the step
        // in which time runs out no longer brings victory. all_of is true for an empty list, but
        // UpdateDungeons passes over maps without roles.
        if (std::ranges::all_of(map.roles, &Role::dead) || world.now >= run.endsAt)
            EndRun(world, map, run, 0);
        else
            UpdateWave(world, map, run);
    }
}

void UpdateDungeons(World& world) {
    // Reads the stored day directly, because DungeonsOf would move it to today and the change
    // would go unnoticed.
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        if (role.featureData.GetOrAdd<RoleDungeons>().day != Today())
            SendDungeonLists(world, role);  // with the new day's tries
    });
    for (Map& map : world.maps) {
        Run* run = map.roles.empty() ? nullptr : FindRunIn(map);
        if (run) UpdateRun(world, map, *run);
    }
}

// `UpdateRun` tells everybody in the dungeon how the run stands.
void SendDungeonsOnConnect(World& world, Role& role) {
    SendDungeonLists(world, role);
    if (const Run* run = FindRunOf(role))
        MessagesOf(run->data->kind)
            .sendEntered(role, run->data->id, DUNGEON_OK, std::max(0.0, run->endsAt - world.now));
}

// Entries are saved as plain lists of numbers, so their order must match the positions that
// LoadDungeons reads. A kind's restarts are saved along with its entry in `highestSinceRestart`.
Json SaveDungeons(const Role& role) {
    const auto* own = role.featureData.Find<RoleDungeons>();
    if (!own) return Json::Object();
    Json records = Json::Array(), layers = Json::Array();
    for (const auto& [key, record] : own->records)
        records.Add(Json::Array({static_cast<int32_t>(key.first), key.second, record.usedTries, record.boughtTries,
                                 record.bestStars, record.rewardPending ? 1 : 0}));
    for (auto [kind, layer] : own->highestSinceRestart)
        layers.Add(Json::Array({static_cast<int32_t>(kind), layer, engine::Lookup(own->restarts, kind)}));
    return Json::Object({{"day", own->day},
                         {"records", records},
                         {"layers", layers},
                         {"chests", WriteNumbers(own->chests)},
                         {"sweep", Json::Array({own->sweep.id, own->sweep.times})}});
}

void LoadDungeons(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleDungeons>();
    // Keeping the saved day lets DungeonsOf notice on first use that the tries are from an earlier
    // day.
    own.day = json.At("day").Int();
    auto number = [](const Json& entry, size_t i) { return ReadInt(entry.Items().at(i)); };
    for (const Json& entry : json.At("records").Items())
        own.records[{static_cast<DungeonKind>(number(entry, 0)), number(entry, 1)}] = {
            number(entry, 2), number(entry, 3), number(entry, 4), number(entry, 5) != 0};
    for (const Json& entry : json.At("layers").Items()) {
        own.highestSinceRestart[static_cast<DungeonKind>(number(entry, 0))] = number(entry, 1);
        own.restarts[static_cast<DungeonKind>(number(entry, 0))] = number(entry, 2);
    }
    // The sweep and the chests may be absent from the saved data; then they keep their defaults.
    if (const Json* sweep = json.Find("sweep")) own.sweep = {number(*sweep, 0), number(*sweep, 1)};
    if (const Json* chests = json.Find("chests")) ReadNumbers(*chests, own.chests);
}

}  // namespace

const Feature dungeons{.name = "dungeons",
                       .handlers = DungeonHandlers(),
                       .onConnected = SendDungeonsOnConnect,
                       .onRoleLeft = [](World& world, Role& role) { GivePendingDungeonRewards(world, role); },
                       .onStep = UpdateDungeons,
                       .write = SaveDungeons,
                       .read = LoadDungeons};

// Resets the tries and restarts when the day has changed. Stars, layers, chests, the sweep and
// pending rewards outlast the day. Code that reads tries has to come through here, or it may see
// yesterday's.
RoleDungeons& DungeonsOf(Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleDungeons>();
    if (own.day == Today()) return own;
    own.day = Today();
    own.restarts.clear();
    for (auto& [key, record] : own.records) record.usedTries = record.boughtTries = 0;
    return own;
}

// Makes an empty record on first use. A reference to it stays valid when others are added, since
// std::map doesn't move its entries.
DungeonRecord& RecordOf(Role& role, const DungeonData& data) { return DungeonsOf(role).records[{data.kind, data.id}]; }

const DungeonData* FindDungeon(const World& world, DungeonKind kind, int32_t id) {
    return engine::FindIf(world.data.dungeons,
                          [&](const DungeonData& data) { return data.kind == kind && data.id == id; });
}

// With 2 tries a day, 1 bought and 3 used, none is left. The result stays at 0 even if the tables
// now allow fewer than were used.
int32_t TriesLeft(Role& role, const DungeonData& data) {
    const DungeonRecord& record = RecordOf(role, data);
    return std::max(0, data.tries + record.boughtTries - record.usedTries);
}

void EnterDungeon(World& world, Role& leader, DungeonKind kind, int32_t id) {
    const DungeonData* data = FindDungeon(world, kind, id);
    if (!data || !CanEnter(leader, *data)) return MessagesOf(kind).sendEntered(leader, id, DUNGEON_REFUSED, 0);
    // Players who are in the same dungeon go on with him, without a question.
    if (FindRunOf(leader)) {
        // The leader goes first, as BeginRun relies on that. Those who fail CanEnter are left out
        // of the list, and BeginRun sends them home.
        std::vector<Role*> players{&leader};
        for (Role* other : leader.map->roles) {
            if (other != &leader && CanEnter(*other, *data)) players.push_back(other);
        }
        return BeginRun(world, *data, players);
    }
    // A leader takes along all members of his team who can come.
    DepartOrAskTeam(world, leader,
                    {.map = data->start.map,
                     .mayCome = [data](Role& other) { return CanEnter(other, *data); },
                     .depart = [&world, data](const std::vector<Role*>& players) { BeginRun(world, *data, players); }});
}

// Takes the first dungeon on the map, then any later one that is the next layer. With layers 1 to
// 5 and 2 won, layer 1 gives way to 3. When all are won, layer 1 remains and EnterDungeon refuses
// it. Without a dungeon on the map nothing happens.
void EnterDungeonOnMap(World& world, Role& leader, int32_t map) {
    const DungeonData* next = nullptr;
    for (const DungeonData& data : world.data.dungeons) {
        if (data.start.map == map && (!next || IsNextLayer(leader, data))) next = &data;
    }
    if (next) EnterDungeon(world, leader, next->kind, next->id);
}

void LeaveDungeon(World& world, Role& role) {
    const Run* run = FindRunOf(role);
    if (!run) return;
    ForEachPlayerIn(*role.map, [&](const Role& other) {
        if (!run->isOver && &other != &role) Inform(other, NOTICE_LEFT_DUNGEON, NameForNotice(role));
    });
    MessagesOf(run->data->kind).sendQuit(role);
    GivePendingDungeonRewards(world, role);  // his game may not have heard that it can ask
    // Comes last, because the steps above still need the role on the dungeon's map and its run.
    ReturnFromVisit(world, role);
}

bool ExtendDungeonTime(World& world, Role& role, double seconds) {
    Run* run = FindRunOf(role);
    if (!run || run->isOver) return false;
    // `startsAt` stays as it was, so the added time does not make stars easier to win.
    run->endsAt += seconds;
    ForEachPlayerIn(*role.map, [&](Role& player) { SendClock(world, player, *run); });
    return true;
}

// Counts the daily task and pays once per try, so a sweep of 3 counts as 3. A `dailyTask` of 0
// means that this kind has none.
void GiveDungeonReward(World& world, Role& role, const DungeonData& data, int32_t times) {
    const int32_t dailyTask = MessagesOf(data.kind).dailyTask;
    for (int32_t i = 0; i < times; ++i) {
        if (dailyTask) CountDailyTask(world, role, dailyTask);
        GiveRewardOrMailIt(world, role, data.reward, "From the dungeon");
    }
}

bool GivePendingDungeonRewards(World& world, Role& role) {
    bool hasGiven = false;
    for (auto& [key, record] : DungeonsOf(role).records) {
        const DungeonData* data = record.rewardPending ? FindDungeon(world, key.first, key.second) : nullptr;
        if (!data) continue;
        // Cleared before paying, so that one victory can't be paid twice. A reward whose dungeon
        // is not in the tables stays pending.
        record.rewardPending = false;
        GiveDungeonReward(world, role, *data);
        hasGiven = true;
    }
    return hasGiven;
}

// Refuses the whole number when it exceeds the tries left: with 3 left, 4 are refused and nothing
// is used up. A sweep changes neither the stars nor the highest layer.
DungeonResult SweepDungeon(World& world, Role& role, const DungeonData& data, int32_t times) {
    DungeonRecord& record = RecordOf(role, data);
    if (times < 1 || times > TriesLeft(role, data) || record.bestStars < maxStars) return DUNGEON_REFUSED;
    record.usedTries += times;
    GiveDungeonReward(world, role, data, times);
    return DUNGEON_OK;
}

}  // namespace sample
