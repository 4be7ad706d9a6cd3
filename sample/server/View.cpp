/*
 * Keeps each player's game informed about the entities around it, and moves entities along their
 * paths. UpdateView compares what should be in view with the viewer's knownIds, and sends an enter
 * or leave message where they differ; later changes go through SendToViewers to the games that
 * know the entity. So knownIds has to match what each game has been told. WalkTo sets a goal and
 * the points on the way, MoveTowardsGoal goes one step, and the viewers hear of each new straight
 * piece. A game that is still loading gets none of this until UpdateView with sendAll makes up for
 * it.
 */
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

// Fills the fields that all enter messages share. The kind tells the game which of the messages it
// is, as they go out under one message number. Facing is kept in degrees, but sent in thousandths
// of a radian.
template <class T>
T NewEnterMessage(const Entity& entity) {
    T enter;
    enter.Guid = entity.id;
    enter.ObjType = static_cast<uint8_t>(entity.kind);
    enter.PosX = ToThousandths(entity.place.at.x);
    enter.PosY = ToThousandths(entity.place.at.y);
    enter.Dir = ToThousandths(engine::ToRadians(entity.place.facing));
    return enter;
}

// For the messages that name their configuration ConfigID. Carts and likenesses have no such field
// filled here and start from NewEnterMessage.
template <class T>
T NewThingMessage(const Thing& thing) {
    T enter = NewEnterMessage<T>(thing);
    enter.ConfigID = thing.configId;
    return enter;
}

QEND::MsgData_sSceneObjectEnterItem DropMessage(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterItem>(thing);
    enter.Owner = thing.owner;
    enter.Count = thing.count;
    return enter;
}

QEND::MsgData_sSceneObjectEnterPet PetMessage(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterPet>(thing);
    enter.Owner = thing.owner;
    enter.Speed = ToThousandths(thing.Get(QEND::eaSpeed));
    enter.Level = 1;
    enter.Job = 1;
    // A thing knows its owner by id alone, so the name is looked up among the roles of the same
    // map. It stays empty if the owner is not there.
    for (const Role* role : thing.map->roles) {
        if (role->id == thing.owner) enter.RoleName = role->name;
    }
    return enter;
}

QEND::MsgData_sSceneObjectEnterMonster MonsterMessage(const Thing& thing) {
    auto enter = NewThingMessage<QEND::MsgData_sSceneObjectEnterMonster>(thing);
    enter.Speed = ToThousandths(thing.Get(QEND::eaSpeed));
    enter.CurHp = thing.Get(QEND::eaHp);
    enter.MaxHp = thing.Get(QEND::eaMaxHp);
    enter.BelongID = thing.owner;
    return enter;
}

QEND::MsgData_sSceneObjectEnterBiaoChe CartMessage(const Thing& thing) {
    auto enter = NewEnterMessage<QEND::MsgData_sSceneObjectEnterBiaoChe>(thing);
    enter.DartID = thing.configId;
    enter.Level = 1;
    enter.Speed = ToThousandths(thing.Get(QEND::eaSpeed));
    enter.HP = 1000;  // nobody can hurt it
    enter.LeaderName = thing.data->name;
    return enter;
}

// The likeness of a role is a thing, so its own id stands in for that of a role. The health sent
// here is the highest; UpdateInView sends the present one after it.
QEND::MsgData_sSceneObjectEnterVirtualPlayer LikenessMessage(const Thing& thing) {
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
    enter.Speed = ToThousandths(role.Get(QEND::eaSpeed));
    enter.Level = role.GetInt(QEND::eaLevel);
    enter.CurHp = role.GetInt(QEND::eaHp);
    enter.MaxHp = role.GetInt(QEND::eaMaxHp);
    enter.Power = role.GetInt(QEND::eaPower);
    // Fills in the parts of the look that WriteTo covers. The lines after it add those that this
    // message wants besides.
    role.look.WriteTo(enter);
    enter.Ride = role.look.mount;
    enter.MagicKey = role.look.magicKey;
    enter.ZhanNuLevel = role.look.crossbow;
    enter.ZhenfaId = role.look.formation;
    enter.Title[0] = role.look.title;
    enter.GuanZhi = role.look.rank;
    enter.ShenBin = role.look.divine;
    enter.PiFeng = role.look.cloak;
    enter.ChangeID = TransformationIdOf(role);
    enter.VipLv = static_cast<uint8_t>(role.Get(QEND::eaVipLevel));
    return enter;
}

