#include "server/Things.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Hits.h"
#include "server/Quests.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

constexpr float shortRest = 2, longRest = 9;  // seconds between the walks of a monster
constexpr float followerDistance = 2;         // metres from their master where pets and helpers stand
constexpr float followerLeash = 14;           // metres from their master that pets and helpers hunt
constexpr float dungeonLeash = 1000;          // metres that monsters hunt in a dungeon
constexpr int64_t lostPreyId = -1;            // in place of the id of a prey that is gone
constexpr float trapWidth = 1.5f;
constexpr float dropWidth = 1.2f;

Vec2 RandomPointAround(engine::Random& random, Vec2 centre, float spread) {
    float angle = random.Range(0.0f, 2 * std::numbers::pi_v<float>);
    return centre + Vec2{std::cos(angle), std::sin(angle)} * (spread * std::sqrt(random.Value()));
}

// Returns the point nearest to `to` that a monster reaches without leaving its rooms.
Vec2 ClampToRooms(const Map& map, Vec2 from, Vec2 to) {
    std::optional<Vec2> nearest;
    for (const Room& room : map.data->rooms) {
        if (from.x < room.from.x || from.x > room.to.x || from.y < room.from.y || from.y > room.to.y) continue;
        const Vec2 end{std::clamp(to.x, room.from.x, room.to.x), std::clamp(to.y, room.from.y, room.to.y)};
        if (!nearest || Distance(end, to) < Distance(*nearest, to)) nearest = end;
    }
    return nearest.value_or(to);
}

Thing MakeThing(World& world, Map& map, QEND::EnEntType kind, int32_t configId, const Place& place) {
    Thing thing;
    thing.id = world.nextObjectId++;
    thing.kind = kind;
    thing.place = place;
    thing.home = place.at;
    thing.map = &map;
    thing.configId = configId;
    return thing;
}

void SetMonsterData(World& world, Thing& thing, int32_t monsterId) {
    thing.monster = &world.data.monsters.at(monsterId);
    thing.attributes = thing.monster->attributes;
}

Thing MakeThing(World& world, Map& map, const ThingData& data) {
    Thing thing = MakeThing(world, map, data.kind, data.config, data.spawnPlace);
    thing.place.at =
        ClampToRooms(map, data.spawnPlace.at, RandomPointAround(world.random, data.spawnPlace.at, data.spread));
    if (data.spread > 0) thing.place.at = NearestFreePlace(map, thing.place.at);
    thing.data = &data;
    if (UsesMonsterData(data.kind)) SetMonsterData(world, thing, data.config);
    if (data.speed > 0) thing.attributes[QEND::eaSpeed] = data.speed;
    return thing;
}

// Returns a random place in the thing's part of the map. Those who share it don't crowd in its middle.
Vec2 RandomHomePlace(World& world, const Thing& thing) {
    const Vec2 point = RandomPointAround(world.random, thing.home, thing.data ? thing.data->spread : followerDistance);
    return ClampToRooms(*thing.map, thing.place.at, point);
}

void Wander(World& world, Thing& thing) {
    if (thing.goal && *thing.goal == thing.place.at) {
        StopAt(thing, thing.place.at);
        thing.goesHome = false;
        thing.restsUntil = world.now + world.random.Range(shortRest, longRest);
    } else if (!thing.goal && world.now >= thing.restsUntil) {
        WalkTo(thing, RandomHomePlace(world, thing));
    }
}

void FollowPath(Thing& thing) {
    const auto& path = thing.data->path;
    if (thing.goal && *thing.goal != thing.place.at) return;
    WalkTo(thing, path[thing.nextPathPoint]);
    thing.nextPathPoint = (thing.nextPathPoint + 1) % path.size();
}

void GoHome(World& world, Thing& thing) {
    thing.prey = 0;
    thing.attackers.clear();
    while (!thing.buffs.empty()) EndBuff(thing, 0);
    thing.goesHome = thing.Get(QEND::eaSpeed) > 0;  // a thing that can't walk would never get there
    WalkTo(thing, RandomHomePlace(world, thing));
    if (thing.Get(QEND::eaHp) < thing.Get(QEND::eaMaxHp))
        SetAttributes(thing, {{QEND::eaHp, thing.Get(QEND::eaMaxHp)}});
}

