/*
 * Runs the boss fight of each activity, and counts per role the entries of the day and the digs
 * for treasure. UpdateActivities is the clock: at each step it takes every Battle on from waiting
 * to announced, to fighting, to paid out and back to waiting. Between steps
 * CountActivityBossDamage adds up the damage that decides the ranking, the payment and the digs.
 * Battles live in the world's feature data and RoleActivities in that of each role, and the
 * requests and messages read both from there. Only the role's counts and the last winners are
 * saved, so a fight doesn't outlast the server.
 */
#include "server/Activities.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "engine/text/Numbers.h"
#include "net/NetMsgDef.h"
#include "net/msg/Arena.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Quest.h"
#include "server/Accounts.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/Things.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

enum ActivityResult : int32_t { ACTIVITY_OK = 0, ACTIVITY_REFUSED = 1 };
constexpr double damageListInterval = 1;  // seconds between two lists of who has hurt the boss most

// The state of the fight with one of the bosses.
struct Battle {
    // Whether this is 0 decides which half of UpdateBattle runs. It can name a thing that the map
    // no longer has, which counts as beaten.
    int64_t boss = 0;  // his id; 0 while he stays away
    // On the clock of world.now, not Unix time. It is 0 in a new battle, which therefore has no
    // waiting time before its first boss.
    double opensAt = 0;
    bool isAnnounced = false;
    // Stays filled after the boss has fallen, until the next one comes, so that a player who
    // arrives in between still gets the final list.
    std::map<int64_t, double> damageByRole = {};  // damage, by ids of roles
    bool hasNewDamage = false;                    // the damage has changed since the players were told
    double damageSentAt = 0;
    int64_t winner = 0;  // id of the player who hurt him most last time
    std::string winnerName = {};
};
using Battles = std::map<int32_t, Battle>;

// The digs aren't bound to the day: what a role has won stays until it digs.
struct RoleActivities {
    int64_t day = 0;
    std::map<int32_t, int32_t> entriesToday;  // how often it has entered each today
    std::map<int32_t, int32_t> digsLeft;      // how often it may still dig for the treasures of each
};

// Starts the new day lazily, at the first use after the date has changed. Whoever reads or changes
// entriesToday must come through here, or he works with the counts of an earlier day. The returned
// reference belongs to the role's own record.
RoleActivities& GetTodaysActivities(Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleActivities>();
    if (own.day != Today()) {
        own.day = Today();
        own.entriesToday.clear();
    }
    return own;
}

const ActivityData* FindActivity(const World& world, int32_t id) {
    return engine::Find(world.data.activities, id, &ActivityData::id);
}

// The spawn place of each activity must name a map that the world has, since the result of FindMap
// is used unchecked.
Map& MapOfActivity(World& world, const ActivityData& activity) { return *world.FindMap(activity.boss.spawnPlace.map); }

// A living boss may have grown with his players, so his own attributes count. Without one, the
// monster from the activity's data stands in, which must be in the table: at() throws otherwise.
double MaxHealthOf(const World& world, const ActivityData& activity, const Entity* boss) {
    const Attributes& usual = world.data.monsters.at(activity.boss.config).attributes;
    return boss ? boss->Get(QEND::eaMaxHp) : usual.at(QEND::eaMaxHp);
}

// --- Messages to the game