void SendEnter(const Thing& thing, Client& client) {
    // Generic, as each kind has a message type of its own, while the message number is the same
    // for all.
    auto send = [&](const auto& enter) { client.Send(NetMsgDef::S_OBJENTERSCENE, enter); };
    switch (thing.kind) {
        case QEND::EnEntType_Item:
            return send(DropMessage(thing));
        case QEND::EnEntType_Pet:
            return send(PetMessage(thing));
        case QEND::EnEntType_Monster:
            return send(MonsterMessage(thing));
        case QEND::EnEntType_NPC:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterNPC>(thing));
        case QEND::EnEntType_GatherObj:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterCollection>(thing));
        case QEND::EnEntType_Trap:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterTrap>(thing));
        case QEND::EnEntType_BiaoChe:
            return send(CartMessage(thing));
        case QEND::EntType_VirtualPlayer:
            return send(LikenessMessage(thing));
        // Kinds without a case above are shown as objects that just stand there.
        default:
            return send(NewThingMessage<QEND::MsgData_sSceneObjectEnterStaticObj>(thing));
    }
}

void SendEnter(const Role& role, Client& client) { client.Send(NetMsgDef::S_OBJENTERSCENE, RoleMessage(role)); }

// Returns the end of the straight piece that the entity walks now.
Vec2 NextPoint(const Entity& entity) { return entity.waypoints.empty() ? *entity.goal : entity.waypoints.front(); }

// Needs an entity that has a goal. It names the end of the present straight piece, not the goal
// behind it, so viewers need another message at each corner, which HeadForNextPoint sends.
QEND::MsgData_sOtherMoveTo WalkMessage(const Entity& entity) {
    QEND::MsgData_sOtherMoveTo walk;
    walk.RoleID = entity.id;
    walk.ObjType = static_cast<int8_t>(entity.kind);
    walk.SrcX = ToThousandths(entity.place.at.x);
    walk.SrcY = ToThousandths(entity.place.at.y);
    const Vec2 next = NextPoint(entity);
    walk.DestX = ToThousandths(next.x);
    walk.DestY = ToThousandths(next.y);
    return walk;
}

QEND::MsgData_sSceneObjectLeaveNotify LeaveMessage(int64_t id, QEND::EnEntType kind) {
    QEND::MsgData_sSceneObjectLeaveNotify leave;
    leave.ObjectID = static_cast<uint64_t>(id);
    leave.ObjectType = static_cast<int8_t>(kind);
    return leave;
}

// The result points into the entity's buffs, so it must not be kept beyond a change to them. With
// several such buffs the first one counts.
const Buff* FindTransformationBuff(const Entity& entity) {
    return engine::FindIf(entity.buffs, [](const Buff& buff) { return buff.data->transformationId != 0; });
}

QEND::MsgData_sChangeEnd TransformationEndMessage(const Entity& entity) {
    QEND::MsgData_sChangeEnd end;
    end.ID = entity.id;
    return end;
}

// The caller decides who gets the message: UpdateView passes a function for one game,
// SendTransformation one for all viewers. Without such a buff it tells them that the
// transformation is over, so the same call serves both cases.
template <class Send>
void SendTransformationMessage(const World& world, const Entity& entity, const Send& send) {
    const Buff* buff = FindTransformationBuff(entity);
    if (!buff) return send(NetMsgDef::S_CHANGEEND, TransformationEndMessage(entity));
    QEND::MsgData_sChangeBegin begin;
    begin.ID = entity.id;
    begin.ChangeID = static_cast<uint32_t>(buff->data->transformationId);
    // The buff ends by the world's own clock, while the game wants Unix time. So the seconds that
    // are left are added to the present Unix time.
    begin.EndTime = World::UnixTime() + world.SecondsUntil(buff->endsAt);
    send(NetMsgDef::S_CHANGEBEGIN, begin);
}

