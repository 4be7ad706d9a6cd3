#include "server/Maps.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

constexpr float portalReach = 8;
constexpr float shortRest = 2, longRest = 9;  // seconds between the walks of a monster

// Most messages carry thousandths, of a client unit or of a radian.
int32_t Thousandths(double value) { return engine::ToInt(value * 1000); }
Vec2 FromThousandths(int32_t x, int32_t y) { return {static_cast<float>(x) / 1000, static_cast<float>(y) / 1000}; }
float Distance(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

Vec2 Somewhere(engine::Random& random, const ThingData& data) {
    float angle = random.Range(0.0f, 2 * std::numbers::pi_v<float>);
    float distance = data.spread * std::sqrt(random.Value());
    return data.at.at + Vec2{std::cos(angle), std::sin(angle)} * distance;
}

Vec2 PositionOf(const Thing& thing, double now) {
    if (!thing.walks) return thing.at;
    auto share = static_cast<float>((now - thing.leftAt) / (thing.arrivesAt - thing.leftAt));
    return thing.at + (thing.goal - thing.at) * std::clamp(share, 0.0f, 1.0f);
}

template <class T>
void FillHead(T& enter, int64_t id, QEND::EnEntType kind, Vec2 at, float facing) {
    enter.Guid = id;
    enter.ObjType = static_cast<uint8_t>(kind);
    enter.PosX = Thousandths(at.x);
    enter.PosY = Thousandths(at.y);
    enter.Dir = Thousandths(engine::ToRadians(facing));
}

QEND::MsgData_sOtherMoveTo WalkOf(const Thing& thing, double now) {
    QEND::MsgData_sOtherMoveTo walk;
    Vec2 from = PositionOf(thing, now);
    walk.RoleID = thing.id;
    walk.ObjType = static_cast<int8_t>(thing.data->kind);
    walk.SrcX = Thousandths(from.x);
    walk.SrcY = Thousandths(from.y);
    walk.DestX = Thousandths(thing.goal.x);
    walk.DestY = Thousandths(thing.goal.y);
    return walk;
}

template <class T>
void ShowAs(const Thing& thing, Client& client, double now) {
    T enter;
    FillHead(enter, thing.id, thing.data->kind, PositionOf(thing, now), thing.facing);
    enter.ConfigID = thing.data->config;
    if constexpr (std::same_as<T, QEND::MsgData_sSceneObjectEnterMonster>) {
        enter.Speed = Thousandths(thing.monster->speed);
        enter.CurHp = thing.hp;
        enter.MaxHp = thing.monster->hp;
    }
    client.Send(NetMsgDef::S_OBJENTERSCENE, enter);
    if (thing.walks) client.Send(NetMsgDef::S_OTHERMOVETO, WalkOf(thing, now));
}

void Show(const Thing& thing, Client& client, double now) {
    switch (thing.data->kind) {
        case QEND::EnEntType_Monster:
            return ShowAs<QEND::MsgData_sSceneObjectEnterMonster>(thing, client, now);
        case QEND::EnEntType_NPC:
            return ShowAs<QEND::MsgData_sSceneObjectEnterNPC>(thing, client, now);
        case QEND::EnEntType_GatherObj:
            return ShowAs<QEND::MsgData_sSceneObjectEnterCollection>(thing, client, now);
        default:
            return ShowAs<QEND::MsgData_sSceneObjectEnterStaticObj>(thing, client, now);
    }
}

QEND::MsgData_sSceneObjectEnterHuman LookOf(const Role& role) {
    auto number = [&](QEND::EStatType type) { return static_cast<int32_t>(role.attributes.at(type)); };
    QEND::MsgData_sSceneObjectEnterHuman look;
    FillHead(look, role.id, QEND::EnEntType_Player, role.place.at, role.place.facing);
    look.RoleName = role.name;
    look.Prof = role.job;
    look.Icon = static_cast<uint8_t>(role.icon);
    look.Speed = Thousandths(role.attributes.at(QEND::eaSpeed));
    look.Level = number(QEND::eaLevel);
    look.CurHp = number(QEND::eaHp);
    look.MaxHp = number(QEND::eaMaxHp);
    return look;
}

}  // namespace

Map MakeMap(World& world, const MapData& data) {
    Map map{&data, {}, {}};
    for (const ThingData& thing : data.things) {
        const MonsterData* monster =
            thing.kind == QEND::EnEntType_Monster ? &world.data.monsters.at(thing.config) : nullptr;
        for (int32_t i = 0; i < thing.count; ++i) {
            map.things.push_back({.id = world.nextThing++,
                                  .data = &thing,
                                  .monster = monster,
                                  .at = Somewhere(world.random, thing),
                                  .facing = thing.at.facing,
                                  .hp = monster ? monster->hp : 0});
        }
    }
    return map;
}