// Returns whether a thing can go on hunting this prey.
bool MayHunt(const Thing& thing, const Entity& prey) {
    return CanBeHurt(prey) && !HasStealth(prey) && IsHostileTo(thing, prey) && !Spares(thing, prey) &&
           !Spares(prey, thing);
}

void FollowOwner(World& world, Thing& thing, const Entity& owner) {
    const Vec2 ownerPlace = owner.place.at;
    if (Distance(thing.place.at, ownerPlace) > followerDistance * 2 &&
        (!thing.goal || Distance(*thing.goal, ownerPlace) > followerDistance * 2))
        WalkTo(thing, RandomPointAround(world.random, ownerPlace, followerDistance));
    else if (thing.goal && *thing.goal == thing.place.at)
        StopAt(thing, thing.place.at);
}

void UpdateFighterAI(World& world, Thing& thing) {
    Entity* prey = FindEntity(*thing.map, thing.prey);
    if (prey && !MayHunt(thing, *prey)) prey = nullptr;
    // The monster loses its prey for good, even if that is there again before the present cast ends.
    if (thing.prey && !prey) thing.prey = lostPreyId;
    if (thing.cast || IsStunned(thing)) return;
    const Entity* owner = FindEntity(*thing.map, thing.owner);
    if (thing.owner && !owner) {
        thing.staysUntil = 0;
        return;
    }
    const Vec2 home = owner ? owner->place.at : thing.home;
    const float leash = owner ? followerLeash : thing.map->data->isDungeon ? dungeonLeash : thing.monster->leash;
    // Looking for new prey is the only part that takes long, so monsters do it now and then, and not all in one step.
    // One that has just lost its prey looks at once, before it goes home and recovers.
    const bool looksForPrey = (static_cast<int64_t>(world.now / World::stepLength + 0.5) + thing.id) % 5 == 0;
    if (!prey && (looksForPrey || thing.prey)) prey = FindPrey(thing, thing.monster->sightRange);
    if (prey && Distance(thing.place.at, home) <= leash) {
        thing.prey = prey->id;
        thing.goesHome = false;
        return PursueOrAttack(world, thing, *prey, thing.monster->skills);
    }
    if (owner) {
        thing.prey = 0;
        FollowOwner(world, thing, *owner);
    } else if (thing.prey) {
        GoHome(world, thing);
    } else {
        Wander(world, thing);
    }
}

// Takes a dead thing away after a while, and brings it back later. It returns with another id, as games take it for
// somebody new.
void RemoveOrRespawn(World& world, Thing& thing) {
    if (world.now < thing.restsUntil) return;
    if (thing.isPresent) {
        RemoveFromViews(thing);
        thing.isPresent = false;
        thing.restsUntil = world.now + thing.monster->respawnSeconds;
    } else if (thing.data) {
        const ThingData& data = *thing.data;
        thing = MakeThing(world, *thing.map, data);
    } else {
        thing.staysUntil = 0;  // pets are called anew
    }
}

// A trap springs only when its skill has cooled down: otherwise it would hurt nobody.
void UpdateTrap(World& world, Thing& trap) {
    const SkillData& skill = world.data.skills.at(trap.data->skill);
    if (world.now < trap.restsUntil || !HasCooledDown(world, trap, skill)) return;
    for (Role* role : trap.map->roles) {
        if (!CanBeHurt(*role) || Distance(role->place.at, trap.place.at) > trapWidth) continue;
        trap.restsUntil = world.now + trap.data->reuseSeconds;
        QEND::MsgData_sTriggerTrap trigger;
        trigger.TrapRoleID = static_cast<uint64_t>(trap.id);
        SendToViewers(trap, NetMsgDef::S_TRAPTRIGGER, trigger);
        trap.attributes[QEND::eaAtk] = trap.data->trapAttack;
        const int64_t target = skill.area == Area::Target ? role->id : 0;
        StartCast(world, trap, {.skill = &skill, .target = target, .aim = trap.place.at});
        return;
    }
}

