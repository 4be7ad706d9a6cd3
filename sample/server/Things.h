// Monsters, pets, villagers, carts, drops and whatever else the world moves by itself.
#pragma once

#include <cstdint>
#include <span>

#include "net/msg/Activity.h"

namespace sample {

class Client;
struct Entity;
struct Map;
struct Role;
struct SkillData;
struct Thing;
struct ThingData;
struct World;

// Puts the things that the map's data lists into a new map.
void SpawnThings(World& world, Map& map);
// Moves the things that have come since the last step into the map's list.
void AddNewThings(Map& map);
// Called in each step for maps with a connected player: moves all things of the map, and lets them fight.
void UpdateThings(World& world, Map& map);

// Lets the hunter go after its prey, and cast the first of the skills that is ready and reaches it.
void PursueOrAttack(World& world, Entity& hunter, Entity& prey, std::span<const int32_t> skills);
// Returns the nearest enemy within `maxDistance` metres that the hunter may attack, or null.
Entity* FindPrey(Entity& hunter, float maxDistance);

// Tells a game how many enemies are left around a place.
void SendEnemyCount(World& world, Client& client, const QEND::MsgData_cQueryMonsterByPosition& request);

// Adds a thing that the map's own data does not list. Returns its id.
int64_t Summon(World& world, Map& map, const ThingData& data);
// Does nothing for a caster who was summoned himself.
void SummonHelpers(World& world, Entity& caster, const SkillData& skill);
void CallPet(World& world, Role& role);
// Puts monsters around a player, for good. Returns false when there is no such monster.
bool SpawnMonsters(World& world, const Role& role, int32_t monsterId, int32_t count);
// Called when a thing has died: gives experience, drops and trophies to those who have a part in it.
void GiveKillRewards(World& world, const Thing& thing);

}  // namespace sample