// Turns the entity to the next straight piece of its path, and sends it to all who see the entity.
void HeadForNextPoint(Entity& entity) {
    const Vec2 next = NextPoint(entity);
    // An entity that is already at the point has no direction to turn to, and keeps its facing
    // instead of being turned to 0 degrees.
    if (next != entity.place.at) entity.place.facing = YawTo(entity.place.at, next);
    SendToViewers(entity, NetMsgDef::S_OTHERMOVETO, WalkMessage(entity));
}

void SendBuffs(const Entity& entity, Client& client, double now) {
    if (entity.buffs.empty()) return;
    QEND::MsgData_sAddBufferList list;
    list.TargetID = entity.id;
    for (const Buff& buff : entity.buffs) {
        auto entry = engine::New<QEND::MsgData_sBuffer>();
        entry->BufferInstanceID = buff.id;
        entry->BufferTemplateID = buff.configId;
        // Sends the time left, not the end: a buff that ends at 12.5 has 2500 thousandths left at
        // 10. One whose time is over but which is still in the list gets 0, not a negative number.
        entry->Life = ToThousandths(std::max(buff.endsAt - now, 0.0));
        list.BufferList.push_back(std::move(entry));
    }
    list.BufferCount = static_cast<uint32_t>(list.BufferList.size());
    client.Send(NetMsgDef::S_ADDBUFFLIST, list);
}

QEND::MsgData_sStateChanged StateMessage(const Entity& entity, QEND::UnitBit bit, bool set) {
    QEND::MsgData_sStateChanged state;
    state.RoleID = entity.id;
    state.State = bit;
    state.IsSet = set;
    return state;
}

// Returns whether the viewer's game shows the entity as hidden: not to its teammates, but to a hidden player himself.
bool HidesFrom(const Entity& entity, const Role& viewer) {
    if (!HasStealth(entity)) return false;
    const Role* role = AsRole(entity);
    // The viewer himself comes first, so that the question about teammates is not asked about him.
    // Things that are not roles have no team and are hidden from everyone.
    return role == &viewer || !role || !role->IsTeammateOf(viewer);
}

// Tells whether messages about the entity may go to this viewer, and also that its client is
// there, which callers rely on. A player's own id is not put into his knownIds, so he is tested
// apart.
bool Knows(const Role& viewer, const Entity& entity) {
    return viewer.hasLoadedMap && viewer.client && (&viewer == &entity || viewer.knownIds.contains(entity.id));
}

// Sends the states that last. With `sendAll` also those that don't, as the game may still show them.
void SendStates(const Entity& entity, Client& client, bool sendAll = false) {
    const Role* role = AsRole(entity);
    // Whether stealth counts as set depends on who looks, so it is asked for this client's role;
    // the other two states are the same for all.
    for (const auto& [bit, set] : {std::pair(QEND::UNIT_BIT_STEALTH, HidesFrom(entity, *client.role)),
                                   {QEND::UNIT_BIT_STUN, IsStunned(entity)},
                                   {QEND::UNIT_BIT_IN_PK, role && role->fightsPlayers}}) {
        if (set || sendAll) client.Send(NetMsgDef::S_STATECHANGED, StateMessage(entity, bit, set));
    }
}

QEND::MsgData_sPlayerShowChanged LookChangeMessage(const Role& role, QEND::EModelChange type, int32_t value) {
    QEND::MsgData_sPlayerShowChanged change;
    change.RoleID = role.id;
    change.Type = type;
    change.Value = value;
    return change;
}

