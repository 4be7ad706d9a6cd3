// Shared by the parts of a fight: whom a cast reaches (Targets.cpp), and what a hit does (Hits.cpp).
#pragma once

#include "engine/math/Number.h"
#include "server/Fight.h"

namespace sample {

// A player's attack also hits who stands this far beside its area, as his game and the server never quite agree on
// places. A monster's attack hits only inside the marked ground, so that one can step out.
constexpr float bodyWidth = 1.5f;
constexpr double pushSeconds = 0.3;

inline int32_t ToMilliseconds(double seconds) { return engine::ToInt(seconds * 1000); }
// Returns the direction of a yaw in degrees, as a vector of length 1.
engine::Vec2 Direction(float yaw);

// Returns whether a skill may work on this target. It is asked again when each hit lands.
bool CanTarget(const SkillData& skill, const Entity& caster, const Entity& target);
// Returns the targets in the order in which the cast hits them.
std::vector<Entity*> TargetsOf(Entity& caster, const Cast& cast);

// Returns where somebody ends who is thrown to `to`: before a wall or a shut door, if there is one.
engine::Vec2 FindLanding(const Map& map, engine::Vec2 from, engine::Vec2 to);
void Hit(World& world, Entity& caster, Entity& target, const SkillData& skill);
void AddBuff(World& world, Entity& target, int32_t buffId, const Entity& caster);
// Called in each step of the world: lets the entity's buffs hurt or heal it, and ends those whose time is over.
void UpdateBuffs(World& world, Entity& entity);

}  // namespace sample