// The bosses must go first: for each the game makes a new entry without its map, which the states fill in.
void SendBossStates(World& world, const Role& role) {
    auto& battles = world.featureData.GetOrAdd<Battles>();
    QEND::MsgData_sWorldBoss bosses;
    for (const ActivityData& activity : world.data.activities) {
        // Makes a fresh Battle when there is none yet, so an activity that UpdateBattle hasn't
        // reached shows as closed and without a winner.
        const Battle& battle = battles[activity.id];
        const Thing* boss = FindThing(MapOfActivity(world, activity), battle.boss);
        auto entry = bosses.items.emplace_back(engine::New<QEND::MsgData_sWorldBossList>());
        entry->id = activity.id;
        entry->line = 1;
        entry->state = battle.boss != 0;
        entry->roleId = battle.winner;
        entry->roleName = battle.winnerName;
        entry->hp = boss ? boss->Get(QEND::eaHp) : 0;
        entry->maxHp = MaxHealthOf(world, activity, boss);
    }
    bosses.count = static_cast<uint32_t>(bosses.items.size());
    role.client->Send(NetMsgDef::S_WorldBoss, bosses);

    QEND::MsgData_sActivityState states;
    for (const MapData& map : world.data.maps) {
        if (map.activityId == 0) continue;
        // An activity that has a map but no boss data has no Battle, and counts as open at all
        // times. The pointer stays good while other entries are added, because std::map doesn't
        // move its items.
        const Battle* battle = FindActivity(world, map.activityId) ? &battles[map.activityId] : nullptr;
        auto entry = states.items.emplace_back(engine::New<QEND::MsgData_sActivityStateList>());
        entry->id = map.activityId;
        entry->state = !battle || battle->boss != 0;
        entry->line = 1;
        entry->mapId = map.start.map;
        // The opening time and the forecast are filled in only for a closed activity.
        if (entry->state) continue;
        // opensAt is on the server's own clock, so the seconds still to go are added to the Unix
        // time that the game gets.
        entry->time = World::UnixTime() + world.SecondsUntil(battle->opensAt);
        entry->forecast = battle->isAnnounced;
    }
    states.count = static_cast<uint32_t>(states.items.size());
    role.client->Send(NetMsgDef::S_ActivityState, states);
}

// Goes by maps and not by boss data, so activities without a boss are listed too. Reading through
// GetTodaysActivities also marks the day as begun, on which UpdateActivities relies.
void SendEntryCounts(const World& world, Role& role) {
    QEND::MsgData_sActivity list;
    for (const MapData& map : world.data.maps) {
        if (map.activityId == 0) continue;
        auto entry = list.list.emplace_back(engine::New<QEND::MsgData_sActivityList>());
        entry->id = map.activityId;
        entry->dailyCount = GetTodaysActivities(role).entriesToday[map.activityId];
    }
    list.count = static_cast<uint32_t>(list.list.size());
    role.client->Send(NetMsgDef::S_Activity, list);
}

// Lists every activity with a boss, also those with 0 digs, whose state is then false.
void SendDigs(const World& world, Role& role) {
    QEND::MsgData_sWaBaoList list;
    for (const ActivityData& activity : world.data.activities) {
        auto entry = list.list.emplace_back(engine::New<QEND::MsgData_sBossWabaoList>());
        entry->bossId = activity.id;
        entry->num = GetTodaysActivities(role).digsLeft[activity.id];
        entry->state = entry->num > 0;
    }
    list.count = static_cast<uint32_t>(list.list.size());
    role.client->Send(NetMsgDef::S_WaBaoList, list);
}

// Passes over roles without a connection or a map. Those who connect later get the states from
// SendActivitiesOnConnect.
void SendBossStatesToAll(World& world) {
    world.ForEachRole([&](const Role& role) {
        if (role.client && role.map) SendBossStates(world, role);
    });
}

// Puts the highest damage first. Equal damage keeps the order of the ids, as the map is sorted and
// the sort is stable: 3 with 50, 5 with 80 and 9 with 50 come out as 5, 3, 9. Roles that the world
// can't find are left out, so the result may be shorter than damageByRole, or empty.
std::vector<std::pair<double, Role*>> RankByDamage(World& world, const Battle& battle) {
    std::vector<std::pair<double, Role*>> ranking;
    for (auto [id, damage] : battle.damageByRole) {
        if (Role* role = world.FindRole(id)) ranking.emplace_back(damage, role);
    }
    std::ranges::stable_sort(ranking, std::greater(), &std::pair<double, Role*>::first);
    return ranking;
}