void WalkAbout(World& world, Map& map) {
    if (map.roles.empty()) return;
    for (Thing& thing : map.things) {
        if (!thing.monster) continue;
        if (thing.walks && world.now >= thing.arrivesAt) {
            thing.walks = false;
            thing.at = thing.goal;
            thing.restsUntil = world.now + world.random.Range(shortRest, longRest);
            QEND::MsgData_sOtherMoveStop stop;
            stop.RoleID = thing.id;
            stop.ObjType = static_cast<int8_t>(thing.data->kind);
            stop.StopX = Thousandths(thing.at.x);
            stop.StopY = Thousandths(thing.at.y);
            stop.Dir = Thousandths(engine::ToRadians(thing.facing));
            Tell(map, NetMsgDef::S_OTHERMOVESTOP, stop);
        } else if (!thing.walks && world.now >= thing.restsUntil) {
            thing.goal = Somewhere(world.random, *thing.data);
            Vec2 way = thing.goal - thing.at;
            thing.facing = engine::ToDegrees(std::atan2(way.x, way.y));
            thing.leftAt = world.now;
            thing.arrivesAt = world.now + std::max(Distance(thing.at, thing.goal) / thing.monster->speed, 0.1f);
            thing.walks = true;
            Tell(map, NetMsgDef::S_OTHERMOVETO, WalkOf(thing, world.now));
        }
    }
}

void EnterMap(World& world, Role& role, const Place& place) {
    LeaveMap(role);
    role.place = place;
    role.map = world.FindMap(place.map);
    role.map->roles.push_back(&role);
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
    QEND::MsgData_sSceneObjectEnterHuman look = LookOf(role);
    for (const Thing& thing : role.map->things) Show(thing, *role.client, world.now);
    for (Role* other : role.map->roles) {
        if (other == &role || !other->shown) continue;
        role.client->Send(NetMsgDef::S_OBJENTERSCENE, LookOf(*other));
        if (!role.shown && other->client) other->client->Send(NetMsgDef::S_OBJENTERSCENE, look);
    }
    role.shown = true;
}

void LeaveMap(Role& role) {
    if (!role.map) return;
    std::erase(role.map->roles, &role);
    if (role.shown) {
        QEND::MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(role.id);
        leave.ObjectType = QEND::EnEntType_Player;
        Tell(*role.map, NetMsgDef::S_OBJLEAVESCENE, leave);
    }
    role.map = nullptr;
    role.shown = false;
}

void Tell(const Map& map, int16_t cmd, const QEND::MsgData& body, const Role* except) {
    for (const Role* role : map.roles) {
        if (role != except && role->shown && role->client) role->client->Send(cmd, body);
    }
}

void FinishLoading(World& world, Client& client, const QEND::MsgData_cMainPlayerEnterScene&) {
    client.Send(NetMsgDef::S_MAINPLAYERENTERSCENE, QEND::MsgData_sMainPlayerEnterScene());
    ShowMap(world, *client.role);
}

void MoveTo(World&, Client& client, const QEND::MsgData_cMoveTo& request) {
    Role& role = *client.role;
    if (!role.shown) return;  // it is about the map before
    role.place.at = FromThousandths(request.SrcX, request.SrcY);
    QEND::MsgData_sOtherMoveTo move;
    move.RoleID = role.id;
    move.ObjType = QEND::EnEntType_Player;
    move.TakeOver(request);
    Tell(*role.map, NetMsgDef::S_OTHERMOVETO, move, &role);
}

void StopMoving(World&, Client& client, const QEND::MsgData_cMoveStop& request) {
    Role& role = *client.role;
    if (!role.shown) return;  // it is about the map before
    role.place.at = FromThousandths(request.StopX, request.StopY);
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir) / 1000);
    QEND::MsgData_sOtherMoveStop stop;
    stop.RoleID = role.id;
    stop.ObjType = QEND::EnEntType_Player;
    stop.TakeOver(request);
    Tell(*role.map, NetMsgDef::S_OTHERMOVESTOP, stop, &role);
}

void Turn(World&, Client& client, const QEND::MsgData_cChangeDir& request) {
    Role& role = *client.role;
    if (!role.shown) return;  // it is about the map before
    role.place.facing = engine::ToDegrees(static_cast<float>(request.Dir));
    QEND::MsgData_sOtherChangeDir turn;
    turn.GUID = role.id;
    turn.ObjType = QEND::EnEntType_Player;
    turn.Dir = request.Dir;
    Tell(*role.map, NetMsgDef::S_OTHERCHANGEDIR, turn, &role);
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
    role.place = to;
    QEND::MsgData_sChangePos move;
    move.RoleID = role.id;
    move.PosX = to.at.x;
    move.PosY = to.at.y;
    Tell(*map, NetMsgDef::S_CHANGE_POS, move);
}

void UseThing(World& world, Client& client, const QEND::MsgData_cStructDef& request) {
    Role& role = *client.role;
    auto thing = std::ranges::find(role.map->things, request.cID, &Thing::id);
    QEND::MsgData_sStructDefResult reply;
    reply.cID = request.cID;
    if (thing == role.map->things.end() || !thing->data->to)
        reply.result = USE_THING_NONE;
    else if (Distance(thing->at, role.place.at) > portalReach)
        reply.result = USE_THING_TOO_FAR;
    client.Send(NetMsgDef::S_STRUCT_DEF, reply);
    if (reply.result == USE_THING_OK) EnterMap(world, role, *thing->data->to);
}

}  // namespace sample
