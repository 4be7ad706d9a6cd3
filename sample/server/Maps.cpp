/*
 * Moves roles between maps and inside them, and checks what their games report about walking,
 * portals and plants. EnterMap, Visit and ReloadMap all go through PutIntoMap, which takes the
 * role out of its old map and tells its game to load the new one; until HandleMapLoaded leads to
 * hasLoadedMap being set, walking and turning requests are ignored. Walking trusts the game within
 * limits: UpdateMovement refills role.allowedDistance, AcceptOrCorrectPlace spends it, and
 * PlaceRole puts the role back when a report goes too far. Gathering begins in UseThing and is
 * settled in UpdateGathering once its time is over.
 */
#include "server/Maps.h"

#include <algorithm>
#include <utility>

#include "net/NetMsgDef.h"
#include "server/Activities.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Quests.h"
#include "server/Things.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

constexpr float portalReach = 8;
constexpr float gatherReach = 5;
// The server lets a player's game have him ahead of it by the distance that he walks in `delayTolerance` seconds at
// `speedTolerance` times his speed, and by `leapTolerance` metres more for a leap.
constexpr double speedTolerance = 1.3, delayTolerance = 5, leapTolerance = 4;
constexpr double correctionSeconds = 5;  // seconds in which a correction reaches the game, also on a line that stalls

// Returns whether a player can use a portal or gather a plant now, or why not.
int32_t CheckThingUse(const Role& role, const Thing* thing) {
    const ThingData* data = thing ? thing->data : nullptr;
    // A thing with neither a destination nor an item is mere scenery here, and gets the same
    // answer as one that does not exist.
    if (!data || (!data->to && !data->item) || role.dead) return QEND::USE_THING_NONE;
    if (Distance(thing->place.at, role.place.at) > (data->to ? portalReach : gatherReach))
        return QEND::USE_THING_TOO_FAR;
    return role.Get(QEND::eaLevel) < data->requiredLevel ? QEND::USE_THING_LEVEL : QEND::USE_THING_OK;
}

void SendUseResult(Client& client, int64_t thing, int32_t result) {
    QEND::MsgData_sStructDefResult reply;
    reply.cID = thing;
    reply.result = result;
    client.Send(NetMsgDef::S_STRUCT_DEF, reply);
}

// Reads the old map and PK mode first, because LeaveMap clears role.map and both are needed for
// the comparison further down.
void PutIntoMap(Role& role, const Place& place, Map& map) {
    const MapData* previousMap = role.map ? role.map->data : nullptr;
    const int32_t previousPkMode = EffectivePkMode(role);
    // Skipped while the role is still loading a map, so that several transfers in a row keep the
    // place from before the first of them. It has to come before role.place is overwritten.
    if (!role.map || role.hasLoadedMap) role.placeBeforeLoading = NextLoginPlace(role);
    LeaveMap(role);
    role.place = place;
    role.map = &map;
    role.map->roles.push_back(&role);
    // The new place becomes the start for measuring the next report, and the allowance saved up by
    // walking in the old map is dropped.
    role.reportedPlace = place.at;
    role.allowedDistance = leapTolerance;
    if (!role.client) return;  // its game hears of all that when its connection is back
    if (EffectivePkMode(role) != previousPkMode) SendPkRule(role);
    SendActivityTransition(role, previousMap ? previousMap->activityId : 0, map.data->activityId);
    QEND::MsgData_sEnterScene enter;
    enter.LineID = 1;
    enter.PosX = place.at.x;
    enter.PosY = place.at.y;
    enter.Dir = place.facing;
    enter.MapID = place.map;
    enter.ServerTime = World::UnixTime();
    role.client->Send(NetMsgDef::S_ENTERSCENE, enter);
}

}  // namespace

bool HasLevelFor(const Role& role, const MapData& map) { return role.Get(QEND::eaLevel) >= map.requiredLevel; }

// The map of `place` has to exist, since the result of FindMap is used without a check.
void EnterMap(World& world, Role& role, const Place& place) { EnterMap(world, role, place, *world.FindMap(place.map)); }

// Shares the placing with Visit, then clears the place to return to that Visit has just noted,
// which makes the move a lasting one.
void EnterMap(World&, Role& role, const Place& place, Map& map) {
    Visit(role, place, map);
    role.placeBeforeVisit.reset();
    role.isOnCrossServer = false;
}

