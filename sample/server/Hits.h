// What the parts of a fight need of each other: whom a cast reaches (Targets.cpp), and what a hit does (Hits.cpp).
#pragma once

#include "engine/math/Number.h"
#include "server/Fight.h"

namespace sample {

// What a player's blow reaches at its side, it reaches: his game and the server never quite agree on places. A monster
// hits what its warning covers, so that one can step out of it.
constexpr float bodyWidth = 1.5f;
constexpr double pushTime = 0.3;  // seconds

inline int32_t Milliseconds(double seconds) { return engine::ToInt(seconds * 1000); }
// The way that somebody looks.
engine::Vec2 Direction(float yaw);

// Whether it may work on somebody: each blow asks, whichever way it comes.
bool IsFor(const SkillData& skill, const Being& caster, const Being& target);
// In the order in which it hits them.
std::vector<Being*> TargetsOf(Being& caster, const Cast& cast);

// Where somebody ends who is thrown there: before a wall or a shut door, if there is one.
engine::Vec2 Thrown(const Map& map, engine::Vec2 from, engine::Vec2 to);
void Hit(World& world, Being& caster, Being& target, const SkillData& skill);
void AddBuff(World& world, Being& target, int32_t config, const Being& caster);
// One step of the world: what its buffs do.
void Suffer(World& world, Being& being);
// Whoever has not fought for a while gets well.
void Recover(World& world, Role& role);

}  // namespace sample
