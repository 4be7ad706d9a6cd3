// What a role is worth, how it grows by playing, and whom its player wants to fight.
#pragma once

#include "net/msg/Player.h"
#include "server/WorldData.h"

namespace sample {

class Client;
struct Role;
struct World;

// Everything about a role that begins to play.
void SendProfile(const World& world, const Role& role);
void SendAttributes(const Role& role, const Attributes& attributes);

// Roles in maps gain experience, and levels from it.
void Grow(World& world);

void SetPkRule(World& world, Client& client, const QEND::MsgData_cSetPKRule& request);

}  // namespace sample