QEND::MsgData_sWorldBossHurt DamageMessage(World& world, const ActivityData& activity, const Battle& battle) {
    const Thing* boss = FindThing(MapOfActivity(world, activity), battle.boss);
    QEND::MsgData_sWorldBossHurt message;
    message.hp = boss ? boss->Get(QEND::eaHp) : 0;
    message.maxHp = MaxHealthOf(world, activity, boss);
    const auto ranking = RankByDamage(world, battle);
    for (size_t rank = 0; rank < message.hurtList.size(); ++rank) {
        // Each place of the fixed list gets an entry, and those past the end of the ranking stay
        // blank.
        auto& entry = message.hurtList[rank] = engine::New<QEND::MsgData_sWorldBossHurtList>();
        if (rank >= ranking.size()) continue;
        entry->roleId = ranking[rank].second->id;
        entry->roleName = ranking[rank].second->name;
        entry->hurt = ranking[rank].first;
    }
    return message;
}

// The list has only the first few, so each player is also told his own damage. The role must have
// a client. The list is the same for everyone, which lets the caller build it once.
void SendDamage(const Role& role, const Battle& battle, const QEND::MsgData_sWorldBossHurt& all) {
    role.client->Send(NetMsgDef::S_WorldBossHurt, all);
    QEND::MsgData_sWorldBossDamage own;
    own.damage = engine::Lookup(battle.damageByRole, role.id);
    role.client->Send(NetMsgDef::S_WorldBossDamage, own);
}

// --- The course of a fight

void SpawnBoss(World& world, const ActivityData& activity, Battle& battle) {
    Map& map = MapOfActivity(world, activity);
    battle.boss = Summon(world, map, activity.boss);
    // Comes before the states are sent, because these look the boss up in the map to read his
    // health.
    AddNewThings(map);
    battle.damageByRole.clear();
    // Makes the next step send the emptied list, so that the players don't go on seeing the damage
    // of the last fight.
    battle.hasNewDamage = true;
    SendBossStatesToAll(world);
}

// Pays all who have hurt the boss and are still there. The first ones may dig more often.
void FinishBattle(World& world, const ActivityData& activity, Battle& battle) {
    Map& map = MapOfActivity(world, activity);
    if (Thing* body = FindThing(map, battle.boss)) body->staysUntil = body->restsUntil;
    // From here on the activity counts as closed. It must happen before the states go out at the
    // end, or the games would still show it as open.
    battle.boss = 0;
    battle.opensAt = world.now + activity.respawnSeconds;
    battle.isAnnounced = false;
    const auto ranking = RankByDamage(world, battle);
    // When nobody is ranked, the former winner stays.
    if (!ranking.empty()) {
        battle.winner = ranking.front().second->id;
        battle.winnerName = ranking.front().second->name;
    }
    for (size_t rank = 0; rank < ranking.size(); ++rank) {
        Role& role = *ranking[rank].second;
        // Guests and those who have left get nothing, but keep their place: if the first has gone,
        // the second is still paid as second.
        if (role.isGuest || role.map != &map) continue;
        // Ranks past the end of the list get its last number. With 5, 3 and 1 digs, rank 0 gets 5,
        // and rank 7 becomes index 2 and gets 1. The list needs at least one number, and unused
        // digs from earlier fights are kept.
        GetTodaysActivities(role).digsLeft[activity.id] +=
            activity.digsByRank[std::min(rank, activity.digsByRank.size() - 1)];
        if (role.client) {  // else he hears it when he is back
            // Before he is paid: his game tells the reward for the level that he has now.
            SendDigs(world, role);
            QEND::MsgData_sActivityFinish finish;
            finish.id = activity.id;
            role.client->Send(NetMsgDef::S_ActivityFinish, finish);
        }
        GiveRewardOrMailIt(world, role, activity.reward, "From the boss fight");
    }
    SendBossStatesToAll(world);
}