// Returns whether the viewer can see an entity at all: drops only if they are his own, dead monsters only if his game
// has seen them alive.
bool MaySee(const Role& viewer, const Entity& entity, bool known) {
    // Being known lets a monster that dies in view stay there until it is no longer present, while
    // one that died before is not shown to newcomers. Dead players are shown in any case.
    return entity.isPresent && (known || !entity.dead || entity.kind == QEND::EnEntType_Player) &&
           (entity.kind != QEND::EnEntType_Item || entity.owner == viewer.id);
}

// Brings one entity into a viewer's game or takes it out. The type decides which SendEnter is
// called, the one for things or the one for roles.
template <class T>
void UpdateInView(Role& viewer, const T& entity, double now) {
    const bool known = viewer.knownIds.contains(entity.id);
    const float maxDistance = viewDistance + (known ? viewMargin : 0);
    const bool inView = MaySee(viewer, entity, known) && Distance(viewer.place.at, entity.place.at) <= maxDistance;
    // The usual case: nothing has changed since the last update, so nothing is sent.
    if (inView == known) return;
    if (known) {
        viewer.knownIds.erase(entity.id);
        return viewer.client->Send(NetMsgDef::S_OBJLEAVESCENE, LeaveMessage(entity.id, entity.kind));
    }
    viewer.knownIds.insert(entity.id);
    // Has to go out before the messages below, as they speak of an entity that the game does not
    // know until then.
    SendEnter(entity, *viewer.client);
    // The messages above leave out some attributes.
    Attributes moreAttributes;
    // The message of a pet has no health, and that of a likeness only the highest.
    if (entity.kind == QEND::EnEntType_Pet || entity.kind == QEND::EntType_VirtualPlayer)
        moreAttributes = {{QEND::eaMaxHp, entity.Get(QEND::eaMaxHp)}, {QEND::eaHp, entity.Get(QEND::eaHp)}};
    if (entity.kind == QEND::EnEntType_Monster) moreAttributes = {{QEND::eaLevel, entity.Get(QEND::eaLevel)}};
    if (entity.kind == QEND::EnEntType_NPC && entity.Get(QEND::eaSpeed) > 0)
        moreAttributes = {{QEND::eaSpeed, entity.Get(QEND::eaSpeed)}};
    if (!moreAttributes.empty())
        viewer.client->Send(NetMsgDef::S_ROLEATTRINFO, AttributesMessage(entity, moreAttributes));
    // The enter message gives just a place, so without this one an entity met in the middle of a
    // walk would seem to stand still until its next corner.
    if (entity.goal) viewer.client->Send(NetMsgDef::S_OTHERMOVETO, WalkMessage(entity));
    SendBuffs(entity, *viewer.client, now);
    SendStates(entity, *viewer.client);
}

}  // namespace

float Distance(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

// The x difference goes in first, so 0 degrees points along y and 90 along x. The result lies
// between -180 and 180.
float YawTo(Vec2 from, Vec2 to) { return engine::ToDegrees(std::atan2(to.x - from.x, to.y - from.y)); }

int32_t ToThousandths(double value) { return engine::ToInt(value * 1000); }

Vec2 FromThousandths(int32_t x, int32_t y) { return {static_cast<float>(x) / 1000, static_cast<float>(y) / 1000}; }

// The entity's own player counts as a viewer too, so callers pass him as the exception if he
// should not be told. An entity without a map has no viewers.
void SendToViewers(const Entity& entity, QEND::MsgId<void> message, const QEND::MsgData& body, const Role* except) {
    if (!entity.map) return;
    for (const Role* role : entity.map->roles) {
        if (role != except && Knows(*role, entity)) role->client->Send(message, body);
    }
}

// With sendAll it makes up for everything that a game missed while it loaded the map: first what
// concerns the player himself, then the surroundings from scratch. Otherwise only what came or
// went is sent. The role needs a map and a connected client.
void UpdateView(World& world, Role& role, bool sendAll) {
    if (sendAll) {
        // With nothing known, all that is in view counts as new below and is sent again.
        role.knownIds.clear();
        SendAttributes(role, role.attributes);  // some may have changed while the game wasn't told
        // The exchange empties the list as it is read, so that each change goes out once.
        for (const auto& [type, value] : std::exchange(role.pendingLookChanges, {}))
            role.client->Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, LookChangeMessage(role, type, value));
        SendBuffs(role, *role.client, world.now);
        // The game may still show states from before, so those that are off are sent as well.
        SendStates(role, *role.client, true);
        SendTransformationMessage(world, role,
                                  [&](auto message, const auto& body) { role.client->Send(message, body); });
    }
    for (const Thing& thing : role.map->things) UpdateInView(role, thing, world.now);
    for (const Role* other : role.map->roles) {
        // A role whose own game is still loading does not appear to others before it is done.
        if (other != &role && other->hasLoadedMap) UpdateInView(role, *other, world.now);
    }
}

