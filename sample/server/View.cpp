#include "server/View.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Find.h"
#include "motion/Grid.h"
#include "net/NetMsgDef.h"
#include "net/msg/Growth.h"
#include "net/msg/Skill.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/World.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

// Metres further before an entity goes out of view, so that one that walks along the border does not come and go.
constexpr float viewMargin = 4;

template <class T>
T NewEnterMessage(const Entity& being) {
    T enter;
    enter.Guid = being.id;
    enter.ObjType = static_cast<uint8_t>(being.kind);
    enter.PosX = Thousandths(being.place.at.x);
    enter.PosY = Thousandths(being.place.at.y);
    enter.Dir = Thousandths(engine::ToRadians(being.place.facing));
    return enter;
}

template <class T>
T NewThingMessage(const Thing& thing) {
    T enter = NewEnterMessage<T>(thing);
    enter.ConfigID = thing.configId;
    return enter;
}

QEND::MsgData_sSceneObjectEnterItem DropOf(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterItem>(thing);
    enter.Owner = thing.owner;
    enter.Count = thing.count;
    return enter;
}

QEND::MsgData_sSceneObjectEnterPet PetOf(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterPet>(thing);
    enter.Owner = thing.owner;
    enter.Speed = Thousandths(thing.Get(QEND::eaSpeed));
    enter.Level = 1;
    enter.Job = 1;
    for (const Role* role : thing.map->roles) {
        if (role->id == thing.owner) enter.RoleName = role->name;
    }
    return enter;
}

QEND::MsgData_sSceneObjectEnterMonster MonsterOf(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterMonster>(thing);
    enter.Speed = Thousandths(thing.Get(QEND::eaSpeed));
    enter.CurHp = thing.Get(QEND::eaHp);
    enter.MaxHp = thing.Get(QEND::eaMaxHp);
    enter.BelongID = thing.owner;
    return enter;
}

QEND::MsgData_sSceneObjectEnterBiaoChe CartOf(const Thing& thing) {
    auto enter = NewEnterMessage<QEND::MsgData_sSceneObjectEnterBiaoChe>(thing);
    enter.DartID = thing.configId;
    enter.Level = 1;
    enter.Speed = Thousandths(thing.Get(QEND::eaSpeed));
    enter.HP = 1000;  // nobody can hurt it
    enter.LeaderName = thing.data->name;
    return enter;
}

QEND::MsgData_sSceneObjectEnterVirtualPlayer LikenessOf(const Thing& thing) {
    auto enter = NewEnterMessage<QEND::MsgData_sSceneObjectEnterVirtualPlayer>(thing);
    enter.RoleID = thing.id;
    enter.Name = thing.data->name;
    enter.Job = thing.data->job;
    enter.Level = thing.GetInt(QEND::eaLevel);
    enter.HP = thing.Get(QEND::eaMaxHp);
    enter.Atk = thing.Get(QEND::eaAtk);
    return enter;
}

QEND::MsgData_sSceneObjectEnterHuman RoleMessage(const Role& role) {
    auto enter = NewEnterMessage<QEND::MsgData_sSceneObjectEnterHuman>(role);
    enter.RoleName = role.name;
    enter.Prof = role.job;
    enter.Icon = static_cast<uint8_t>(role.icon);
    enter.Speed = Thousandths(role.Get(QEND::eaSpeed));
    enter.Level = role.GetInt(QEND::eaLevel);
    enter.CurHp = role.GetInt(QEND::eaHp);
    enter.MaxHp = role.GetInt(QEND::eaMaxHp);
    enter.Power = role.GetInt(QEND::eaPower);
    role.look.WriteTo(enter);
    enter.Ride = role.look.mount;
    enter.MagicKey = role.look.magicKey;
    enter.ZhanNuLevel = role.look.crossbow;
    enter.ZhenfaId = role.look.formation;
    enter.Title[0] = role.look.title;
    enter.GuanZhi = role.look.rank;
    enter.ShenBin = role.look.divine;
    enter.PiFeng = role.look.cloak;
    enter.ChangeID = FormOf(role);
    enter.VipLv = static_cast<uint8_t>(role.Get(QEND::eaVipLevel));
    return enter;
}