bool CanStartVisit(const Role& role) {
    return role.map && role.map->data->IsOpen() && !role.dead && !role.fightsPlayers;
}

// Needs a role that is in a map. The role leaves that map and enters it again, so hasLoadedMap is
// false until its game reports back.
void ReloadMap(Role& role) { PutIntoMap(role, role.place, *role.map); }

void Visit(Role& role, const Place& place, Map& map) {
    // Only the first of several visits in a row sets this, so going from one dungeon straight into
    // another still leads back to the world outside.
    if (!role.placeBeforeVisit) role.placeBeforeVisit = role.place;
    role.justReturned = false;
    PutIntoMap(role, FreePlaceAtOrBeside(role, place, map), map);
}

void ReturnFromVisit(World& world, Role& role) {
    // Copied before EnterMap clears placeBeforeVisit. Without a remembered place the role goes to
    // the start of the first map in the data.
    const Place returnPlace = role.placeBeforeVisit.value_or(world.data.maps.front().start);
    if (role.dead) ReviveRole(world, role);
    EnterMap(world, role, returnPlace);
    // Has to follow EnterMap, because Visit inside it sets the flag to false.
    role.justReturned = true;
}

Place NextLoginPlace(const Role& role) {
    // A role whose game has not finished loading counts as still being where it was before, so a
    // broken loading does not move its login place.
    if (role.map && !role.hasLoadedMap) return role.placeBeforeLoading;
    const bool getsUp = role.dead && role.map;
    return role.placeBeforeVisit.value_or(getsUp ? role.map->data->start : role.place);
}

Place FreePlaceAtOrBeside(const Role& role, Place place, const Map& map) {
    constexpr float minDistance = 1.4f, rounding = 0.01f;
    const Vec2 middle = place.at;
    const auto isTaken = [&](const Role* other) {
        return other != &role && Distance(other->place.at, place.at) < minDistance - rounding;
    };
    // Tries both sides in turn, further out each time: steps 1 to 6 aim at +1.4, -1.4, +2.8, -2.8,
    // +4.2 and -4.2 along x from the middle. The result of the sixth step is returned even if it
    // is taken.
    for (int step = 1; step <= 6 && std::ranges::any_of(map.roles, isTaken); ++step)
        place.at = NearestFreePlace(
            map, middle + Vec2{(step % 2 ? 1 : -1) * minDistance * static_cast<float>((step + 1) / 2), 0});
    return place;
}

void EnterLoadedMap(World& world, Role& role) {
    role.hasLoadedMap = true;
    const bool teaches =
        std::ranges::any_of(world.data.skills, [&](const auto& skill) { return skill.second.map == role.place.map; });
    // Sends the skills when this map or the one before teaches one, so that a skill of the old map
    // also goes away. The exchange stands first because it has to store the new value in any case.
    if (std::exchange(role.hasMapSkill, teaches) || teaches) SendSkills(world, role);
    CallPet(world, role);
    AddNewThings(*role.map);
    UpdateView(world, role, true);
    SendActivityBossFight(world, role);
}

// Drops all that belongs to the old map, such as the goal, the cast and the plant being gathered,
// so nothing of it carries on in the next. Does nothing for a role that is in no map.
void LeaveMap(Role& role) {
    if (!role.map) return;
    if (role.hasLoadedMap) RemoveFromViews(role);
    std::erase(role.map->roles, &role);
    role.map = nullptr;
    role.goal.reset();
    role.cast.reset();
    role.gatheringPlantId = 0;
    role.hasLoadedMap = false;
    role.knownIds.clear();
}

void PlaceRole(const World& world, Role& role, Vec2 at) {
    role.goal.reset();
    role.place.at = role.reportedPlace = at;
    // Opens the time in which AcceptOrCorrectPlace ignores reports more than a metre from here, as
    // they may have been sent before the correction arrived.
    role.correctionPendingUntil = world.now + correctionSeconds;
    QEND::MsgData_sChangePos move;
    move.RoleID = role.id;
    move.PosX = at.x;
    move.PosY = at.y;
    SendToViewers(role, NetMsgDef::S_CHANGE_POS, move);
    if (!role.hasLoadedMap && role.client)
        role.client->Send(NetMsgDef::S_CHANGE_POS, move);  // he is still on his way there
}

