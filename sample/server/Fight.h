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

// None when nobody has this id, or he isn't there now.
Being* FindBeing(Map& map, int64_t id);
// The same where only things are meant.
Thing* FindThing(Map& map, int64_t id);
// The player or the thing that somebody is, or none when he is the other.
Role* AsRole(Being& being);
const Role* AsRole(const Being& being);
Thing* AsThing(Being& being);
const Thing* AsThing(const Being& being);
bool CanBeHurt(const Being& being);
// Whom a player fights, by the game's PKMode: as his map has it, or as he has chosen. His game goes by the same.
int32_t RuleOf(const Role& role);
// Of two in the same map.
bool AreEnemies(const Being& a, const Being& b);
// Monsters neither hunt players of their first levels and their pets, nor hit them beside others, until these strike.
// On their way home they spare everybody so. They also leave alone whoever has just come back from elsewhere, until he
// does something, and the pets of who has fallen.
bool Spares(const Being& monster, const Being& whom);
// Whether one of its buffs has this effect.
bool Has(const Being& being, bool BuffData::*effect);
inline bool IsHeld(const Being& being) { return Has(being, &BuffData::holds); }
inline bool IsHidden(const Being& being) { return Has(being, &BuffData::hides); }

// Sets attributes that everybody around sees, and tells them.
void Show(Being& being, const Attributes& changed);

// It has cooled down, and so have those of its group.
bool IsReady(const World& world, const Being& caster, const SkillData& skill);
CastResult StartCast(World& world, Being& caster, Cast cast);
// Ends what it casts, and tells nobody. The skill takes no enemies elsewhere any more, but blows that are on their way
// still land.
void EndCast(Being& caster);
void BreakCast(Being& caster);
void EndBuff(Being& being, size_t index);
// Ends what it is transformed into.
void BecomeOneself(Being& being);
// One step of the world: what it casts, and what works on it.
void Fight(World& world, Being& being);
// Lands the blows whose time has come.
void LandStrikes(World& world, Map& map);
// As if it had cast it itself.
void GiveBuff(World& world, Being& being, int32_t config);
void ReturnToLife(World& world, Role& role);

void CastSkill(World& world, Client& client, const QEND::MsgData_cCastMagic& request);
void BreakSkill(World& world, Client& client, const QEND::MsgData_cInterruptCast& request);
void Revive(World& world, Client& client, const QEND::MsgData_cRevive& request);
void SendSkills(const World& world, const Role& role);
// What still cools down from before.
void SendCooldowns(const World& world, const Role& role);

}  // namespace sample
