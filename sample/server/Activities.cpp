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
    int64_t boss = 0;  // his id; 0 while he stays away
    double opensAt = 0;
    bool isAnnounced = false;
    std::map<int64_t, double> damageByRole = {};  // damage, by ids of roles
    bool hasNewDamage = false;                    // the damage has changed since the players were told
    double toldAt = 0;
    int64_t winner = 0;  // id of the player who hurt him most last time
    std::string winnerName = {};
};
using Battles = std::map<int32_t, Battle>;

struct RoleActivities {
    int64_t day = 0;
    std::map<int32_t, int32_t> times;     // how often it has entered each today
    std::map<int32_t, int32_t> digsLeft;  // how often it may still dig for the treasures of each
};

RoleActivities& ActivitiesOf(Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleActivities>();
    if (own.day != Today()) {
        own.day = Today();
        own.times.clear();
    }
    return own;
}

const ActivityData* FindActivity(const World& world, int32_t id) {
    return engine::Find(world.data.activities, id, &ActivityData::id);
}

Map& MapOf(World& world, const ActivityData& activity) { return *world.FindMap(activity.boss.spawnPlace.map); }

double MaxHealthOf(const World& world, const ActivityData& activity, const Entity* boss) {
    const Attributes& usual = world.data.monsters.at(activity.boss.config).attributes;
    return boss ? boss->Get(QEND::eaMaxHp) : usual.at(QEND::eaMaxHp);
}

// --- Messages to the game

// The bosses must go first: for each the game makes a new entry without its map, which the states fill in.
void SendStates(World& world, const Role& role) {
    auto& battles = world.featureData.GetOrAdd<Battles>();
    QEND::MsgData_sWorldBoss bosses;
    for (const ActivityData& activity : world.data.activities) {
        const Battle& battle = battles[activity.id];
        const Thing* boss = FindThing(MapOf(world, activity), battle.boss);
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
        if (map.activity == 0) continue;
        const Battle* battle = FindActivity(world, map.activity) ? &battles[map.activity] : nullptr;
        auto entry = states.items.emplace_back(engine::New<QEND::MsgData_sActivityStateList>());
        entry->id = map.activity;
        entry->state = !battle || battle->boss != 0;
        entry->line = 1;
        entry->mapId = map.start.map;
        if (entry->state) continue;
        entry->time = World::ServerTime() + world.SecondsUntil(battle->opensAt);
        entry->forecast = battle->isAnnounced;
    }
    states.count = static_cast<uint32_t>(states.items.size());
    role.client->Send(NetMsgDef::S_ActivityState, states);
}

void SendTimes(const World& world, Role& role) {
    QEND::MsgData_sActivity list;
    for (const MapData& map : world.data.maps) {
        if (map.activity == 0) continue;
        auto entry = list.list.emplace_back(engine::New<QEND::MsgData_sActivityList>());
        entry->id = map.activity;
        entry->dailyCount = ActivitiesOf(role).times[map.activity];
    }
    list.count = static_cast<uint32_t>(list.list.size());
    role.client->Send(NetMsgDef::S_Activity, list);
}

void SendDigs(const World& world, Role& role) {
    QEND::MsgData_sWaBaoList list;
    for (const ActivityData& activity : world.data.activities) {
        auto entry = list.list.emplace_back(engine::New<QEND::MsgData_sBossWabaoList>());
        entry->bossId = activity.id;
        entry->num = ActivitiesOf(role).digsLeft[activity.id];
        entry->state = entry->num > 0;
    }
    list.count = static_cast<uint32_t>(list.list.size());
    role.client->Send(NetMsgDef::S_WaBaoList, list);
}

void SendStatesToAll(World& world) {
    world.ForEachRole([&](const Role& role) {
        if (role.client && role.map) SendStates(world, role);
    });
}

std::vector<std::pair<double, Role*>> Ranking(World& world, const Battle& battle) {
    std::vector<std::pair<double, Role*>> ranking;
    for (auto [id, hurt] : battle.damageByRole) {
        if (Role* role = world.FindRole(id)) ranking.emplace_back(hurt, role);
    }
    std::ranges::stable_sort(ranking, std::greater(), &std::pair<double, Role*>::first);
    return ranking;
}