// The boss grows with the strongest player who comes to him, and stays like that until all of them have gone.
void AdjustBossToPlayers(const World& world, const ActivityData& activity, Thing& boss) {
    double level = 0;
    for (const Role* role : boss.map->roles) {
        if (!role->isGuest) level = std::max(level, role->Get(QEND::eaLevel));
    }
    // Takes the last entry whose level isn't above the strongest player's. With entries for 1, 50
    // and 80, level 60 finds 80 as the first one above it and steps back to 50. The table needs an
    // entry for level 0 or below, because the level is 0 when only guests or nobody is there, and
    // there would be nothing to step back to.
    const auto entry = std::prev(activity.monstersByLevel.upper_bound(static_cast<int32_t>(level)));
    const MonsterData& fittingData = world.data.monsters.at(entry->second);
    const double maxHp = fittingData.attributes.at(QEND::eaMaxHp);
    // While players are there, only a monster with more health may replace this one. At level 0
    // this limit falls away, and the boss shrinks back to the first entry.
    if (boss.monster == &fittingData || (level > 0 && maxHp <= boss.Get(QEND::eaMaxHp))) return;
    Attributes now = fittingData.attributes;
    // Keeps the share of health that he has left: with 300 of 1000, a change to 5000 gives 1500.
    // Rounding up keeps a boss who is almost beaten above 0.
    now[QEND::eaHp] = std::ceil(maxHp * boss.Get(QEND::eaHp) / boss.Get(QEND::eaMaxHp));
    boss.monster = &fittingData;
    SetAttributes(boss, now);
}

void UpdateBattle(World& world, const ActivityData& activity, Battle& battle) {
    if (battle.boss == 0) {
        if (world.now >= battle.opensAt) return SpawnBoss(world, activity, battle);
        // With an opening at 1000 and 300 seconds of announcement, this passes from 700 on, and
        // isAnnounced lets it pass just once.
        if (battle.isAnnounced || world.now < battle.opensAt - activity.announceSeconds) return;
        battle.isAnnounced = true;
        return SendBossStatesToAll(world);
    }
    Map& map = MapOfActivity(world, activity);
    Thing* boss = FindThing(map, battle.boss);
    // A boss who has vanished from the map ends the fight like a dead one; otherwise the activity
    // would never open again.
    const bool isBeaten = !boss || boss->dead;
    if (!isBeaten) AdjustBossToPlayers(world, activity, *boss);
    // Once all players have gone, the boss recovers, and it is forgotten who has hurt him. A player who has lost his
    // connection hasn't gone.
    if (!isBeaten && std::ranges::all_of(map.roles, &Role::isGuest))
        boss->attributes[QEND::eaHp] = boss->Get(QEND::eaMaxHp);
    // Full health is the sign of a new start, whether it was just set above or he has healed in
    // the fight. Sending the list afterwards shows the players the cleared damage in the same
    // step, if the interval has passed.
    if (!isBeaten && !battle.damageByRole.empty() && boss->Get(QEND::eaHp) >= boss->Get(QEND::eaMaxHp)) {
        battle.damageByRole.clear();
        boss->attackers.clear();
        battle.hasNewDamage = true;
    }
    // Damage within the interval isn't lost, as the flag stays set: after a list at 10.0, a hit at
    // 10.4 is told at 11.0. The end of a fight doesn't wait.
    if (isBeaten || (battle.hasNewDamage && world.now >= battle.damageSentAt + damageListInterval)) {
        battle.hasNewDamage = false;
        battle.damageSentAt = world.now;
        const auto damageMessage = DamageMessage(world, activity, battle);
        for (const Role* role : map.roles) {
            if (role->client && role->hasLoadedMap) SendDamage(*role, battle, damageMessage);
        }
    }
    // Must come after the last list, which still needs the boss's id to read the health of his
    // body.
    if (isBeaten) FinishBattle(world, activity, battle);
}

void UpdateActivities(World& world) {
    auto& battles = world.featureData.GetOrAdd<Battles>();
    for (const ActivityData& activity : world.data.activities) UpdateBattle(world, activity, battles[activity.id]);
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        // Looks at the stored day directly, because GetTodaysActivities would renew it and hide
        // the change. Sending the counts then sets it, so each player gets them once after
        // midnight.
        if (role.featureData.GetOrAdd<RoleActivities>().day != Today()) SendEntryCounts(world, role);
    });
}

// --- Requests