// A gate is a rectangle whose edges belong to it, with `from` as its lower corner. One with
// requiredWaves 2 is shut while wavesBeaten is 1 and open from 2 on.
bool IsBehindShutGate(const Map& map, Vec2 at) {
    return std::ranges::any_of(map.data->gates, [&](const GateData& gate) {
        return gate.requiredWaves > map.wavesBeaten && at.x >= gate.from.x && at.x <= gate.to.x &&
               at.y >= gate.from.y && at.y <= gate.to.y;
    });
}

bool AcceptOrCorrectPlace(const World& world, Role& role, Vec2 reportedPlace) {
    // Measured from the last reported place, not from role.place.at, which the server moves on by
    // itself between reports.
    const float distance = Distance(role.reportedPlace, reportedPlace);
    // After the server has put him somewhere, his game may still report places from before. They are ignored until it
    // reports one within a metre of his new place.
    if (role.dead || (world.now < role.correctionPendingUntil && !(distance <= 1))) return false;
    // A role that stands still is accepted without the checks of allowance and gates.
    const bool hasNotMoved = distance <= 0.01f;
    // In this form it also refuses NaN.
    if (!hasNotMoved && (!(distance <= role.allowedDistance) || IsBehindShutGate(*role.map, reportedPlace))) {
        PlaceRole(world, role, role.place.at);
        return false;
    }
    role.allowedDistance -= distance;
    role.place.at = role.reportedPlace = reportedPlace;
    // The game has reported a place that fits, so the correction has arrived and later reports are
    // judged normally again.
    role.correctionPendingUntil = 0;
    return true;
}

void UpdateMovement(Role& role) {
    MoveTowardsGoal(role);
    const double speed = role.Get(QEND::eaSpeed) * speedTolerance;
    // The cap keeps a long silence from saving up an endless leap. With a speed of 10 the
    // allowance grows by 13 a second up to 13 * 5 + 4 = 69.
    role.allowedDistance =
        std::min(role.allowedDistance + speed * World::stepLength, speed * delayTolerance + leapTolerance);
}

// A game also asks when it has made its player's body anew.
void HandleMapLoaded(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene&) {
    client.Send(NetMsgDef::S_MAINPLAYERENTERSCENE, QEND::MsgData_sMainPlayerEnterScene());
    // Only the first request after a change of map shows the role what is there; later ones just
    // get the answer.
    if (!client.role->hasLoadedMap) EnterLoadedMap(world, *client.role);
}

void MoveTo(World& world, Client& client, const QEND::MsgData_cMoveTo& request) {
    Role& role = *client.role;
    if (!role.hasLoadedMap || !AcceptOrCorrectPlace(world, role, FromThousandths(request.SrcX, request.SrcY))) return;
    role.diedSinceLastMove = role.justReturned = false;
    const Vec2 goal = FromThousandths(request.DestX, request.DestY);
    // The start was accepted but the goal is not, so the game is put back to the start and
    // PlaceRole clears any older goal.
    if (IsBehindShutGate(*role.map, goal)) return PlaceRole(world, role, role.place.at);
    role.goal = goal;
    role.place.facing = YawTo(role.place.at, *role.goal);
    QEND::MsgData_sOtherMoveTo move;
    move.RoleID = role.id;
    move.ObjType = QEND::EnEntType_Player;
    move.CopyFieldsByName(request);
    SendToViewers(role, NetMsgDef::S_OTHERMOVETO, move, &role);
}

void StopMoving(World& world, Client& client, const QEND::MsgData_cMoveStop& request) {
    Role& role = *client.role;
    role.goal.reset();  // even if the place that his game reports is refused
    if (!role.hasLoadedMap || !AcceptOrCorrectPlace(world, role, FromThousandths(request.StopX, request.StopY))) return;
    // Dir comes in thousandths of a radian here, but in whole radians in Turn.
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir) / 1000);
    QEND::MsgData_sOtherMoveStop stop;
    stop.RoleID = role.id;
    stop.ObjType = QEND::EnEntType_Player;
    stop.CopyFieldsByName(request);
    SendToViewers(role, NetMsgDef::S_OTHERMOVESTOP, stop, &role);
}