QEND::MsgData_sWorldBossHurt DamageMessage(World& world, const ActivityData& activity, const Battle& battle) {
    const Thing* boss = FindThing(MapOf(world, activity), battle.boss);
    QEND::MsgData_sWorldBossHurt told;
    told.hp = boss ? boss->Get(QEND::eaHp) : 0;
    told.maxHp = MaxHealthOf(world, activity, boss);
    const auto ranking = Ranking(world, battle);
    for (size_t place = 0; place < told.hurtList.size(); ++place) {
        auto& entry = told.hurtList[place] = engine::New<QEND::MsgData_sWorldBossHurtList>();
        if (place >= ranking.size()) continue;
        entry->roleId = ranking[place].second->id;
        entry->roleName = ranking[place].second->name;
        entry->hurt = ranking[place].first;
    }
    return told;
}

void SendDamage(const Role& role, const Battle& battle, const QEND::MsgData_sWorldBossHurt& all) {
    role.client->Send(NetMsgDef::S_WorldBossHurt, all);
    QEND::MsgData_sWorldBossDamage own;
    own.damage = engine::Lookup(battle.damageByRole, role.id);
    role.client->Send(NetMsgDef::S_WorldBossDamage, own);
}

// --- The course of a fight

void SpawnBoss(World& world, const ActivityData& activity, Battle& battle) {
    Map& map = MapOf(world, activity);
    battle.boss = Summon(world, map, activity.boss);
    AddNewThings(map);
    battle.damageByRole.clear();
    battle.hasNewDamage = true;
    SendStatesToAll(world);
}

// Pays all who have hurt the boss and are still there. The first ones may dig more often.
void FinishBattle(World& world, const ActivityData& activity, Battle& battle) {
    Map& map = MapOf(world, activity);
    if (Thing* body = FindThing(map, battle.boss)) body->staysUntil = body->restsUntil;
    battle.boss = 0;
    battle.opensAt = world.now + activity.returns;
    battle.isAnnounced = false;
    const auto ranking = Ranking(world, battle);
    if (!ranking.empty()) {
        battle.winner = ranking.front().second->id;
        battle.winnerName = ranking.front().second->name;
    }
    for (size_t place = 0; place < ranking.size(); ++place) {
        Role& role = *ranking[place].second;
        if (role.isGuest || role.map != &map) continue;
        ActivitiesOf(role).digsLeft[activity.id] += activity.digs[std::min(place, activity.digs.size() - 1)];
        if (role.client) {  // else he hears it when he is back
            // Before he is paid: his game tells the reward for the level that he has now.
            SendDigs(world, role);
            QEND::MsgData_sActivityFinish finish;
            finish.id = activity.id;
            role.client->Send(NetMsgDef::S_ActivityFinish, finish);
        }
        GiveRewardOrMailIt(world, role, activity.reward, "From the boss fight");
    }
    SendStatesToAll(world);
}

// The boss grows with the strongest player who comes to him, and stays like that until all of them have gone.
void AdjustBossToPlayers(const World& world, const ActivityData& activity, Thing& boss) {
    double level = 0;
    for (const Role* role : boss.map->roles) {
        if (!role->isGuest) level = std::max(level, role->Get(QEND::eaLevel));
    }
    const auto elder = std::prev(activity.elders.upper_bound(static_cast<int32_t>(level)));
    const MonsterData& fits = world.data.monsters.at(elder->second);
    const double most = fits.attributes.at(QEND::eaMaxHp);
    if (boss.monster == &fits || (level > 0 && most <= boss.Get(QEND::eaMaxHp))) return;
    Attributes now = fits.attributes;
    now[QEND::eaHp] = std::ceil(most * boss.Get(QEND::eaHp) / boss.Get(QEND::eaMaxHp));
    boss.monster = &fits;
    SetAttributes(boss, now);
}

