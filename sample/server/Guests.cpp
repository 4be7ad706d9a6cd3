#include "server/Guests.h"

#include <algorithm>
#include <utility>

#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Fight.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Teams.h"
#include "server/Things.h"
#include "server/View.h"

namespace sample {
namespace {

constexpr float fightsWithin = 12;
constexpr double staysDead = 8;  // seconds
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
            return ChangeLook(guest, guest.look.dress, QEND::MODEL_CHANGE_DRESS, step.number);
        case GuestAct::Ride:
            return ChangeLook(guest, guest.look.mount, QEND::MODEL_CHANGE_RIDE, step.number);
        case GuestAct::Buff:
            return GiveBuff(world, guest, step.number);
        case GuestAct::Team:
            return InviteSomebody(world, guest);
        case GuestAct::Say:
            // It is meant for whoever is there: elsewhere the same words would fill the chat all day.
            if (std::ranges::any_of(guest.map->roles, [](const Role* role) { return role->client != nullptr; }))
                Say(world, guest, step.text);
            return;
        case GuestAct::Leave:
            LeaveTeam(world, guest);
            return LeaveMap(guest);
        case GuestAct::Fight:
        case GuestAct::Rest:
            return;
    }
}

// Whoever accepts his invitation late has all of the way before him, too.
void SetOutAgain(const World& world, Guest& guest) {
    const auto& routine = guest.data->routine;
    const auto invites = std::ranges::find(routine, GuestAct::Team, &GuestStep::act);
    if (invites == routine.end() || routine[guest.step].act == GuestAct::Team) return;
    guest.step = static_cast<size_t>(invites - routine.begin());
    guest.busyUntil = world.now;
}

void Play(World& world, Guest& guest) {
    const auto& routine = guest.data->routine;
    if (!std::exchange(guest.hasMates, guest.team != 0) && guest.hasMates) SetOutAgain(world, guest);
    if (guest.dead) {
        if (world.now < guest.foughtAt + staysDead) return;
        Put(world, guest, guest.data->start.at);
        return ReturnToLife(world, guest);
    }
    if (guest.cast || IsHeld(guest)) return;
    const GuestStep& step = routine[guest.step];
    if (guest.map && step.act == GuestAct::Fight && world.now < guest.busyUntil) {
        if (Being* prey = FindPrey(*guest.map, guest, fightsWithin)) return Hunt(world, guest, *prey, guest.skills);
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
        guest.id = firstGuest + static_cast<int64_t>(world.guests.size());  // others remember him by it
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
        // They have played for long.
        guest.attributes[QEND::eaLevel] = 3;
        for (const auto& [id, skill] : world.data.skills) {
            if (skill.job == data.job && skill.price > 0) guest.learned.push_back(id);
        }
        for (const auto& [id, skill] : world.data.skills) {
            if (Knows(world, guest, skill) && !skill.ofKey && !skill.form && skill.gains.empty() && skill.power >= 0)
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
