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
constexpr float besideMate = 4.5f;  // metres; Beside() puts him up to 4.2 m aside
constexpr float losesMate = 25;
constexpr double helps = 5;              // seconds after his teammate's last hit
constexpr double helpersEffort = 0.2;    // the share of his strength that he uses beside players: the fight is theirs
constexpr int32_t playersOnlyLevel = 6;  // he waits outside maps that ask for this level or a higher one
constexpr double waitsForMate = 60;      // seconds that his teammate's connection may be lost
constexpr double goesHome = 5;           // seconds until he is back in his own map
constexpr double staysDead = 8;          // seconds
constexpr int64_t firstGuest = 900'000;

void Arrive(World& world, Guest& guest) {
    guest.place = guest.data->start;
    guest.map = world.FindMap(guest.place.map);
    guest.map->roles.push_back(&guest);
    guest.shown = true;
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
                Say(world, guest, world.OneOf(step.words));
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
    return engine::FindIf(
        members, [&](const Role* member) { return !member->isGuest && world.now < member->lostAt + waitsForMate; });
}

// Returns the nearest enemy that the guest's teammate has hit: a guest begins no fight, and draws nobody away from his
// teammate.
Being* FindFoeOf(const Role& mate, const Guest& guest) {
    Being* nearest = nullptr;
    float reach = fightsWithin;
    for (Thing& thing : guest.map->things) {
        const float distance = Distance(guest.place.at, thing.place.at);
        if (!CanBeHurt(thing) || !thing.foes.contains(mate.id) || distance > reach) continue;
        reach = distance;
        nearest = &thing;
    }
    return nearest;
}

// Lets the guest follow his teammate into open maps, and help in his fights.
void GoAlong(World& world, Guest& guest, const Role& mate) {
    if (!std::exchange(guest.goesAlong, true)) {
        if (guest.look.mount) ChangeLook(guest, guest.look.mount, QEND::MODEL_CHANGE_RIDE, 0);
        BecomeOneself(guest);
    }
    if (!mate.shown) return;
    if (mate.map != guest.map) {
        const MapData& there = *mate.map->data;
        if (!there.IsOpen() || there.level >= playersOnlyLevel || mate.map != world.FindMap(there.start.map)) {
            if (!std::exchange(guest.isLeftBehind, true))
                SayToMates(world, guest, "Too dangerous there for me! I'll wait for you out here.");
            return;
        }
        EnterMap(world, guest, mate.place);
        guest.shown = true;
    }
    guest.isLeftBehind = false;
    if (guest.cast || IsHeld(guest)) return;  // asked only now: in a map without players no cast goes on
    const float distance = Distance(guest.place.at, mate.place.at);
    if (distance > losesMate) return Put(world, guest, Beside(guest, mate.place, *mate.map).at);
    if (world.now < mate.foughtAt + helps) {
        if (Being* prey = FindFoeOf(mate, guest)) return Hunt(world, guest, *prey, guest.skills);
    }
    if (distance > besideMate && (!guest.goal || Distance(*guest.goal, mate.place.at) > besideMate))
        WalkTo(guest, Beside(guest, mate.place, *mate.map).at);
    else if (guest.goal && *guest.goal == guest.place.at)
        StopAt(guest, guest.place.at);
}

void Play(World& world, Guest& guest) {
    const auto& routine = guest.data->routine;
    guest.effort = guest.team != 0 || (guest.map && guest.map->data->activity != 0) ? helpersEffort : 1;
    if (guest.dead) {
        if (world.now < guest.foughtAt + staysDead) return;
        if (!guest.goesAlong) Put(world, guest, guest.data->start.at);
        return ReturnToLife(world, guest);
    }
    if (guest.team) {
        if (const Role* mate = MateOf(world, guest)) return GoAlong(world, guest, *mate);
        LeaveTeam(world, guest);
    }
    if (std::exchange(guest.goesAlong, false)) {  // he begins again where he lives
        LeaveMap(guest);
        guest.step = routine.size() - 1;
        guest.busyUntil = world.now + goesHome;
    }
    if (guest.cast || IsHeld(guest)) return;
    const GuestStep& step = routine[guest.step];
    if (guest.map && step.act == GuestAct::Fight && world.now < guest.busyUntil) {
        if (Being* prey = FindPrey(guest, fightsWithin)) return Hunt(world, guest, *prey, guest.skills);
    }
    if (guest.goal && *guest.goal == guest.place.at) StopAt(guest, guest.place.at);
    if (guest.goal || world.now < guest.busyUntil || Has(guest, &BuffData::roots)) return;
    if (!guest.map) Arrive(world, guest);
    guest.step = (guest.step + 1) % routine.size();
    guest.busyUntil = world.now + routine[guest.step].seconds;
    Begin(world, guest, routine[guest.step]);
}

}  // namespace

void PutGuests(World& world) {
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
            if (skill.job == data.job && skill.price > 0) guest.learned.push_back(id);
        }
        // Guests use no skills that stun or slow, which are left to their teammates, and none that transforms them: a
        // giant would hide the fight.
        const auto transforms = [&](int32_t buff) { return buff != 0 && world.data.buffs.at(buff).becomes != 0; };
        for (const auto& [id, skill] : world.data.skills) {
            if (Knows(world, guest, skill) && !skill.ofKey && !skill.form && skill.gains.empty() && skill.power >= 0 &&
                !skill.buff && !transforms(skill.ownBuff))
                guest.skills.push_back(id);
        }
        std::ranges::sort(guest.skills, std::greater(), [&](int32_t id) { return world.data.skills.at(id).cooldown; });
        Arrive(world, guest);
    }
}

void PlayGuests(World& world) {
    for (Guest& guest : world.guests) Play(world, guest);
}

}  // namespace sample