void UpdateViews(World& world) {
    world.ForEachPlayerWithLoadedMap([&](Role& role) { UpdateView(world, role); });
}

// The message has to come first, as SendToViewers finds its receivers by the ids that are erased
// after it. The entity's own player is left out, and the entity has to be on a map.
void RemoveFromViews(const Entity& entity) {
    SendToViewers(entity, NetMsgDef::S_OBJLEAVESCENE, LeaveMessage(entity.id, entity.kind), AsRole(entity));
    for (Role* role : entity.map->roles) role->knownIds.erase(entity.id);
}

void Remove(Thing& thing) {
    RemoveFromViews(thing);
    // Without this the next update would find the thing near the viewers and bring it back, as
    // they no longer know it.
    thing.isPresent = false;
    thing.staysUntil = 0;
}

// The part is a field of the role's look, where later enter messages find the new value, while
// those who see the role now are told at once. As long as the role's own game is loading, the
// change is also noted for UpdateView; the list goes by type, so of two changes to one part the
// later wins.
void ChangeLook(Role& role, int32_t& part, QEND::EModelChange type, int32_t value) {
    part = value;
    SendToViewers(role, NetMsgDef::S_PLAYER_SHOW_CHANGED, LookChangeMessage(role, type, value));
    if (!role.hasLoadedMap) role.pendingLookChanges[type] = value;
}

void SendState(const Entity& entity, QEND::UnitBit bit, bool set) {
    const QEND::MsgData_sStateChanged state = StateMessage(entity, bit, set);
    // Only the start of stealth depends on the viewer, as teammates go on seeing the entity. Its
    // end, and the other states, go to all viewers.
    if (bit != QEND::UNIT_BIT_STEALTH || !set) return SendToViewers(entity, NetMsgDef::S_STATECHANGED, state);
    for (const Role* role : entity.map->roles) {
        if (Knows(*role, entity) && HidesFrom(entity, *role)) role->client->Send(NetMsgDef::S_STATECHANGED, state);
    }
}

// A change of teams changes the answer of HidesFrom though no stealth begins or ends, so games
// would go on showing the old state. Both directions are sent, as each of two roles may be hidden
// from the other, and the message may also switch the state off.
void ResendMutualStealthStates(const Role& role) {
    if (!role.map) return;
    const auto send = [](const Role& viewer, const Role& other) {
        if (HasStealth(other) && Knows(viewer, other))
            viewer.client->Send(NetMsgDef::S_STATECHANGED,
                                StateMessage(other, QEND::UNIT_BIT_STEALTH, HidesFrom(other, viewer)));
    };
    for (const Role* other : role.map->roles) {
        if (other == &role) continue;
        send(role, *other);
        send(*other, role);
    }
}

int32_t TransformationIdOf(const Entity& entity) {
    const Buff* buff = FindTransformationBuff(entity);
    return buff ? buff->data->transformationId : 0;
}

void SendTransformation(const World& world, const Entity& entity) {
    SendTransformationMessage(world, entity,
                              [&](auto message, const auto& body) { SendToViewers(entity, message, body); });
}

