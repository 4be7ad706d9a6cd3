// Tells games what their players see of the others: who comes into view, goes out of it, walks and turns.
#pragma once

#include "engine/math/Vector.h"
#include "net/MsgId.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace sample {

struct Entity;
struct Map;
struct Role;
struct Thing;
struct World;

constexpr float viewDistance = 45;  // metres at which players and things come into view, but others' drops never do

float Distance(engine::Vec2 a, engine::Vec2 b);
// Returns the yaw, in degrees, of the direction from one point to another.
float YawTo(engine::Vec2 from, engine::Vec2 to);
// Converts to and from thousandths of a client unit or of a radian, which most messages carry.
int32_t ToThousandths(double value);
engine::Vec2 FromThousandths(int32_t x, int32_t y);

// Sends a message to all players whose games know of `entity`, but for `except`. If `entity` is a player, he gets it,
// too.
void SendToViewers(const Entity& entity, QEND::MsgId<void> message, const QEND::MsgData& body,
                   const Role* except = nullptr);
template <class M>
void SendToViewers(const Entity& entity, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    SendToViewers(entity, QEND::MsgId<void>{message}, body, except);
}

// Sends a game what has come into its player's view, and what has gone out of it; with `sendAll`, all that is in view.
void UpdateView(World& world, Role& role, bool sendAll = false);
void UpdateViews(World& world);
// Removes an entity from all games that know of it.
void RemoveFromViews(const Entity& entity);
// Removes a thing from all games, and from the world for good.
void Remove(Thing& thing);
// Sets a part of a role's look, and sends it to all who see the role.
void ChangeLook(Role& role, int32_t& part, QEND::EModelChange type, int32_t value);

// Sends all who see the entity that a state has begun or ended. Its teammates don't hear that it hides, since they
// still see it. Those who see the entity later get the states that last.
void SendState(const Entity& entity, QEND::UnitBit bit, bool set);
// Call this for a role whose team has changed: nobody hides from his own team.
void ResendMutualStealthStates(const Role& role);

// Returns the row of t_change into which the entity is transformed, or 0.
int32_t TransformationIdOf(const Entity& entity);
void SendTransformation(const World& world, const Entity& entity);
void SendTransformationEnd(const Entity& entity);

// Returns whether nothing stands between two points.
bool HasLineOfSight(const Map& map, engine::Vec2 from, engine::Vec2 to);
// Returns the place nearest to `at` where somebody can stand.
engine::Vec2 NearestFreePlace(const Map& map, engine::Vec2 at);
// Lets an entity walk to `goal`, around what stands in the way. Does nothing while a buff roots the entity.
void WalkTo(Entity& entity, engine::Vec2 goal);
void StopAt(Entity& entity, engine::Vec2 at);
// Moves an entity towards its goal, as far as it gets in one step of the world.
void MoveTowardsGoal(Entity& entity);

}  // namespace sample