// Returns the map of an activity, or null. The arena doesn't count: its fights begin with a challenge.
const MapData* FindActivityMap(const World& world, int32_t activity) {
    // Id 0 is ruled out first, since ordinary maps have 0 as their activityId and one of them
    // would be found.
    const MapData* map = activity ? engine::Find(world.data.maps, activity, &MapData::activityId) : nullptr;
    return map && map->start.map != world.data.arena.start.map ? map : nullptr;
}

void EnterActivity(World& world, Client& client, const QEND::MsgData_cActivityEnter& request) {
    Role& role = *client.role;
    const MapData* map = FindAllowedActivityMap(world, role, request.id);
    if (!map || !CanStartVisit(role)) {
        QEND::MsgData_sActivityEnter refusal;
        refusal.id = request.id;
        refusal.result = ACTIVITY_REFUSED;
        refusal.param1 = request.param1;
        return client.Send(NetMsgDef::S_ActivityEnter, refusal);
    }
    // Counted before the visit begins and only after both checks, so a refused request costs no
    // entry.
    ++GetTodaysActivities(role).entriesToday[request.id];
    Visit(role, map->start, *world.FindMap(map->start.map));
    SendEntryCounts(world, role);
}

void QuitActivity(World& world, Client& client, const QEND::MsgData_cActivityQuit& request) {
    Role& role = *client.role;
    const MapData* map = FindActivityMap(world, request.id);
    // Only the map that the request names may be left this way, so a late or wrong request doesn't
    // take the role out of another one.
    if (!map || role.map->data != map) {
        QEND::MsgData_sActivityQuit refusal;
        refusal.id = request.id;
        refusal.result = ACTIVITY_REFUSED;
        return client.Send(NetMsgDef::S_ActivityQuit, refusal);
    }
    ReturnFromVisit(world, role);
}

void SendBossesOnRequest(World& world, Client& client, const QEND::MsgData_cWorldBoss&) {
    SendBossStates(world, *client.role);
}
void SendDigsOnRequest(World& world, Client& client, const QEND::MsgData_cWaBaoList&) { SendDigs(world, *client.role); }

void Dig(World& world, Client& client, const QEND::MsgData_cGetWaBaoReward& request) {
    Role& role = *client.role;
    const ActivityData* activity = FindActivity(world, request.bossId);
    int32_t left = activity ? GetTodaysActivities(role).digsLeft[request.bossId] : 0;
    // Without an activity or digs, the left side is false and no treasure is picked, so activity
    // isn't used when it is null.
    const bool isPaid = left > 0 && GiveReward(world, role, world.PickRandom(activity->treasures));
    // A dig is used up only when the reward could be given: 3 become 2, but stay 3 after a
    // failure, and the answer tells the number that holds now.
    if (isPaid) GetTodaysActivities(role).digsLeft[request.bossId] = --left;
    QEND::MsgData_sGetWaBaoReward answer;
    answer.bossId = request.bossId;
    answer.num = left;
    answer.result = isPaid ? ACTIVITY_OK : ACTIVITY_REFUSED;
    client.Send(NetMsgDef::S_GetWaBaoReward, answer);
}

// --- The feature

void SendActivitiesOnConnect(World& world, Role& role) {
    SendBossStates(world, role);
    SendEntryCounts(world, role);
    SendDigs(world, role);
    // He may have entered or left an activity's map while his connection was lost.
    if (const int32_t currentActivity = role.map ? role.map->data->activityId : 0)
        SendActivityTransition(role, 0, currentActivity);
    else
        role.client->Send(NetMsgDef::S_ActivityQuit, QEND::MsgData_sActivityQuit());
}

// A role that never had a record gets an empty object. The names here must match those in
// LoadActivities.
Json SaveActivities(const Role& role) {
    const auto* own = role.featureData.Find<RoleActivities>();
    if (!own) return Json::Object();
    return Json::Object(
        {{"day", own->day}, {"times", WriteCounts(own->entriesToday)}, {"digs", WriteCounts(own->digsLeft)}});
}

void LoadActivities(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleActivities>();
    // The day is kept with the counts, so that entries from an earlier day are dropped at their
    // first use after loading.
    own.day = json.At("day").Int();
    own.entriesToday = ReadCounts(json.At("times"));
    own.digsLeft = ReadCounts(json.At("digs"));
}