void UpdateBattle(World& world, const ActivityData& activity, Battle& battle) {
    if (battle.boss == 0) {
        if (world.now >= battle.opensAt) return SpawnBoss(world, activity, battle);
        if (battle.isAnnounced || world.now < battle.opensAt - activity.announced) return;
        battle.isAnnounced = true;
        return SendStatesToAll(world);
    }
    Map& map = MapOf(world, activity);
    Thing* boss = FindThing(map, battle.boss);
    const bool falls = !boss || boss->dead;
    if (!falls) AdjustBossToPlayers(world, activity, *boss);
    // Once all players have gone, the boss recovers, and it is forgotten who has hurt him. A player who has lost his
    // connection hasn't gone.
    if (!falls && std::ranges::all_of(map.roles, &Role::isGuest))
        boss->attributes[QEND::eaHp] = boss->Get(QEND::eaMaxHp);
    if (!falls && !battle.damageByRole.empty() && boss->Get(QEND::eaHp) >= boss->Get(QEND::eaMaxHp)) {
        battle.damageByRole.clear();
        boss->attackers.clear();
        battle.hasNewDamage = true;
    }
    if (falls || (battle.hasNewDamage && world.now >= battle.toldAt + damageListInterval)) {
        battle.hasNewDamage = false;
        battle.toldAt = world.now;
        const auto hurts = DamageMessage(world, activity, battle);
        for (const Role* role : map.roles) {
            if (role->client && role->hasLoadedMap) SendDamage(*role, battle, hurts);
        }
    }
    if (falls) FinishBattle(world, activity, battle);
}

void StepActivities(World& world) {
    auto& battles = world.featureData.GetOrAdd<Battles>();
    for (const ActivityData& activity : world.data.activities) UpdateBattle(world, activity, battles[activity.id]);
    world.ForEachPlayer([&](Role& role) {
        if (role.featureData.GetOrAdd<RoleActivities>().day != Today()) SendTimes(world, role);
    });
}

// --- Requests

// Returns the map of an activity, or null. The arena doesn't count: its fights begin with a challenge.
const MapData* FindActivityMap(const World& world, int32_t activity) {
    const MapData* map = activity ? engine::Find(world.data.maps, activity, &MapData::activity) : nullptr;
    return map && map->start.map != world.data.arena.start.map ? map : nullptr;
}

void EnterActivity(World& world, Client& client, const QEND::MsgData_cActivityEnter& request) {
    Role& role = *client.role;
    const MapData* map = FindActivityMapFor(world, role, request.id);
    const bool may = map && !role.dead && !role.fightsPlayers && !role.map->data->isDungeon && role.map->data != map;
    if (!may) {
        QEND::MsgData_sActivityEnter refusal;
        refusal.id = request.id;
        refusal.result = ACTIVITY_REFUSED;
        refusal.param1 = request.param1;
        return client.Send(NetMsgDef::S_ActivityEnter, refusal);
    }
    ++ActivitiesOf(role).times[request.id];
    Visit(role, map->start, *world.FindMap(map->start.map));
    SendTimes(world, role);
}

void QuitActivity(World& world, Client& client, const QEND::MsgData_cActivityQuit& request) {
    Role& role = *client.role;
    const MapData* map = FindActivityMap(world, request.id);
    if (!map || role.map->data != map) {
        QEND::MsgData_sActivityQuit refusal;
        refusal.id = request.id;
        refusal.result = ACTIVITY_REFUSED;
        return client.Send(NetMsgDef::S_ActivityQuit, refusal);
    }
    ReturnFromVisit(world, role);
}

void TellBosses(World& world, Client& client, const QEND::MsgData_cWorldBoss&) { SendStates(world, *client.role); }
void TellDigs(World& world, Client& client, const QEND::MsgData_cWaBaoList&) { SendDigs(world, *client.role); }

void Dig(World& world, Client& client, const QEND::MsgData_cGetWaBaoReward& request) {
    Role& role = *client.role;
    const ActivityData* activity = FindActivity(world, request.bossId);
    int32_t left = activity ? ActivitiesOf(role).digsLeft[request.bossId] : 0;
    const bool finds = left > 0 && GiveReward(world, role, world.PickRandom(activity->treasures));
    if (finds) ActivitiesOf(role).digsLeft[request.bossId] = --left;
    QEND::MsgData_sGetWaBaoReward answer;
    answer.bossId = request.bossId;
    answer.num = left;
    answer.result = finds ? ACTIVITY_OK : ACTIVITY_REFUSED;
    client.Send(NetMsgDef::S_GetWaBaoReward, answer);
}