void SendEnter(const Thing& thing, Client& client) {
    auto send = [&](const auto& enter) { client.Send(NetMsgDef::S_OBJENTERSCENE, enter); };
    switch (thing.kind) {
        case QEND::EnEntType_Item:
            return send(DropOf(thing));
        case QEND::EnEntType_Pet:
            return send(PetOf(thing));
        case QEND::EnEntType_Monster:
            return send(MonsterOf(thing));
        case QEND::EnEntType_NPC:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterNPC>(thing));
        case QEND::EnEntType_GatherObj:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterCollection>(thing));
        case QEND::EnEntType_Trap:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterTrap>(thing));
        case QEND::EnEntType_BiaoChe:
            return send(CartOf(thing));
        case QEND::EntType_VirtualPlayer:
            return send(LikenessOf(thing));
        default:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterStaticObj>(thing));
    }
}

void SendEnter(const Role& role, Client& client) { client.Send(NetMsgDef::S_OBJENTERSCENE, RoleMessage(role)); }

// Returns the end of the straight piece that the entity walks now.
Vec2 NextPoint(const Entity& being) { return being.waypoints.empty() ? *being.goal : being.waypoints.front(); }

QEND::MsgData_sOtherMoveTo WalkOf(const Entity& being) {
    QEND::MsgData_sOtherMoveTo walk;
    walk.RoleID = being.id;
    walk.ObjType = static_cast<int8_t>(being.kind);
    walk.SrcX = Thousandths(being.place.at.x);
    walk.SrcY = Thousandths(being.place.at.y);
    const Vec2 next = NextPoint(being);
    walk.DestX = Thousandths(next.x);
    walk.DestY = Thousandths(next.y);
    return walk;
}

QEND::MsgData_sSceneObjectLeaveNotify LeaveOf(int64_t id, QEND::EnEntType kind) {
    QEND::MsgData_sSceneObjectLeaveNotify leave;
    leave.ObjectID = static_cast<uint64_t>(id);
    leave.ObjectType = static_cast<int8_t>(kind);
    return leave;
}

const Buff* Transformation(const Entity& being) {
    return engine::FindIf(being.buffs, [](const Buff& buff) { return buff.data->becomes != 0; });
}

template <class Send>
void SendForm(const Entity& being, double now, const Send& send) {
    const Buff* buff = Transformation(being);
    if (!buff) {
        QEND::MsgData_sChangeEnd end;
        end.ID = being.id;
        return send(NetMsgDef::S_CHANGEEND, end);
    }
    QEND::MsgData_sChangeBegin begin;
    begin.ID = being.id;
    begin.ChangeID = static_cast<uint32_t>(buff->data->becomes);
    begin.EndTime = World::ServerTime() + engine::ToInt<int64_t>(std::ceil(buff->until - now));
    send(NetMsgDef::S_CHANGEBEGIN, begin);
}

// Turns the entity to the next straight piece of its way, and tells all who see it.
void HeadForNextPoint(Entity& being) {
    const Vec2 next = NextPoint(being);
    if (next != being.place.at) being.place.facing = YawTo(being.place.at, next);
    SendToViewers(being, NetMsgDef::S_OTHERMOVETO, WalkOf(being));
}

void SendBuffs(const Entity& being, Client& client, double now) {
    if (being.buffs.empty()) return;
    QEND::MsgData_sAddBufferList list;
    list.TargetID = being.id;
    for (const Buff& buff : being.buffs) {
        auto entry = engine::New<QEND::MsgData_sBuffer>();
        entry->BufferInstanceID = buff.id;
        entry->BufferTemplateID = buff.configId;
        entry->Life = Thousandths(std::max(buff.until - now, 0.0));
        list.BufferList.push_back(std::move(entry));
    }
    list.BufferCount = static_cast<uint32_t>(list.BufferList.size());
    client.Send(NetMsgDef::S_ADDBUFFLIST, list);
}

QEND::MsgData_sStateChanged StateOf(const Entity& being, QEND::UnitBit bit, bool set) {
    QEND::MsgData_sStateChanged state;
    state.RoleID = being.id;
    state.State = bit;
    state.IsSet = set;
    return state;
}

// Returns whether the viewer's game is told that the entity hides. Teammates aren't told, but a hidden player is.
bool HidesFrom(const Entity& being, const Role& viewer) {
    if (!IsHidden(being)) return false;
    const Role* role = AsRole(being);
    return role == &viewer || !role || !role->IsMateOf(viewer);
}

bool Knows(const Role& viewer, const Entity& being) {
    return viewer.hasLoadedMap && viewer.client && (&viewer == &being || viewer.knownIds.contains(being.id));
}