void Turn(World&, Client& client, const QEND::MsgData_cChangeDir& request) {
    Role& role = *client.role;
    if (!role.hasLoadedMap) return;  // the request is about the map before
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir));
    QEND::MsgData_sOtherChangeDir turn;
    turn.GUID = role.id;
    turn.ObjType = QEND::EnEntType_Player;
    turn.Dir = request.Dir;
    SendToViewers(role, NetMsgDef::S_OTHERCHANGEDIR, turn, &role);
}

void Teleport(World& world, Client& client, const QEND::MsgData_cTeleport& request) {
    Role& role = *client.role;
    Place target{request.MapID, {static_cast<float>(request.X), static_cast<float>(request.Y)}, role.place.facing};
    // For the map id that the role is already in, its own Map object is kept instead of asking
    // FindMap.
    Map* map = target.map == role.place.map ? role.map : world.FindMap(target.map);
    auto isOpen = [&] {
        return IsTester(world, *client.account) || (map->data->IsOpen() && HasLevelFor(role, *map->data));
    };
    // Testers are spared the level and opening checks, but not those for death, fights with
    // players and shut gates. `map` is tested first because isOpen reads through it.
    const bool allowed =
        map && (map == role.map || isOpen()) && !role.dead && !role.fightsPlayers && !IsBehindShutGate(*map, target.at);
    QEND::MsgData_sTeleportResult reply;
    reply.Type = static_cast<int8_t>(request.Type);
    reply.Result = allowed ? TELEPORT_OK : TELEPORT_REFUSED;
    client.Send(NetMsgDef::S_TELEPORT_RESULT, reply);
    if (!allowed) return;
    if (map != role.map) return EnterMap(world, role, target);
    // The player's game has cleared away the loot that it knew, and has to hear of it again.
    for (const Thing& thing : map->things) {
        if (thing.kind == QEND::EnEntType_Item) role.knownIds.erase(thing.id);
    }
    PlaceRole(world, role, target.at);
}

void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request) {
    Role& role = *client.role;
    const Thing* thing = FindThing(*role.map, request.cID);
    const int32_t result = CheckThingUse(role, thing);
    if (result != QEND::USE_THING_OK) return SendUseResult(client, request.cID, result);
    const ThingData& data = *thing->data;
    if (data.to) {
        SendUseResult(client, request.cID, result);
        return data.to->map == role.place.map ? PlaceRole(world, role, data.to->at) : EnterMap(world, role, *data.to);
    }
    // No answer goes out yet: UpdateGathering sends it when the time is over. Starting on another
    // plant replaces this one and its time.
    role.gatheringPlantId = request.cID;
    role.gathersUntil = world.now + data.gatherSeconds;
}

void UpdateGathering(World& world, Role& role) {
    if (!role.gatheringPlantId || world.now < role.gathersUntil) return;
    // Cleared before the checks, so an attempt ends here whether it succeeds or not, and is
    // answered once.
    const int64_t id = std::exchange(role.gatheringPlantId, 0);
    Thing* thing = FindThing(*role.map, id);
    int32_t result = CheckThingUse(role, thing);  // he may have gone, or somebody else was faster
    // Give runs only after the check has passed. If the item does not fit, the plant stays for
    // others.
    if (result == QEND::USE_THING_OK && !Give(world, role, thing->data->item, 1)) result = QEND::USE_THING_FULL;
    SendUseResult(*role.client, id, result);
    if (result != QEND::USE_THING_OK) return;
    CountGathered(world, role, thing->configId);
    // Mates who see the plant get as much, as with fallen monsters, and whoever of them is gathering it is done, too.
    for (Role* mate : role.map->roles) {
        if (mate == &role || !mate->client || !mate->IsTeammateOf(role) || !mate->knownIds.contains(id)) continue;
        const bool hasRoom = Give(world, *mate, thing->data->item, 1);
        if (mate->gatheringPlantId == id)
            SendUseResult(*mate->client, std::exchange(mate->gatheringPlantId, 0),
                          hasRoom ? QEND::USE_THING_OK : QEND::USE_THING_FULL);
        CountGathered(world, *mate, thing->configId);
    }
    // Comes after the loop, which picks mates by whether they still know the plant's id.
    RemoveFromViews(*thing);
    thing->isPresent = false;
    thing->restsUntil = world.now + thing->data->reuseSeconds;
}

}  // namespace sample