void SpawnDrop(World& world, const Thing& body, int32_t itemId, int32_t count, int64_t owner) {
    Place place = body.place;
    place.at = RandomPointAround(world.random, place.at, dropWidth);
    Thing drop = MakeThing(world, *body.map, QEND::EnEntType_Item, itemId, place);
    drop.count = count;
    drop.owner = owner;
    drop.staysUntil = world.now + world.data.fight.dropSeconds;
    body.map->newThings.push_back(std::move(drop));
}

float WidthOf(Entity& entity) {
    const Thing* thing = AsThing(entity);
    constexpr float ofPlayer = 0.75f, ofMonster = 1.5f;
    return thing && thing->monster ? ofMonster * thing->monster->scale : ofPlayer;
}

// Returns a place near `at` where the hunter overlaps with nobody and still reaches its prey.
Vec2 FindAttackPlace(Entity& entity, const Entity& prey, float reach, Vec2 at) {
    constexpr float maxDistance = 1.8f;  // metres; large bodies may overlap, so that they are still reached
    auto moveAwayFrom = [&](Entity& other) {
        if (&other == &entity || !CanBeHurt(other)) return;
        const Vec2 away = at - other.goal.value_or(other.place.at);
        const float distance = std::hypot(away.x, away.y);
        const float neededDistance = std::min((WidthOf(entity) + WidthOf(other)) / 2, maxDistance);
        if (distance >= neededDistance) return;
        const Vec2 anywhere = Direction(static_cast<float>(entity.id % 360)) * neededDistance;
        at = at + (distance > 0 ? away * (neededDistance / distance - 1) : anywhere);
    };
    for (Thing& thing : entity.map->things) moveAwayFrom(thing);
    for (Role* role : entity.map->roles) moveAwayFrom(*role);
    const Vec2 offset = at - prey.place.at;
    at = prey.place.at + offset * std::min(reach / std::hypot(offset.x, offset.y), 1.0f);
    return ClampToRooms(*entity.map, entity.place.at, at);
}

// Adds a fighter, which is in the map from the next step on.
Thing& SpawnFighter(World& world, Map& map, QEND::EnEntType kind, int32_t configId, int32_t monsterId,
                    const Place& place) {
    Thing& fighter = map.newThings.emplace_back(MakeThing(world, map, kind, configId, place));
    SetMonsterData(world, fighter, monsterId);
    return fighter;
}

// Returns whether a role shares the experience and the drops of a monster: it has hurt the monster, or is a teammate
// who sees it.
bool SharesInReward(const Thing& thing, const Role& role) {
    return !role.isGuest && std::ranges::any_of(thing.map->roles, [&](const Role* fighter) {
        const bool isMate = role.IsTeammateOf(*fighter) && role.knownIds.contains(thing.id);
        return thing.attackers.contains(fighter->id) && (fighter == &role || isMate);
    });
}

}  // namespace

void SpawnThings(World& world, Map& map) {
    for (const ThingData& data : map.data->things) {
        for (int32_t i = 0; i < data.count; ++i) map.things.push_back(MakeThing(world, map, data));
    }
}

void AddNewThings(Map& map) {
    std::ranges::move(map.newThings, std::back_inserter(map.things));
    map.newThings.clear();
}

void UpdateThings(World& world, Map& map) {
    AddNewThings(map);
    for (Thing& thing : map.things) {
        if (world.now >= thing.staysUntil) continue;
        if (thing.dead || !thing.isPresent) {
            RemoveOrRespawn(world, thing);
            continue;
        }
        MoveTowardsGoal(thing);
        UpdateCastAndBuffs(world, thing);
        if (thing.kind == QEND::EnEntType_Trap)
            UpdateTrap(world, thing);
        else if (thing.monster && !thing.dead)
            UpdateFighterAI(world, thing);
        else if (thing.data && !thing.data->path.empty())
            FollowPath(thing);
    }
    for (Thing& thing : map.things) {
        if (world.now >= thing.staysUntil && thing.isPresent) Remove(thing);
    }
    std::erase_if(map.things, [&](const Thing& thing) { return world.now >= thing.staysUntil; });
}

