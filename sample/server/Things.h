// Monsters, pets, villagers, carts, drops and whatever else the world moves by itself.
#pragma once

#include <cstdint>
#include <span>

#include "net/msg/Activity.h"

namespace sample {

class Client;
struct Being;
struct Map;
struct Role;
struct SkillData;
struct Thing;
struct ThingData;
struct World;

// As the map's data says, when the world begins.
void PutThings(World& world, Map& map);
// Puts those who have come since the last step among the others.
void TakeArrivals(Map& map);
// One step of the world.
void MoveThings(World& world, Map& map);

// Goes after the prey and casts the first of the skills that is ready.
void Hunt(World& world, Being& hunter, Being& prey, std::span<const int32_t> skills);
// The nearest one that it can fight.
Being* FindPrey(Being& hunter, float reach);

// Tells a game how many enemies are left around a place.
void CountEnemies(World& world, Client& client, const QEND::MsgData_cQueryMonsterByPosition& request);

// Puts one more into a map than its own data says. Gives its id.
int64_t Summon(World& world, Map& map, const ThingData& data);
void CallHelpers(World& world, Being& caster, const SkillData& skill);
void CallPet(World& world, Role& role);
// Around a player, for good. False when there is no such monster.
bool CallMonsters(World& world, const Role& role, int32_t monster, int32_t count);
// What a dead one leaves behind, and for whom.
void LeaveBody(World& world, Thing& thing);

}  // namespace sample
