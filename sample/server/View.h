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

constexpr float viewDistance = 45;  // metres within which players see each other and all things

float Distance(engine::Vec2 a, engine::Vec2 b);
// The yaw in degrees of a look from one point to another.
float YawTo(engine::Vec2 from, engine::Vec2 to);
// Converts to and from thousandths of a client unit or of a radian, which most messages carry.
int32_t Thousandths(double value);
engine::Vec2 FromThousandths(int32_t x, int32_t y);

// Sends a message to all players whose games know of `about`, but for `except`. If `about` is a player, he gets it,
// too.
void SendToViewers(const Entity& about, QEND::MsgId<void> message, const QEND::MsgData& body,
                   const Role* except = nullptr);
template <class M>
void SendToViewers(const Entity& about, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    SendToViewers(about, QEND::MsgId<void>{message}, body, except);
}

// Tells a game what has come into its player's view, and what has gone. With `anew` it is told all that is in view.
void UpdateView(World& world, Role& role, bool anew = false);
void UpdateViews(World& world);
// Removes an entity from all games that know of it.
void RemoveFromViews(const Entity& being);
// Removes a thing from all games, and from the world for good.
void Remove(Thing& thing);
// Sets a part of a role's look, and tells all who see it.
void ChangeLook(Role& role, int32_t& part, QEND::EModelChange type, int32_t value);

// Tells all who see the entity that a state has begun or ended. Those who see it later are told which states last.
void TellState(const Entity& being, QEND::UnitBit bit, bool set);
// Call this for a role whose team has changed: nobody hides from his own team.
void TellWhoHides(const Role& role);

// Returns the row of t_change into which the entity is transformed, or 0.
int32_t FormOf(const Entity& being);
void TellForm(const Entity& being, double now);

// Returns whether nothing stands between two points.
bool HasLineOfSight(const Map& map, engine::Vec2 from, engine::Vec2 to);
// Returns the place nearest to `at` where somebody can stand.
engine::Vec2 NearestFreePlace(const Map& map, engine::Vec2 at);
// Lets an entity walk to `goal`, around what stands in the way.
void WalkTo(Entity& being, engine::Vec2 goal);
void StopAt(Entity& being, engine::Vec2 at);
// Moves an entity towards its goal, as far as it gets in one step of the world.
void Advance(Entity& being);

}  // namespace sample