void PursueOrAttack(World& world, Entity& hunter, Entity& prey, std::span<const int32_t> skills) {
    if (skills.empty() || hunter.cast || IsStunned(hunter) || world.now < hunter.staggersUntil) return;
    const float distance = Distance(hunter.place.at, prey.place.at);
    float shortestReach = 1e9f;
    for (int32_t id : skills) {
        const SkillData& skill = world.data.skills.at(id);
        shortestReach = std::min(shortestReach, skill.reach);
        if (distance > skill.reach || !HasCooledDown(world, hunter, skill)) continue;
        const bool atTarget = skill.area == Area::Target || skill.area == Area::Aim;
        if (hunter.goal) StopAt(hunter, hunter.place.at);
        hunter.place.facing = YawTo(hunter.place.at, prey.place.at);
        Vec2 aim = prey.place.at;
        if (skill.dashDistance > 0)  // the dash ends beside the prey, on the hunter's side
            aim = FindAttackPlace(hunter, prey, skill.reach, aim + (hunter.place.at - aim) * 0.1f);
        Cast cast{.skill = &skill, .target = atTarget ? prey.id : 0, .aim = aim};
        if (StartCast(world, hunter, std::move(cast)) == CAST_OK) return;
    }
    const float attackDistance = shortestReach * 0.8f;
    if (distance <= shortestReach) {  // it stands near enough, but all skills cool down
        if (hunter.goal && *hunter.goal != hunter.place.at) return;
        const Vec2 freePlace = FindAttackPlace(hunter, prey, attackDistance, hunter.place.at);
        hunter.place.facing = YawTo(hunter.place.at, prey.place.at);
        if (Distance(freePlace, hunter.place.at) > 0.2f)
            WalkTo(hunter, freePlace);
        else if (hunter.goal)
            StopAt(hunter, hunter.place.at);
        return;
    }
    // Walks to where it reaches the prey, or up to the prey itself while something stands between them.
    const Vec2 offset = (hunter.place.at - prey.place.at) * (attackDistance / distance);
    const bool seesPrey = HasLineOfSight(*hunter.map, hunter.place.at, prey.place.at);
    const Vec2 goal = FindAttackPlace(hunter, prey, attackDistance, seesPrey ? prey.place.at + offset : prey.place.at);
    if (!hunter.goal || Distance(*hunter.goal, goal) > 1) WalkTo(hunter, goal);
}

Entity* FindPrey(Entity& hunter, float maxDistance) {
    Entity* nearest = nullptr;
    auto consider = [&](Entity& entity) {
        if (!CanBeHurt(entity)) return;
        float distance = Distance(hunter.place.at, entity.place.at);
        if (distance > maxDistance || HasStealth(entity) || !IsHostileTo(hunter, entity)) return;
        maxDistance = distance;
        nearest = &entity;
    };
    for (Role* role : hunter.map->roles) {
        if (!Spares(hunter, *role)) consider(*role);
    }
    if (hunter.kind == QEND::EnEntType_Monster) return nearest;  // monsters leave each other alone
    for (Thing& other : hunter.map->things) {
        // A pet attacks nobody who leaves its master alone.
        if (!hunter.owner || !Spares(other, hunter)) consider(other);
    }
    return nearest;
}

void SendEnemyCount(World&, Client& client, const QEND::MsgData_cQueryMonsterByPosition& request) {
    constexpr float radius = 10;
    const Role& role = *client.role;
    const Vec2 place = FromThousandths(request.x, request.y);
    const auto count = std::ranges::count_if(role.map->things, [&](const Thing& thing) {
        return CanBeHurt(thing) && IsHostileTo(role, thing) && Distance(thing.place.at, place) <= radius;
    });
    QEND::MsgData_sQueryMonsterByPosition answer;
    answer.x = request.x;
    answer.y = request.y;
    answer.num = static_cast<int8_t>(std::min<ptrdiff_t>(count, 127));
    client.Send(NetMsgDef::S_QueryMonsterByPosition, answer);
}

