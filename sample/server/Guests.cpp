#include "server/Guests.h"

#include <algorithm>
#include <utility>

#include "engine/base/Find.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Fight.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/TeamBook.h"
#include "server/Things.h"
#include "server/View.h"

namespace sample {
namespace {

constexpr float fightDistance = 12;
constexpr float followDistance = 4.5f;  // metres; FreePlaceAtOrBeside() puts him up to 4.2 m aside
constexpr float catchUpDistance = 25;
constexpr double helpSeconds = 5;          // seconds after his teammate's last hit
constexpr double helperDamageShare = 0.2;  // the share of his strength that he uses beside players: the fight is theirs
constexpr int32_t playersOnlyLevel = 6;    // he waits outside maps that ask for this level or a higher one
constexpr double reconnectSeconds = 60;    // seconds that his teammate's connection may be lost
constexpr double returnSeconds = 5;        // seconds until he is back in his own map
constexpr double deadSeconds = 8;
constexpr int64_t firstGuest = 900'000;

void EnterStartMap(World& world, Guest& guest) {
    guest.place = guest.data->start;
    guest.map = world.FindMap(guest.place.map);
    guest.map->roles.push_back(&guest);
    guest.hasLoadedMap = true;
}

void BeginStep(World& world, Guest& guest, const GuestStep& step) {
    switch (step.act) {
        case GuestAct::Walk:
            return WalkTo(guest, step.to);
        case GuestAct::Wear:
            if (const ItemData* worn = engine::Find(world.data.items, step.number)) {
                for (Item& item : guest.items) {
                    if (item.bag == BAG_WORN && item.pos == worn->slot) item.id = step.number;
                }
            }
            return ChangeLook(guest, guest.look.dress, QEND::MODEL_CHANGE_DRESS, step.number);
        case GuestAct::Ride:
            return ChangeLook(guest, guest.look.mount, QEND::MODEL_CHANGE_RIDE, step.number);
        case GuestAct::Buff:
            return GiveBuff(world, guest, step.number);
        case GuestAct::Team:
            return InviteNearbyPlayer(world, guest);
        case GuestAct::Say:
            // The words are for players who are there: elsewhere they would fill the chat all day.
            if (!step.words.empty() &&
                std::ranges::any_of(guest.map->roles, [](const Role* role) { return role->client; }))
                SayToWorld(world, guest, world.PickRandom(step.words));
            return;
        case GuestAct::Leave:
            LeaveTeam(world, guest);
            return LeaveMap(guest);
        case GuestAct::Fight:
        case GuestAct::Rest:
            return;
    }
}

// Returns the player whom the guest follows, or else a teammate who may reconnect; null without any.
const Role* FindTeammate(World& world, const Guest& guest) {
    const auto members = MembersOf(world, guest.team);
    if (const Role* teammate = engine::FindIf(members, [](const Role* member) { return member->client; }))
        return teammate;
    return engine::FindIf(members, [&](const Role* member) {
        return !member->isGuest && world.now < member->disconnectedAt + reconnectSeconds;
    });
}

// Returns the nearest enemy that the guest's teammate has hit: a guest begins no fight, and draws nobody away from his
// teammate.
Entity* FindEnemyOfTeammate(const Role& teammate, const Guest& guest) {
    Entity* nearest = nullptr;
    float reach = fightDistance;
    for (Thing& thing : guest.map->things) {
        const float distance = Distance(guest.place.at, thing.place.at);
        if (!CanBeHurt(thing) || !thing.attackers.contains(teammate.id) || distance > reach) continue;
        reach = distance;
        nearest = &thing;
    }
    return nearest;
}

// Lets the guest follow his teammate into open maps, and help in his fights.
void FollowTeammate(World& world, Guest& guest, const Role& teammate) {
    if (!std::exchange(guest.followsTeammate, true)) {
        if (guest.look.mount) ChangeLook(guest, guest.look.mount, QEND::MODEL_CHANGE_RIDE, 0);
        EndTransformation(guest);
    }
    if (!teammate.hasLoadedMap) return;
    if (teammate.map != guest.map) {
        const MapData& teammatesMap = *teammate.map->data;
        if (!teammatesMap.IsOpen() || teammatesMap.requiredLevel >= playersOnlyLevel ||
            teammate.map != world.FindMap(teammatesMap.start.map)) {
            if (!std::exchange(guest.isLeftBehind, true))
                SayToTeam(world, guest, "Too dangerous there for me! I'll wait for you out here.");
            return;
        }
        EnterMap(world, guest, teammate.place);
        guest.hasLoadedMap = true;
    }
    guest.isLeftBehind = false;
    if (guest.cast || IsStunned(guest)) return;  // asked only now: in a map without players no cast goes on
    const float distance = Distance(guest.place.at, teammate.place.at);
    if (distance > catchUpDistance)
        return PlaceRole(world, guest, FreePlaceAtOrBeside(guest, teammate.place, *teammate.map).at);
    if (world.now < teammate.foughtAt + helpSeconds) {
        if (Entity* prey = FindEnemyOfTeammate(teammate, guest))
            return PursueOrAttack(world, guest, *prey, guest.skills);
    }
    if (distance > followDistance && (!guest.goal || Distance(*guest.goal, teammate.place.at) > followDistance))
        WalkTo(guest, FreePlaceAtOrBeside(guest, teammate.place, *teammate.map).at);
    else if (guest.goal && *guest.goal == guest.place.at)
        StopAt(guest, guest.place.at);
}

void UpdateGuest(World& world, Guest& guest) {
    const auto& routine = guest.data->routine;
    guest.damageShare = guest.team != 0 || (guest.map && guest.map->data->activityId != 0) ? helperDamageShare : 1;
    if (guest.dead) {
        if (world.now < guest.foughtAt + deadSeconds) return;
        if (!guest.followsTeammate) PlaceRole(world, guest, guest.data->start.at);
        return ReviveRole(world, guest);
    }
    if (guest.team) {
        if (const Role* teammate = FindTeammate(world, guest)) return FollowTeammate(world, guest, *teammate);
        LeaveTeam(world, guest);
    }
    if (std::exchange(guest.followsTeammate, false)) {  // he begins again where he lives
        LeaveMap(guest);
        guest.routineStep = routine.size() - 1;
        guest.busyUntil = world.now + returnSeconds;
    }
    if (guest.cast || IsStunned(guest)) return;
    const GuestStep& step = routine[guest.routineStep];
    if (guest.map && step.act == GuestAct::Fight && world.now < guest.busyUntil) {
        if (Entity* prey = FindPrey(guest, fightDistance)) return PursueOrAttack(world, guest, *prey, guest.skills);
    }
    if (guest.goal && *guest.goal == guest.place.at) StopAt(guest, guest.place.at);
    if (guest.goal || world.now < guest.busyUntil || HasBuffEffect(guest, &BuffData::roots)) return;
    if (!guest.map) EnterStartMap(world, guest);
    guest.routineStep = (guest.routineStep + 1) % routine.size();
    guest.busyUntil = world.now + routine[guest.routineStep].seconds;
    BeginStep(world, guest, routine[guest.routineStep]);
}

}  // namespace

void SpawnGuests(World& world) {
    for (const GuestData& data : world.data.guests) {
        Guest& guest = world.guests.emplace_back();
        static_cast<Role&>(guest) = world.MakeRole(data.name, data.job);
        // Friends remember him by it, so it stays the same.
        guest.id = firstGuest + static_cast<int64_t>(world.guests.size());
        guest.isGuest = true;
        guest.data = &data;
        guest.look.wing = data.wing;
        guest.look.magicKey = data.magicKey;
        guest.look.crossbow = data.crossbow;
        guest.look.formation = data.formation;
        guest.look.title = data.title;
        guest.look.rank = data.rank;
        guest.attributes[QEND::eaVipLevel] = data.vip;
        guest.routineStep = data.routine.size() - 1;
        // Guests begin with some levels and all skills of their profession.
        guest.attributes[QEND::eaLevel] = 3;
        for (const auto& [id, skill] : world.data.skills) {
            if (skill.job == data.job && skill.price > 0) guest.learnedSkills.push_back(id);
        }
        // Guests use no skills that stun or slow, which are left to their teammates, and none that transforms them: a
        // giant would hide the fight.
        const auto transforms = [&](int32_t buff) {
            return buff != 0 && world.data.buffs.at(buff).transformationId != 0;
        };
        for (const auto& [id, skill] : world.data.skills) {
            if (KnowsSkill(world, guest, skill) && !skill.isMagicKeySkill && !skill.requiredForm &&
                skill.gains.empty() && skill.power >= 0 && !skill.buff && !transforms(skill.ownBuff))
                guest.skills.push_back(id);
        }
        std::ranges::sort(guest.skills, std::greater(), [&](int32_t id) { return world.data.skills.at(id).cooldown; });
        EnterStartMap(world, guest);
    }
}

void UpdateGuests(World& world) {
    for (Guest& guest : world.guests) UpdateGuest(world, guest);
}

}  // namespace sample
