#include "server/Maps.h"

#include <algorithm>

#include "net/NetMsgDef.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Things.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

constexpr float portalReach = 8;
constexpr float gatherReach = 5;
// A player may be ahead of what the server reckons, by so many times his speed, and by what he has saved up in so many
// seconds of a slow connection.
constexpr double haste = 1.3, patience = 3, jump = 4;
constexpr double doubt = 1;  // seconds in which a correction reaches the game

}  // namespace

void EnterMap(World& world, Role& role, const Place& place) {
    LeaveMap(role);
    role.place = place;
    role.map = world.FindMap(place.map);
    role.map->roles.push_back(&role);
    role.told = place.at;
    role.stride = jump;
    QEND::MsgData_sEnterScene enter;
    enter.LineID = 1;
    enter.PosX = place.at.x;
    enter.PosY = place.at.y;
    enter.Dir = place.facing;
    enter.MapID = place.map;
    enter.ServerTime = World::ServerTime();
    role.client->Send(NetMsgDef::S_ENTERSCENE, enter);
}

void ShowMap(World& world, Role& role) {
    role.shown = true;
    CallPet(world, role);
    TakeArrivals(*role.map);
    UpdateView(world, role, true);
}

void LeaveMap(Role& role) {
    if (!role.map) return;
    if (role.shown) Vanish(role);
    std::erase(role.map->roles, &role);
    role.map = nullptr;
    role.goal.reset();
    role.cast.reset();
    role.shown = false;
    role.seen.clear();
}

void Put(const World& world, Role& role, Vec2 at) {
    role.goal.reset();
    role.place.at = role.told = at;
    role.doubtedUntil = world.now + doubt;
    QEND::MsgData_sChangePos move;
    move.RoleID = role.id;
    move.PosX = at.x;
    move.PosY = at.y;
    Tell(role, NetMsgDef::S_CHANGE_POS, move);
}

bool Believe(const World& world, Role& role, Vec2 at) {
    if (role.dead || world.now < role.doubtedUntil) return false;
    const float distance = Distance(role.told, at);
    if (!(distance <= role.stride)) {  // nor is a place that is no number
        Put(world, role, role.place.at);
        return false;
    }
    role.stride -= distance;
    role.place.at = role.told = at;
    return true;
}

void Walk(Role& role) {
    Advance(role);
    const double speed = role.Get(QEND::eaSpeed) * haste;
    role.stride = std::min(role.stride + speed * World::stepLength, speed * patience + jump);
}

// A game also asks when it has made its player's body anew.
void FinishLoading(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene&) {
    client.Send(NetMsgDef::S_MAINPLAYERENTERSCENE, QEND::MsgData_sMainPlayerEnterScene());
    if (!client.role->shown) ShowMap(world, *client.role);
}

void MoveTo(World& world, Client& client, const QEND::MsgData_cMoveTo& request) {
    Role& role = *client.role;
    if (!role.shown || !Believe(world, role, FromThousandths(request.SrcX, request.SrcY))) return;
    role.goal = FromThousandths(request.DestX, request.DestY);
    role.place.facing = YawTo(role.place.at, *role.goal);
    QEND::MsgData_sOtherMoveTo move;
    move.RoleID = role.id;
    move.ObjType = QEND::EnEntType_Player;
    move.TakeOver(request);
    Tell(role, NetMsgDef::S_OTHERMOVETO, move, &role);
}

void StopMoving(World& world, Client& client, const QEND::MsgData_cMoveStop& request) {
    Role& role = *client.role;
    if (!role.shown || !Believe(world, role, FromThousandths(request.StopX, request.StopY))) return;
    role.goal.reset();
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir) / 1000);
    QEND::MsgData_sOtherMoveStop stop;
    stop.RoleID = role.id;
    stop.ObjType = QEND::EnEntType_Player;
    stop.TakeOver(request);
    Tell(role, NetMsgDef::S_OTHERMOVESTOP, stop, &role);
}

void Turn(World&, Client& client, const QEND::MsgData_cChangeDir& request) {
    Role& role = *client.role;
    if (!role.shown) return;  // it is about the map before
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir));
    QEND::MsgData_sOtherChangeDir turn;
    turn.GUID = role.id;
    turn.ObjType = QEND::EnEntType_Player;
    turn.Dir = request.Dir;
    Tell(role, NetMsgDef::S_OTHERCHANGEDIR, turn, &role);
}

void Teleport(World& world, Client& client, const QEND::MsgData_cTeleport& request) {
    Role& role = *client.role;
    Place to{request.MapID, {static_cast<float>(request.X), static_cast<float>(request.Y)}, role.place.facing};
    Map* map = world.FindMap(to.map);
    bool allowed = map && (map->data->activity == 0 || map == role.map);
    QEND::MsgData_sTeleportResult reply;
    reply.Type = static_cast<int8_t>(request.Type);
    reply.Result = allowed ? TELEPORT_OK : TELEPORT_NO_SUCH_MAP;
    client.Send(NetMsgDef::S_TELEPORT_RESULT, reply);
    if (!allowed) return;
    if (map != role.map) return EnterMap(world, role, to);
    Put(world, role, to.at);
}

void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request) {
    Role& role = *client.role;
    QEND::MsgData_sStructDefResult reply;
    reply.cID = request.cID;
    Being* being = FindBeing(*role.map, request.cID);
    Thing* thing = being ? AsThing(*being) : nullptr;
    const ThingData* data = thing ? thing->data : nullptr;
    if (!data || (!data->to && !data->item) || role.dead)
        reply.result = USE_THING_NONE;
    else if (Distance(thing->place.at, role.place.at) > (data->to ? portalReach : gatherReach))
        reply.result = USE_THING_TOO_FAR;
    else if (data->item && !Give(world, role, data->item, 1))
        reply.result = USE_THING_FULL;
    client.Send(NetMsgDef::S_STRUCT_DEF, reply);
    if (reply.result != USE_THING_OK) return;
    if (data->to) return EnterMap(world, role, *data->to);
    Vanish(*thing);
    thing->here = false;
    thing->restsUntil = world.now + data->rests;
}

}  // namespace sample