int64_t Summon(World& world, Map& map, const ThingData& data) {
    return map.newThings.emplace_back(MakeThing(world, map, data)).id;
}

void SummonHelpers(World& world, Entity& caster, const SkillData& skill) {
    if (caster.owner) return;  // a helper that calls others would fill the map with its kind
    // A player's helpers are pets: other players could hunt monsters.
    const bool isFriend = caster.kind == QEND::EnEntType_Player || caster.kind == QEND::EnEntType_Pet;
    const auto kind = isFriend ? QEND::EnEntType_Pet : QEND::EnEntType_Monster;
    for (int32_t i = 0; i < skill.helpers; ++i) {
        Place place = caster.place;
        place.at = RandomPointAround(world.random, place.at, followerDistance);
        Thing& helper = SpawnFighter(world, *caster.map, kind, skill.helper, skill.helper, place);
        helper.owner = caster.id;
        helper.staysUntil = world.now + skill.helpersStay;
    }
}

void CallPet(World& world, Role& role) {
    const FightRules& rules = world.data.fight;
    if (!rules.pet) return;
    auto isPet = [&](const Thing& thing) {
        return thing.kind == QEND::EnEntType_Pet && thing.owner == role.id && thing.configId == rules.pet;
    };
    Map& map = *role.map;
    if (std::ranges::any_of(map.things, isPet) || std::ranges::any_of(map.newThings, isPet)) return;
    Place place = role.place;
    const float angle = world.random.Range(0.0f, 2 * std::numbers::pi_v<float>);
    place.at = place.at + Vec2{std::cos(angle), std::sin(angle)} * followerDistance;  // not inside its master
    SpawnFighter(world, map, QEND::EnEntType_Pet, rules.pet, rules.petMonster, place).owner = role.id;
}

bool SpawnMonsters(World& world, const Role& role, int32_t monsterId, int32_t count) {
    if (!role.map || !world.data.monsters.contains(monsterId)) return false;
    for (int32_t i = 0; i < count; ++i) {
        Place place = role.place;
        place.at = RandomPointAround(world.random, place.at, 3 * followerDistance);
        SpawnFighter(world, *role.map, QEND::EnEntType_Monster, monsterId, monsterId, place);
    }
    return true;
}

void GiveKillRewards(World& world, const Thing& thing) {
    if (thing.owner || !thing.monster) return;
    std::vector<const Role*> winners, lootReceivers;  // `winners` share the experience, `lootReceivers` the drops
    for (Role* role : thing.map->roles) {
        if (!SharesInReward(thing, *role)) continue;
        winners.push_back(role);
        if (role->client && Distance(role->place.at, thing.place.at) <= viewDistance) lootReceivers.push_back(role);
        GainExperience(world, *role, thing.monster->experience);
        CountKill(world, *role, thing.configId);
    }
    // The arena has its own rewards.
    if (winners.empty() || thing.map->data->start.map == world.data.arena.start.map) return;
    if (lootReceivers.empty())
        lootReceivers = winners;  // players who are away find the drops if they come back in time
    for (const DropData& drop : thing.monster->drops) {
        if (world.random.Fraction() < drop.chance)
            SpawnDrop(world, thing, drop.item, world.random.Range(drop.minCount, drop.maxCount + 1),
                      world.PickRandom(lootReceivers)->id);
    }
    const auto& trophies = thing.monster->trophies;
    if (trophies.empty()) return;
    for (const Role* role : winners) {
        if (!thing.attackers.contains(role->id)) continue;
        // A player gets a trophy that he can wear and doesn't have yet, as long as there is one.
        const int32_t* missingTrophy = engine::FindIf(trophies, [&](int32_t trophy) {
            return world.data.items.at(trophy).slot >= 0 && !engine::Contains(role->items, trophy, &Item::id);
        });
        SpawnDrop(world, thing, missingTrophy ? *missingTrophy : world.PickRandom(trophies), 1, role->id);
    }
}

}  // namespace sample
