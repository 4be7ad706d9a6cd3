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

constexpr float fightsWithin = 12;
constexpr float followDistance = 4.5f;  // metres; FreePlaceBeside() puts him up to 4.2 m aside
constexpr float catchUpDistance = 25;
constexpr double helpSeconds = 5;          // seconds after his teammate's last hit
constexpr double helperDamageShare = 0.2;  // the share of his strength that he uses beside players: the fight is theirs
constexpr int32_t playersOnlyLevel = 6;    // he waits outside maps that ask for this level or a higher one
constexpr double reconnectSeconds = 60;    // seconds that his teammate's connection may be lost
constexpr double returnSeconds = 5;        // seconds until he is back in his own map
constexpr double deadSeconds = 8;
constexpr int64_t firstGuest = 900'000;

void Arrive(World& world, Guest& guest) {
    guest.place = guest.data->start;
    guest.map = world.FindMap(guest.place.map);
    guest.map->roles.push_back(&guest);
    guest.hasLoadedMap = true;
}

void Begin(World& world, Guest& guest, const GuestStep& step) {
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
            return InviteSomebody(world, guest);
        case GuestAct::Say:
            // The words are for players who are there: elsewhere they would fill the chat all day.
            if (!step.words.empty() &&
                std::ranges::any_of(guest.map->roles, [](const Role* role) { return role->client; }))
                Say(world, guest, world.PickRandom(step.words));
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
const Role* MateOf(World& world, const Guest& guest) {
    const auto members = MembersOf(world, guest.team);
    if (const Role* mate = engine::FindIf(members, [](const Role* member) { return member->client; })) return mate;
    return engine::FindIf(members, [&](const Role* member) {
        return !member->isGuest && world.now < member->disconnectedAt + reconnectSeconds;
    });
}

// Returns the nearest enemy that the guest's teammate has hit: a guest begins no fight, and draws nobody away from his
// teammate.
Entity* FindFoeOf(const Role& mate, const Guest& guest) {
    Entity* nearest = nullptr;
    float reach = fightsWithin;
    for (Thing& thing : guest.map->things) {
        const float distance = Distance(guest.place.at, thing.place.at);
        if (!CanBeHurt(thing) || !thing.attackers.contains(mate.id) || distance > reach) continue;
        reach = distance;
        nearest = &thing;
    }
    return nearest;
}

// Lets the guest follow his teammate into open maps, and help in his fights.
void GoAlong(World& world, Guest& guest, const Role& mate) {
    if (!std::exchange(guest.goesAlong, true)) {
        if (guest.look.mount) ChangeLook(guest, guest.look.mount, QEND::MODEL_CHANGE_RIDE, 0);
        EndTransformation(guest);
    }
    if (!mate.hasLoadedMap) return;
    if (mate.map != guest.map) {
        const MapData& there = *mate.map->data;
        if (!there.IsOpen() || there.level >= playersOnlyLevel || mate.map != world.FindMap(there.start.map)) {
            if (!std::exchange(guest.isLeftBehind, true))
                SayToMates(world, guest, "Too dangerous there for me! I'll wait for you out here.");
            return;
        }
        EnterMap(world, guest, mate.place);
        guest.hasLoadedMap = true;
    }
    guest.isLeftBehind = false;
    if (guest.cast || IsStunned(guest)) return;  // asked only now: in a map without players no cast goes on
    const float distance = Distance(guest.place.at, mate.place.at);
    if (distance > catchUpDistance) return PlaceRole(world, guest, FreePlaceBeside(guest, mate.place, *mate.map).at);
    if (world.now < mate.foughtAt + helpSeconds) {
        if (Entity* prey = FindFoeOf(mate, guest)) return Hunt(world, guest, *prey, guest.skills);
    }
    if (distance > followDistance && (!guest.goal || Distance(*guest.goal, mate.place.at) > followDistance))
        WalkTo(guest, FreePlaceBeside(guest, mate.place, *mate.map).at);
    else if (guest.goal && *guest.goal == guest.place.at)
        StopAt(guest, guest.place.at);
}

void UpdateGuest(World& world, Guest& guest) {
    const auto& routine = guest.data->routine;
    guest.damageShare = guest.team != 0 || (guest.map && guest.map->data->activity != 0) ? helperDamageShare : 1;
    if (guest.dead) {
        if (world.now < guest.foughtAt + deadSeconds) return;
        if (!guest.goesAlong) PlaceRole(world, guest, guest.data->start.at);
        return ReviveRole(world, guest);
    }
    if (guest.team) {
        if (const Role* mate = MateOf(world, guest)) return GoAlong(world, guest, *mate);
        LeaveTeam(world, guest);
    }
    if (std::exchange(guest.goesAlong, false)) {  // he begins again where he lives
        LeaveMap(guest);
        guest.step = routine.size() - 1;
        guest.busyUntil = world.now + returnSeconds;
    }
    if (guest.cast || IsStunned(guest)) return;
    const GuestStep& step = routine[guest.step];
    if (guest.map && step.act == GuestAct::Fight && world.now < guest.busyUntil) {
        if (Entity* prey = FindPrey(guest, fightsWithin)) return Hunt(world, guest, *prey, guest.skills);
    }
    if (guest.goal && *guest.goal == guest.place.at) StopAt(guest, guest.place.at);
    if (guest.goal || world.now < guest.busyUntil || Has(guest, &BuffData::roots)) return;
    if (!guest.map) Arrive(world, guest);
    guest.step = (guest.step + 1) % routine.size();
    guest.busyUntil = world.now + routine[guest.step].seconds;
    Begin(world, guest, routine[guest.step]);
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
        guest.step = data.routine.size() - 1;
        // Guests begin with some levels and all skills of their profession.
        guest.attributes[QEND::eaLevel] = 3;
        for (const auto& [id, skill] : world.data.skills) {
            if (skill.job == data.job && skill.price > 0) guest.learnedSkills.push_back(id);
        }
        // Guests use no skills that stun or slow, which are left to their teammates, and none that transforms them: a
        // giant would hide the fight.
        const auto transforms = [&](int32_t buff) { return buff != 0 && world.data.buffs.at(buff).becomes != 0; };
        for (const auto& [id, skill] : world.data.skills) {
            if (KnowsSkill(world, guest, skill) && !skill.ofKey && !skill.form && skill.gains.empty() &&
                skill.power >= 0 && !skill.buff && !transforms(skill.ownBuff))
                guest.skills.push_back(id);
        }
        std::ranges::sort(guest.skills, std::greater(), [&](int32_t id) { return world.data.skills.at(id).cooldown; });
        Arrive(world, guest);
    }
}

void UpdateGuests(World& world) {
    for (Guest& guest : world.guests) UpdateGuest(world, guest);
}

}  // namespace sample
