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

bool HasLevelFor(const Role& role, const MapData& map);
// Sends the role to a map: its game loads the map and then asks to be shown what is in it. Unlike `Visit`, this
// remembers no place to bring the role back to.
void EnterMap(World& world, Role& role, const Place& place);
void EnterMap(World& world, Role& role, const Place& place, Map& map);
// Lets the role's game load its present map once more, and then hear of all that is there.
void ReloadMap(Role& role);
// Returns whether somebody may take the role elsewhere now, as into a dungeon. It has to leave another dungeon or an
// activity by itself, since it would lose what it has begun there.
bool CanStartVisit(const Role& role);
// `Visit` takes somebody to a place from which he is brought back, such as a dungeon. `ReturnFromVisit` brings him,
// alive, to where he was before the first of such visits.
void Visit(Role& role, const Place& place, Map& map);
void ReturnFromVisit(World& world, Role& role);
// Returns where the role begins at its next login: where it stands, or stood before a visit. The dead begin where their
// map does, not among their killers.
Place NextLoginPlace(const Role& role);
// Returns `place`, or a free one beside it when another player stands or lies there.
Place FreePlaceAtOrBeside(const Role& role, Place place, const Map& map);
void EnterLoadedMap(World& world, Role& role);
void LeaveMap(Role& role);
// Puts the role elsewhere in its map, and corrects its game.
void PlaceRole(const World& world, Role& role, engine::Vec2 at);
// Returns whether a place lies behind a gate that is still shut.
bool IsBehindShutGate(const Map& map, engine::Vec2 at);
// Moves the role to where its game says that it is, and returns true, if it can have come there. Otherwise corrects its
// game, unless the role is dead or an earlier correction is under way.
bool AcceptOrCorrectPlace(const World& world, Role& role, engine::Vec2 reportedPlace);
// Both are called in each step of the world. `UpdateGathering` also gives the item to teammates who see the plant.
void UpdateMovement(Role& role);
void UpdateGathering(World& world, Role& role);

void HandleMapLoaded(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene& request);
void MoveTo(World& world, Client& client, const QEND::MsgData_cMoveTo& request);
void StopMoving(World& world, Client& client, const QEND::MsgData_cMoveStop& request);
void Turn(World& world, Client& client, const QEND::MsgData_cChangeDir& request);
void Teleport(World& world, Client& client, const QEND::MsgData_cTeleport& request);
void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request);

}  // namespace sample