// Sends the states that last. With `anew` also those that don't, as the game may still show them.
void SendStates(const Entity& being, Client& client, bool anew = false) {
    const Role* role = AsRole(being);
    for (const auto& [bit, set] : {std::pair(QEND::UNIT_BIT_STEALTH, HidesFrom(being, *client.role)),
                                   {QEND::UNIT_BIT_STUN, IsStunned(being)},
                                   {QEND::UNIT_BIT_IN_PK, role && role->fightsPlayers}}) {
        if (set || anew) client.Send(NetMsgDef::S_STATECHANGED, StateOf(being, bit, set));
    }
}

QEND::MsgData_sPlayerShowChanged ChangeOf(const Role& role, QEND::EModelChange type, int32_t value) {
    QEND::MsgData_sPlayerShowChanged change;
    change.RoleID = role.id;
    change.Type = type;
    change.Value = value;
    return change;
}

// Returns whether the viewer can see an entity at all: drops only if they are his own, dead monsters only if his game
// has seen them alive.
bool MaySee(const Role& viewer, const Entity& being, bool known) {
    return being.isPresent && (known || !being.dead || being.kind == QEND::EnEntType_Player) &&
           (being.kind != QEND::EnEntType_Item || being.owner == viewer.id);
}

template <class T>
void UpdateInView(Role& viewer, const T& being, double now) {
    const bool known = viewer.knownIds.contains(being.id);
    const float reach = viewDistance + (known ? viewMargin : 0);
    const bool inView = MaySee(viewer, being, known) && Distance(viewer.place.at, being.place.at) <= reach;
    if (inView == known) return;
    if (known) {
        viewer.knownIds.erase(being.id);
        return viewer.client->Send(NetMsgDef::S_OBJLEAVESCENE, LeaveOf(being.id, being.kind));
    }
    viewer.knownIds.insert(being.id);
    SendEnter(being, *viewer.client);
    // The messages above leave out some attributes.
    Attributes moreAttributes;
    if (being.kind == QEND::EnEntType_Pet || being.kind == QEND::EntType_VirtualPlayer)
        moreAttributes = {{QEND::eaMaxHp, being.Get(QEND::eaMaxHp)}, {QEND::eaHp, being.Get(QEND::eaHp)}};
    if (being.kind == QEND::EnEntType_Monster) moreAttributes = {{QEND::eaLevel, being.Get(QEND::eaLevel)}};
    if (being.kind == QEND::EnEntType_NPC && being.Get(QEND::eaSpeed) > 0)
        moreAttributes = {{QEND::eaSpeed, being.Get(QEND::eaSpeed)}};
    if (!moreAttributes.empty())
        viewer.client->Send(NetMsgDef::S_ROLEATTRINFO, AttributesMessage(being, moreAttributes));
    if (being.goal) viewer.client->Send(NetMsgDef::S_OTHERMOVETO, WalkOf(being));
    SendBuffs(being, *viewer.client, now);
    SendStates(being, *viewer.client);
}

}  // namespace

float Distance(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

float YawTo(Vec2 from, Vec2 to) { return engine::ToDegrees(std::atan2(to.x - from.x, to.y - from.y)); }

int32_t Thousandths(double value) { return engine::ToInt(value * 1000); }

Vec2 FromThousandths(int32_t x, int32_t y) { return {static_cast<float>(x) / 1000, static_cast<float>(y) / 1000}; }

void SendToViewers(const Entity& about, QEND::MsgId<void> message, const QEND::MsgData& body, const Role* except) {
    if (!about.map) return;
    for (const Role* role : about.map->roles) {
        if (role != except && Knows(*role, about)) role->client->Send(message, body);
    }
}

void UpdateView(World& world, Role& role, bool anew) {
    if (anew) {
        role.knownIds.clear();
        SendAttributes(role, role.attributes);  // some may have changed while the game wasn't told
        for (const auto& [type, value] : std::exchange(role.pendingLookChanges, {}))
            role.client->Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, ChangeOf(role, type, value));
        SendBuffs(role, *role.client, world.now);
        SendStates(role, *role.client, true);
        SendForm(role, world.now, [&](auto message, const auto& body) { role.client->Send(message, body); });
    }
    for (const Thing& thing : role.map->things) UpdateInView(role, thing, world.now);
    for (const Role* other : role.map->roles) {
        if (other != &role && other->hasLoadedMap) UpdateInView(role, *other, world.now);
    }
}

