// Maps and what is in them: entering and leaving, walking, portals.
#pragma once

#include "engine/math/Vector.h"
#include "net/msg/Player.h"
#include "net/msg/Quest.h"
#include "net/msg/SceneObject.h"

namespace sample {

class Client;
struct Map;
struct MapData;
struct Place;
struct Role;
struct World;

enum TeleportResult : int8_t { TELEPORT_OK = 0, TELEPORT_REFUSED = 1 };

bool IsGrownFor(const Role& role, const MapData& map);
// The role's game loads the map and then asks to be shown what is in it. From now on he is there by himself.
void EnterMap(World& world, Role& role, const Place& place);
void EnterMap(World& world, Role& role, const Place& place, Map& map);
// His game loads the map that he is in anew, and hears of all that is there.
void EnterMapAgain(Role& role);
// Whoever is taken somewhere, such as into a dungeon, comes back to where he was last by himself, however he has gone
// on meanwhile. He is alive then.
void Visit(Role& role, const Place& place, Map& map);
void ComeBack(World& world, Role& role);
// Where he begins when he plays again: nobody gets up among those who have felled him.
Place NextPlace(const Role& role);
// For one who comes to others, or gets up among them: not where one of them stands or lies already.
Place Beside(const Role& comer, Place place, const Map& map);
void ShowMap(World& world, Role& role);
void LeaveMap(Role& role);
// Elsewhere in its map, by the server's will.
void Put(const World& world, Role& role, engine::Vec2 at);
// Behind a gate that is still shut.
bool IsShut(const Map& map, engine::Vec2 at);
// Takes over where a game says that its player is, as far as he can have come there.
bool Believe(const World& world, Role& role, engine::Vec2 at);
// One step of the world.
void Walk(Role& role);
void Gather(World& world, Role& role);

void FinishLoading(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene& request);
void MoveTo(World& world, Client& client, const QEND::MsgData_cMoveTo& request);
void StopMoving(World& world, Client& client, const QEND::MsgData_cMoveStop& request);
void Turn(World& world, Client& client, const QEND::MsgData_cChangeDir& request);
void Teleport(World& world, Client& client, const QEND::MsgData_cTeleport& request);
void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request);

}  // namespace sample