// Sends the end without looking at the buffs, so it works while the buff that ends is still in the
// list. SendTransformation would announce it as running.
void SendTransformationEnd(const Entity& entity) {
    SendToViewers(entity, NetMsgDef::S_CHANGEEND, TransformationEndMessage(entity));
}

// Asks the grid about the nodes in which the two places lie, not about the exact places. A map
// without a grid has no barriers.
bool HasLineOfSight(const Map& map, Vec2 from, Vec2 to) {
    if (!map.walkGrid) return true;
    return !map.walkGrid->HasBarrier(map.walkGrid->GetNodeByPosition(from), map.walkGrid->GetNodeByPosition(to));
}

// A place that can be walked on is returned exactly as it is; otherwise it becomes the middle of
// the nearest free node.
Vec2 NearestFreePlace(const Map& map, Vec2 at) {
    if (!map.walkGrid || map.walkGrid->GetNodeByPosition(at).canWalk) return at;
    return map.walkGrid->MiddleOf(map.walkGrid->NearestFree(at));
}

void WalkTo(Entity& entity, Vec2 goal) {
    // An entity that is rooted keeps the goal and path that it had before, if any.
    if (HasBuffEffect(entity, &BuffData::roots)) return;
    goal = NearestFreePlace(*entity.map, goal);
    entity.goal = goal;
    entity.waypoints.clear();
    if (!HasLineOfSight(*entity.map, entity.place.at, goal)) {
        // There is a grid here, as HasLineOfSight is true for a map without one.
        const QEND::Grid& grid = *entity.map->walkGrid;
        auto path = grid.FindPath(grid.GetNodeByPosition(entity.place.at), grid.GetNodeByPosition(goal));
        // The last node is the one that the goal lies in. The exact goal is kept apart, so without
        // this the entity would go to the middle of the node first and then on to the goal.
        if (!path.empty()) path.pop_back();  // the goal itself
        for (const QEND::Node& node : path) entity.waypoints.push_back(grid.MiddleOf(node));
    }
    HeadForNextPoint(entity);
}

// The caller says where the entity stops, and it is put there whatever way was left. Goal and
// points are cleared together, as points without a goal would be left over for nothing.
void StopAt(Entity& entity, Vec2 at) {
    entity.goal.reset();
    entity.waypoints.clear();
    entity.place.at = at;
    QEND::MsgData_sOtherMoveStop stop;
    stop.RoleID = entity.id;
    stop.ObjType = static_cast<int8_t>(entity.kind);
    stop.StopX = ToThousandths(at.x);
    stop.StopY = ToThousandths(at.y);
    stop.Dir = ToThousandths(engine::ToRadians(entity.place.facing));
    SendToViewers(entity, NetMsgDef::S_OTHERMOVESTOP, stop);
}

void MoveTowardsGoal(Entity& entity) {
    if (!entity.goal) return;
    const Vec2 next = NextPoint(entity);
    Vec2 offset = next - entity.place.at;
    auto stepDistance = static_cast<float>(entity.Get(QEND::eaSpeed) * World::stepLength);
    float distance = std::hypot(offset.x, offset.y);
    if (distance > stepDistance) {
        // Shortens the way to the length of one step: for a point 3 and 4 metres off, the distance
        // is 5, and a step of 1 moves it by 0.6 and 0.8. As the distance is greater than a step
        // here, it is not divided by 0.
        entity.place.at = entity.place.at + offset * (stepDistance / distance);
        return;
    }
    // The entity lands exactly on the point. What is left of the step is not used for the next
    // piece, which begins with the next call.
    entity.place.at = next;
    // This was the goal itself. It stays set, and StopAt is what clears it.
    if (entity.waypoints.empty()) return;
    entity.waypoints.erase(entity.waypoints.begin());
    // The point reached has to be erased before, so that this turns to the one after it, or to the
    // goal if none is left.
    HeadForNextPoint(entity);
}

}  // namespace sample
