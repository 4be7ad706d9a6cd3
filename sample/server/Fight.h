// Skills from the cast to the last hit, what hits and buffs do, death and revival. Monsters, guests and players fight
// by the same rules.
#pragma once

#include "net/msg/Player.h"
#include "net/msg/Skill.h"
#include "server/World.h"

namespace sample {

class Client;

enum CastResult : int32_t {
    CAST_OK = 0,
    CAST_NOT_LEARNED = 1,
    CAST_NOT_READY = 2,
    CAST_TOO_FAR = 3,
    CAST_NO_TARGET = 4,
    CAST_NOT_NOW = 5  // dead, stunned, or the map is not loaded
};

// Returns null when nobody has this id, or he isn't there now.
Entity* FindEntity(Map& map, int64_t id);
// Returns null when no thing has this id, or it isn't there now.
Thing* FindThing(Map& map, int64_t id);
// An entity is a role or a thing: `AsRole` gives null for things, `AsThing` null for roles.
Role* AsRole(Entity& entity);
const Role* AsRole(const Entity& entity);
Thing* AsThing(Entity& entity);
const Thing* AsThing(const Entity& entity);
bool CanBeHurt(const Entity& entity);
// Returns whom a player fights, by the game's PKMode: the rule of his map, or the one that he has chosen. His game goes
// by the same.
int32_t EffectivePkMode(const Role& role);
// Returns whether `attacker` may fight `target`, who is in the same map. Between players it may not hold the other way
// round: the attacker's PK mode decides.
bool IsHostileTo(const Entity& attacker, const Entity& target);
// Returns whether a monster neither hunts nor hits a player and his pets: up to the level in the column "spares", and
// on its way home, until he hurts it; when he has logged in or come back from elsewhere, until he walks or strikes; and
// while he lies dead.
bool Spares(const Entity& monster, const Entity& target);
// Returns whether one of the entity's buffs has this effect.
bool HasBuffEffect(const Entity& entity, bool BuffData::*effect);
inline bool IsStunned(const Entity& entity) { return HasBuffEffect(entity, &BuffData::stuns); }
inline bool HasStealth(const Entity& entity) { return HasBuffEffect(entity, &BuffData::hides); }

// Sets attributes, and sends them to everybody who sees the entity.
void SetAttributes(Entity& entity, const Attributes& changed);

// Returns whether the skill and its group have cooled down.
bool HasCooledDown(const World& world, const Entity& caster, const SkillData& skill);
CastResult StartCast(World& world, Entity& caster, Cast cast);
// Ends the present cast without a message. The skill moves no enemies any more, but hits that are on their way still
// land.
void ClearCast(Entity& caster);
void BreakCast(Entity& caster);
void EndBuff(Entity& entity, size_t index);
void EndTransformation(Entity& entity);
// Both are called in each step of a map on which somebody plays. Once a living player has not fought for a while,
// `EndFightAndHeal` ends his fight with other players, and gives him a part of his health back once a second.
void UpdateCastAndBuffs(World& world, Entity& entity);
void EndFightAndHeal(World& world, Role& role);
// Lands the hits whose time has come.
void ApplyDueHits(World& world, Map& map);
// Gives an entity a buff as if it had cast it itself.
void GiveBuff(World& world, Entity& entity, int32_t buffId);
void ReviveRole(World& world, Role& role);

void CastSkill(World& world, Client& client, const QEND::MsgData_cCastMagic& request);
void BreakSkill(World& world, Client& client, const QEND::MsgData_cInterruptCast& request);
void Revive(World& world, Client& client, const QEND::MsgData_cRevive& request);
void SendSkills(const World& world, const Role& role);
// Sends the cooldowns that have not ended yet.
void SendSkillCooldowns(const World& world, const Role& role);

}  // namespace sample