// --- The feature

void TellOfActivities(World& world, Role& role) {
    SendStates(world, role);
    SendTimes(world, role);
    SendDigs(world, role);
    // He may have entered or left an activity's map while his connection was lost.
    if (const int32_t here = role.map ? role.map->data->activity : 0)
        SendActivityChange(role, 0, here);
    else
        role.client->Send(NetMsgDef::S_ActivityQuit, QEND::MsgData_sActivityQuit());
}

Json SaveActivities(const Role& role) {
    const auto* own = role.featureData.Find<RoleActivities>();
    if (!own) return Json::Object();
    return Json::Object({{"day", own->day}, {"times", WriteCounts(own->times)}, {"digs", WriteCounts(own->digsLeft)}});
}

void LoadActivities(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleActivities>();
    own.day = json.At("day").Int();
    own.times = ReadCounts(json.At("times"));
    own.digsLeft = ReadCounts(json.At("digs"));
}

// Saves only the winners.
Json WriteWorld(const World& world) {
    Json winners = Json::Object();
    if (const auto* battles = world.featureData.Find<Battles>()) {
        for (const auto& [id, battle] : *battles)
            winners.Set(std::to_string(id), Json::Array({battle.winner, battle.winnerName}));
    }
    return winners;
}

void ReadWorld(World& world, const Json& json) {
    for (const auto& [id, winner] : json.Members()) {
        Battle& battle = world.featureData.GetOrAdd<Battles>()[engine::Parse<int32_t>(id)];
        battle.winner = winner.Items().at(0).Int();
        battle.winnerName = winner.Items().at(1).Text();
    }
}

constexpr Handler activityHandlers[] = {{NetMsgDef::C_ActivityEnter, Needs::Role, Call<EnterActivity>},
                                        {NetMsgDef::C_ActivityQuit, Needs::Role, Call<QuitActivity>},
                                        {NetMsgDef::C_WorldBoss, Needs::Role, Call<TellBosses>},
                                        {NetMsgDef::C_WaBaoList, Needs::Role, Call<TellDigs>},
                                        {NetMsgDef::C_GetWaBaoReward, Needs::Role, Call<Dig>}};

}  // namespace

const Feature activities{.name = "activities",
                         .handlers = activityHandlers,
                         .onConnected = TellOfActivities,
                         .step = StepActivities,
                         .write = SaveActivities,
                         .read = LoadActivities,
                         .writeWorld = WriteWorld,
                         .readWorld = ReadWorld};

const MapData* FindActivityMapFor(const World& world, const Role& role, int32_t activity) {
    const MapData* map = FindActivityMap(world, activity);
    const ActivityData* data = FindActivity(world, activity);
    const bool isOpen = map && HasLevelFor(role, *map) && (!data || role.Get(QEND::eaLevel) >= data->level);
    return isOpen ? map : nullptr;
}

void SendActivityChange(Role& role, int32_t before, int32_t now) {
    if (before == now) return;
    if (before) {
        QEND::MsgData_sActivityQuit quit;
        quit.id = before;
        role.client->Send(NetMsgDef::S_ActivityQuit, quit);
    }
    if (now) {
        QEND::MsgData_sActivityEnter enter;
        enter.id = now;
        role.client->Send(NetMsgDef::S_ActivityEnter, enter);
    }
}

void TellOfBattle(World& world, const Role& role) {
    const ActivityData* activity = FindActivity(world, role.map->data->activity);
    if (!activity) return;
    const Battle& battle = world.featureData.GetOrAdd<Battles>()[activity->id];
    SendDamage(role, battle, DamageMessage(world, *activity, battle));
}

void CountDamage(World& world, const Thing& thing, const Entity& caster, double damage) {
    Battle* battle = engine::Find(world.featureData.GetOrAdd<Battles>(), thing.map->data->activity);
    if (!battle || battle->boss != thing.id) return;
    battle->damageByRole[caster.OwnerOrSelfId()] += damage;
    battle->hasNewDamage = true;
}

}  // namespace sample