void UpdateViews(World& world) {
    world.ForEachPlayer([&](Role& role) { UpdateView(world, role); });
}

void RemoveFromViews(const Entity& being) {
    SendToViewers(being, NetMsgDef::S_OBJLEAVESCENE, LeaveOf(being.id, being.kind), AsRole(being));
    for (Role* role : being.map->roles) role->knownIds.erase(being.id);
}

void Remove(Thing& thing) {
    RemoveFromViews(thing);
    thing.isPresent = false;
    thing.staysUntil = 0;
}

void ChangeLook(Role& role, int32_t& part, QEND::EModelChange type, int32_t value) {
    part = value;
    SendToViewers(role, NetMsgDef::S_PLAYER_SHOW_CHANGED, ChangeOf(role, type, value));
    if (!role.hasLoadedMap) role.pendingLookChanges[type] = value;
}

void TellState(const Entity& being, QEND::UnitBit bit, bool set) {
    const QEND::MsgData_sStateChanged state = StateOf(being, bit, set);
    if (bit != QEND::UNIT_BIT_STEALTH || !set) return SendToViewers(being, NetMsgDef::S_STATECHANGED, state);
    for (const Role* role : being.map->roles) {
        if (Knows(*role, being) && HidesFrom(being, *role)) role->client->Send(NetMsgDef::S_STATECHANGED, state);
    }
}

void TellWhoHides(const Role& role) {
    if (!role.map) return;
    const auto tell = [](const Role& viewer, const Role& other) {
        if (IsHidden(other) && Knows(viewer, other))
            viewer.client->Send(NetMsgDef::S_STATECHANGED,
                                StateOf(other, QEND::UNIT_BIT_STEALTH, HidesFrom(other, viewer)));
    };
    for (const Role* other : role.map->roles) {
        if (other == &role) continue;
        tell(role, *other);
        tell(*other, role);
    }
}

int32_t FormOf(const Entity& being) {
    const Buff* buff = Transformation(being);
    return buff ? buff->data->becomes : 0;
}

void TellForm(const Entity& being, double now) {
    SendForm(being, now, [&](auto message, const auto& body) { SendToViewers(being, message, body); });
}

bool HasLineOfSight(const Map& map, Vec2 from, Vec2 to) {
    if (!map.ground) return true;
    return !map.ground->HasBarrier(map.ground->GetNodeByPosition(from), map.ground->GetNodeByPosition(to));
}

Vec2 NearestFreePlace(const Map& map, Vec2 at) {
    if (!map.ground || map.ground->GetNodeByPosition(at).canWalk) return at;
    return map.ground->MiddleOf(map.ground->NearestFree(at));
}

void WalkTo(Entity& being, Vec2 goal) {
    if (Has(being, &BuffData::roots)) return;
    goal = NearestFreePlace(*being.map, goal);
    being.goal = goal;
    being.waypoints.clear();
    if (!HasLineOfSight(*being.map, being.place.at, goal)) {
        const QEND::Grid& ground = *being.map->ground;
        auto way = ground.FindPath(ground.GetNodeByPosition(being.place.at), ground.GetNodeByPosition(goal));
        if (!way.empty()) way.pop_back();  // the goal itself
        for (const QEND::Node& turn : way) being.waypoints.push_back(ground.MiddleOf(turn));
    }
    HeadForNextPoint(being);
}

void StopAt(Entity& being, Vec2 at) {
    being.goal.reset();
    being.waypoints.clear();
    being.place.at = at;
    QEND::MsgData_sOtherMoveStop stop;
    stop.RoleID = being.id;
    stop.ObjType = static_cast<int8_t>(being.kind);
    stop.StopX = Thousandths(at.x);
    stop.StopY = Thousandths(at.y);
    stop.Dir = Thousandths(engine::ToRadians(being.place.facing));
    SendToViewers(being, NetMsgDef::S_OTHERMOVESTOP, stop);
}

void Advance(Entity& being) {
    if (!being.goal) return;
    const Vec2 next = NextPoint(being);
    Vec2 way = next - being.place.at;
    auto step = static_cast<float>(being.Get(QEND::eaSpeed) * World::stepLength);
    float left = std::hypot(way.x, way.y);
    if (left > step) {
        being.place.at = being.place.at + way * (step / left);
        return;
    }
    being.place.at = next;
    if (being.waypoints.empty()) return;
    being.waypoints.erase(being.waypoints.begin());
    HeadForNextPoint(being);
}

}  // namespace sample
