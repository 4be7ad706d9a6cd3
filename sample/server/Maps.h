// Maps and what is in them: entering and leaving, walking, portals.
#pragma once

#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace sample {

class Client;
struct Map;
struct MapData;
struct Place;
struct Role;
struct World;

enum TeleportResult : int8_t { TELEPORT_OK = 0, TELEPORT_NO_SUCH_MAP = 1 };
enum UseThingResult : int32_t { USE_THING_OK = 0, USE_THING_NONE = 1, USE_THING_TOO_FAR = 4 };

Map MakeMap(World& world, const MapData& data);
// The monsters have a small life of their own.
void WalkAbout(World& world, Map& map);

// The role's game loads the map and then asks to be shown what is in it.
void EnterMap(World& world, Role& role, const Place& place);
void ShowMap(World& world, Role& role);
void LeaveMap(Role& role);

// To the players of a map but for one of them.
void Tell(const Map& map, int16_t cmd, const QEND::MsgData& body, const Role* except = nullptr);

void FinishLoading(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene& request);
void MoveTo(World& world, Client& client, const QEND::MsgData_cMoveTo& request);
void StopMoving(World& world, Client& client, const QEND::MsgData_cMoveStop& request);
void Turn(World& world, Client& client, const QEND::MsgData_cChangeDir& request);
void Teleport(World& world, Client& client, const QEND::MsgData_cTeleport& request);
void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request);

}  // namespace sample
