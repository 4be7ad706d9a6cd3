// A role's strength, how it grows by playing, and whom its player wants to fight.
#pragma once

#include <optional>

#include "net/msg/Player.h"
#include "server/WorldData.h"

namespace sample {

class Client;
struct Entity;
struct Role;
struct World;

// Tells a game who its player is: his name, looks and attributes, whom he may fight, and the level of the world.
void SendProfile(const World& world, const Role& role);
QEND::MsgData_sRoleAttrInfoNotify AttributesMessage(const Entity& entity, const Attributes& attributes);
void SendAttributes(const Role& role, const Attributes& attributes);

// Adds to attributes that only the player himself sees, such as money, and sends him the new values.
void AddPrivateAttributes(Role& role, const Attributes& gains);
// Takes gold from a role, and sends him what is left. Returns false, and takes nothing, when it has less.
[[nodiscard]] bool SpendGold(Role& role, double price);
// Adds the gains to a role's attributes for good, so many times; a negative number takes them away.
void AddAttributes(const World& world, Role& role, const Attributes& gains, double times = 1);
void Add(Attributes& sum, const Attributes& gains, double times = 1);
// Attributes that a role has only while it wears something, has its companion out, and the like. Empty until they are
// worked out for the first time.
using TemporaryGains = std::optional<Attributes>;
// Takes away the attributes that were `applied` before, and gives those of `newGains` in their place.
void ReplaceGains(const World& world, Role& role, TemporaryGains& applied, const Attributes& newGains);
// Returns the power that attributes are worth.
double PowerOf(const World& world, const Attributes& attributes);
// Adds the experience, and the levels that it is enough for.
void GainExperience(const World& world, Role& role, double experience);

// Tells a game whose statue it shows: that of the strongest of all roles.
void SendStrongestRoleStatue(World& world, Client& client);

// Tells a game whom its player may fight.
void SendPkRule(const Role& role);
void SetPkRule(World& world, Client& client, const QEND::MsgData_cSetPKRule& request);

}  // namespace sample
