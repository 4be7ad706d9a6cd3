// What a role is worth, how it grows by playing, and whom its player wants to fight.
#pragma once

#include <optional>

#include "net/msg/Player.h"
#include "server/WorldData.h"

namespace sample {

class Client;
struct Being;
struct Role;
struct World;

// Tells a game who its player is: his name, looks and attributes, and whom he may fight.
void SendProfile(const World& world, const Role& role);
QEND::MsgData_sRoleAttrInfoNotify AttributesOf(const Being& being, const Attributes& attributes);
void SendAttributes(const Role& role, const Attributes& attributes);

// Adds to what only the player himself sees, such as money.
void Earn(Role& role, const Attributes& gains);
// False when he has less gold, which he keeps then.
[[nodiscard]] bool SpendGold(Role& role, double price);
// Makes it stronger for good, by so many times the gains; a negative number takes them away.
void Grow(const World& world, Role& role, const Attributes& gains, double times = 1);
void Add(Attributes& sum, const Attributes& gains, double times = 1);
// What it gains only as long as it has something: worn pieces, a crown's gift, a companion at its side. None when
// nobody knows.
using Given = std::optional<Attributes>;
// Takes away what was `given` before, and gives what it is `now`.
void Regrow(const World& world, Role& role, Given& given, const Attributes& now);
// What attributes are worth.
double PowerOf(const World& world, const Attributes& attributes);
// Also the levels that it brings.
void GainExperience(const World& world, Role& role, double experience);

// Tells a game whose statue it shows: that of the strongest of all roles.
void SendStatue(World& world, Client& client);

// Whom he may fight.
void SendPkRule(const Role& role);
void SetPkRule(World& world, Client& client, const QEND::MsgData_cSetPKRule& request);

}  // namespace sample
