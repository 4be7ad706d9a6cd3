// What players see of the others: who comes into view, goes out of it, walks and turns.
#pragma once

#include "engine/math/Vector.h"
#include "net/MsgId.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace sample {

struct Being;
struct Map;
struct Role;
struct Thing;
struct World;

constexpr float viewDistance = 45;  // from which on players see each other and all the rest

float Distance(engine::Vec2 a, engine::Vec2 b);
// The yaw in degrees of a look from one point to another.
float YawTo(engine::Vec2 from, engine::Vec2 to);
// Most messages carry thousandths, of a client unit or of a radian.
int32_t Thousandths(double value);
engine::Vec2 FromThousandths(int32_t x, int32_t y);

// To all whose game knows of that one, but for `except`. The one itself is told, too.
void Tell(const Being& about, QEND::MsgId<void> message, const QEND::MsgData& body, const Role* except = nullptr);
template <class M>
void Tell(const Being& about, QEND::MsgId<M> message, const M& body, const Role* except = nullptr) {
    Tell(about, QEND::MsgId<void>{message}, body, except);
}

// Tells a game what has come into its view, and what has gone. `anew` begins with nothing.
void UpdateView(World& world, Role& role, bool anew = false);
void UpdateViews(World& world);
// It is gone for all games that know of it.
void Vanish(const Being& being);
// The same, and it never comes back.
void Remove(Thing& thing);
// Sets a part of a look, and tells all who see it.
void ChangeLook(Role& role, int32_t& part, QEND::EModelChange type, int32_t value);

// Tells all who see it that a state has begun or ended. Whoever sees it later hears of those that last.
void TellState(const Being& being, QEND::UnitBit bit, bool set);
// Nobody hides from his own team. To be called for one who has another team now.
void TellWhoHides(const Role& role);

// What it is transformed into; 0 while it is itself.
int32_t FormOf(const Being& being);
void TellForm(const Being& being, double now);

// Whether nothing stands between two points.
bool Sees(const Map& map, engine::Vec2 from, engine::Vec2 to);
// The nearest one where somebody can stand.
engine::Vec2 FreePlace(const Map& map, engine::Vec2 at);
// Around what stands in the way.
void WalkTo(Being& being, engine::Vec2 goal);
void StopAt(Being& being, engine::Vec2 at);
// One step of the world on the way to its goal.
void Advance(Being& being);

}  // namespace sample