// Saves only the winners.
Json WriteBossWinners(const World& world) {
    Json winners = Json::Object();
    if (const auto* battles = world.featureData.Find<Battles>()) {
        // Members of a JSON object are named by text, so the id is written as such. The order in
        // the array, id before name, is what ReadBossWinners expects.
        for (const auto& [id, battle] : *battles)
            winners.Set(std::to_string(id), Json::Array({battle.winner, battle.winnerName}));
    }
    return winners;
}

void ReadBossWinners(World& world, const Json& json) {
    for (const auto& [id, winner] : json.Members()) {
        // The other fields keep their starting values, so the boss comes anew after a restart
        // while his last winner is still known.
        Battle& battle = world.featureData.GetOrAdd<Battles>()[engine::Parse<int32_t>(id)];
        battle.winner = winner.Items().at(0).Int();
        battle.winnerName = winner.Items().at(1).Text();
    }
}

// The handlers use client.role without a check, so each of them has to ask for Needs::Role.
constexpr Handler activityHandlers[] = {{NetMsgDef::C_ActivityEnter, Needs::Role, Call<EnterActivity>},
                                        {NetMsgDef::C_ActivityQuit, Needs::Role, Call<QuitActivity>},
                                        {NetMsgDef::C_WorldBoss, Needs::Role, Call<SendBossesOnRequest>},
                                        {NetMsgDef::C_WaBaoList, Needs::Role, Call<SendDigsOnRequest>},
                                        {NetMsgDef::C_GetWaBaoReward, Needs::Role, Call<Dig>}};

}  // namespace

const Feature activities{.name = "activities",
                         .handlers = activityHandlers,
                         .onConnected = SendActivitiesOnConnect,
                         .onStep = UpdateActivities,
                         .write = SaveActivities,
                         .read = LoadActivities,
                         .writeWorld = WriteBossWinners,
                         .readWorld = ReadBossWinners};

const MapData* FindAllowedActivityMap(const World& world, const Role& role, int32_t activity) {
    const MapData* map = FindActivityMap(world, activity);
    const ActivityData* data = FindActivity(world, activity);
    // The level must satisfy both the map and the boss data. An activity without boss data has
    // only the map's limit.
    const bool isOpen = map && HasLevelFor(role, *map) && (!data || role.Get(QEND::eaLevel) >= data->requiredLevel);
    return isOpen ? map : nullptr;
}

void SendActivityTransition(Role& role, int32_t oldActivity, int32_t newActivity) {
    // Going from 3 to 5 sends the end of 3 and then the start of 5, and from 0 to 5 only the
    // start. Equal ids send nothing.
    if (oldActivity == newActivity) return;
    if (oldActivity) {
        QEND::MsgData_sActivityQuit quit;
        quit.id = oldActivity;
        role.client->Send(NetMsgDef::S_ActivityQuit, quit);
    }
    if (newActivity) {
        QEND::MsgData_sActivityEnter enter;
        enter.id = newActivity;
        role.client->Send(NetMsgDef::S_ActivityEnter, enter);
    }
}

void SendActivityBossFight(World& world, const Role& role) {
    const ActivityData* activity = FindActivity(world, role.map->data->activityId);
    if (!activity) return;
    const Battle& battle = world.featureData.GetOrAdd<Battles>()[activity->id];
    SendDamage(role, battle, DamageMessage(world, *activity, battle));
}

void CountActivityBossDamage(World& world, const Thing& target, const Entity& caster, double damage) {
    // Looks by the map's activity and compares the id afterwards, so other monsters in the same
    // map don't count.
    Battle* battle = engine::Find(world.featureData.GetOrAdd<Battles>(), target.map->data->activityId);
    if (!battle || battle->boss != target.id) return;
    // What a summoned helper does is credited to its owner, who is the one to be ranked and paid.
    battle->damageByRole[caster.OwnerOrSelfId()] += damage;
    battle->hasNewDamage = true;
}

}  // namespace sample
