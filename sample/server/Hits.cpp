#include "server/Hits.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "motion/Grid.h"
#include "net/NetMsgDef.h"
#include "server/Activities.h"
#include "server/Client.h"
#include "server/Friends.h"
#include "server/Growth.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/Training.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

constexpr double staggerTime = 1;  // seconds

void SendHit(const Entity& caster, int32_t skill, const Entity& target, int32_t flags, QEND::DamageDisplayType kind,
             double damage) {
    QEND::MsgData_sCastEffect hit;
    hit.CasterID = caster.id;
    hit.SkillID = skill;
    hit.TargetID = target.id;
    hit.Flags = flags;
    hit.DamagaType = kind;
    hit.Damage = damage;
    SendToViewers(target, NetMsgDef::S_CASTEFFECT, hit);
}

std::string NameOf(const World& world, const Entity& being) {
    if (const Role* role = AsRole(being)) return role->name;
    const Thing& thing = *AsThing(being);
    if (thing.data && !thing.data->name.empty()) return thing.data->name;
    const MonsterData* monster = engine::Find(world.data.monsters, thing.configId);
    return monster ? monster->name : "";
}

// Moves a dead player to where the skill that killed him throws him. The games show by themselves how he flies.
void KnockBackDead(const World& world, Role& dead, const Entity& killer, int32_t skill) {
    const SkillData* blow = engine::Find(world.data.skills, skill);
    if (!blow || blow->deathKnockback == 0 || &killer == &dead) return;
    const Vec2 at = dead.place.at;
    dead.place.at = dead.reportedPlace =
        FindLanding(*dead.map, at, at + Direction(YawTo(killer.place.at, at)) * blow->deathKnockback);
}

void Dismount(Entity& being) {
    if (Role* role = AsRole(being); role && role->look.mount) SetRiding(*role, false);
}

void Die(World& world, Entity& being, Entity& killer, int32_t skill) {
    being.dead = true;
    being.goal.reset();
    EndCast(being);
    while (!being.buffs.empty()) EndBuff(being, being.buffs.size() - 1);
    Dismount(being);
    QEND::MsgData_sObjDeadInfo death;
    death.ID = being.id;
    death.ObjectType = static_cast<int8_t>(being.kind);
    death.KillerID = killer.id;
    death.KillerName = NameOf(world, killer);
    death.KillerLevel = killer.GetInt(QEND::eaLevel);
    death.KillerType = killer.kind;
    death.KillerSkillID = skill;
    SendToViewers(being, NetMsgDef::S_OBJDEAD, death);
    RememberDefeat(world, being, killer);
    if (Thing* thing = AsThing(being)) return GiveKillRewards(world, *thing);
    Role& role = *AsRole(being);
    role.diedSinceLastMove = true;
    KnockBackDead(world, role, killer, skill);
}

// Until a fight between players is over, they can't teleport or enter a dungeon or the arena.
void SetFightsPlayers(Role& role, bool set) {
    if (role.fightsPlayers == set) return;
    role.fightsPlayers = set;
    TellState(role, QEND::UNIT_BIT_IN_PK, set);
}

// Returns what the thing's shield, if it has one, lets through of the damage. `changed` gets how the shield stands
// then.
double ReduceByShield(const World& world, Thing& thing, double damage, Attributes& changed) {
    const ShieldData& data = thing.monster->shield;
    double value = thing.Get(QEND::eaBossShieldValue);
    if (thing.shieldedUntil == 0 && thing.Get(QEND::eaHp) < thing.Get(QEND::eaMaxHp) * data.below) {
        thing.shieldedUntil = world.now + data.seconds;
        value = data.value;
    }
    if (value <= 0) return damage;
    const double seconds = std::max(0.0, std::ceil(thing.shieldedUntil - world.now));
    const double taken = seconds > 0 ? std::min(value, std::floor(damage / 2)) : 0;
    changed[QEND::eaBossShieldValue] = seconds > 0 ? value - taken : 0;
    changed[QEND::eaBossShieldTimeLeft] = seconds;
    return damage - taken;
}

// Notes who fights whom after a hit.
void NoteFight(World& world, Entity& being, Entity& caster, double damage) {
    caster.foughtAt = world.now;
    Role *role = AsRole(being), *other = AsRole(caster);
    // A pet's hit doesn't prolong a player's fight: else pets would keep players in it who have stopped.
    if (!role || !caster.owner) being.foughtAt = world.now;
    if (role && other && role != other) {
        SetFightsPlayers(*role, true);
        SetFightsPlayers(*other, true);
    }
    if (Thing* thing = AsThing(being)) {
        if (!thing->prey) thing->prey = caster.id;
        thing->attackers.insert(caster.OwnerOrSelfId());
        CountDamage(world, *thing, caster, damage);
    }
}

// Breaks off the attack that an entity prepares, if it has been hurt enough.
void DisturbCast(World& world, Entity& being, double damage) {
    if (!being.cast || world.now >= being.cast->castAt) return;
    being.cast->damageTaken += damage;
    if (being.cast->skill->breaks <= 0 || being.cast->damageTaken < being.cast->skill->breaks) return;
    BreakCast(being);
    being.staggersUntil = world.now + staggerTime;
}

// Lets the entity die, unless a buff gives it a second life.
void DieOrRevive(World& world, Entity& being, Entity& caster, int32_t skill) {
    auto life = std::ranges::find_if(being.buffs, [](const Buff& buff) { return buff.data->revives > 0; });
    if (life == being.buffs.end()) return Die(world, being, caster, skill);
    const double share = life->data->revives;
    EndBuff(being, static_cast<size_t>(life - being.buffs.begin()));
    SetAttributes(being, {{QEND::eaHp, std::ceil(being.Get(QEND::eaMaxHp) * share)}});
}

// Takes health from the entity, or gives it some when the damage is negative.
void ApplyDamage(World& world, Entity& being, Entity& caster, int32_t skill, double damage) {
    Attributes changed;
    double lost = damage;
    if (Thing* thing = AsThing(being); thing && thing->monster && damage > 0)
        lost = ReduceByShield(world, *thing, damage, changed);
    const double left = std::clamp(being.Get(QEND::eaHp) - lost, 0.0, being.Get(QEND::eaMaxHp));
    changed[QEND::eaHp] = left;
    SetAttributes(being, changed);
    if (lost <= 0) return;
    NoteFight(world, being, caster, lost);
    DisturbCast(world, being, damage);  // the shield doesn't count for this, as the games have it
    if (left <= 0) DieOrRevive(world, being, caster, skill);
}

// Pushes a thing away from the caster, or towards him when the distance is negative.
void Push(const Entity& caster, Entity& target, float distance) {
    const Thing* thing = AsThing(target);
    if (!thing || thing->Get(QEND::eaMaxHp) > caster.Get(QEND::eaMaxHp) * 4) return;  // too heavy
    distance = std::max(distance, std::min(bodyWidth - Distance(caster.place.at, target.place.at), 0.0f));
    if (distance == 0) return;
    const Vec2 at = target.place.at;
    const Vec2 to = FindLanding(*target.map, at, at + Direction(YawTo(caster.place.at, at)) * distance);
    QEND::MsgData_sKnockBack push;
    push.CasterID = caster.id;
    push.TargetID = target.id;
    push.MotionSpeed = engine::ToInt(std::ceil(std::abs(distance) / pushTime));
    push.MotionTime = Milliseconds(pushTime);
    push.PosX = to.x;
    push.PosY = to.y;
    target.goal.reset();
    target.place.at = to;
    SendToViewers(target, NetMsgDef::S_KNOCKBACK, push);
}

}  // namespace

Vec2 FindLanding(const Map& map, Vec2 from, Vec2 to) {
    const QEND::Grid* ground = map.ground.get();
    constexpr int steps = 20;
    for (int step = steps; step > 0; --step) {
        const Vec2 at = from + (to - from) * (static_cast<float>(step) / steps);
        const bool isFree = !ground || (ground->GetNodeByPosition(at).canWalk && ground->IsClear(from, at));
        if (isFree && !IsBehindShutGate(map, at)) return at;
    }
    return from;
}

void Hit(World& world, Entity& caster, Entity& target, const SkillData& skill) {
    const FightRules& rules = world.data.fight;
    double damage = skill.power * caster.Get(QEND::eaAtk) * caster.damageShare;
    damage *= 1 + rules.spread * (2 * world.random.Value() - 1);
    if (skill.power < 0) {
        damage = std::floor(damage);
        SendHit(caster, skill.id, target, 0, QEND::DDT_NORMAL, damage);
        ApplyDamage(world, target, caster, skill.id, damage);
    } else if (skill.power > 0) {
        double chance = rules.hitChance + (caster.Get(QEND::eaHit) - target.Get(QEND::eaDodge)) * rules.hitShare;
        if (world.random.Fraction() > chance) return SendHit(caster, skill.id, target, QEND::MISS, QEND::DDT_MISS, 0);
        bool critical = world.random.Fraction() < caster.Get(QEND::eaCri) * rules.critShare;
        damage *= (critical ? rules.critTimes : 1) * rules.defence / (rules.defence + target.Get(QEND::eaDef));
        for (const Buff& buff : target.buffs) damage *= 1 - buff.data->guards;
        if (damage <= 0) return SendHit(caster, skill.id, target, QEND::IMMUNITY, QEND::DDT_IMMUNE, 0);
        damage = std::max(std::floor(damage), 1.0);
        int32_t flags = (critical ? QEND::CRIT : 0) | (damage >= target.Get(QEND::eaHp) ? QEND::KILL : 0);
        SendHit(caster, skill.id, target, flags, critical ? QEND::DDT_DOUBLE : QEND::DDT_NORMAL, damage);
        ApplyDamage(world, target, caster, skill.id, damage);
    }
    AddBuff(world, target, skill.buff, caster);
    if (skill.push != 0 && !target.dead) Push(caster, target, skill.push);
}

// --- Buffs

bool Has(const Entity& being, bool BuffData::*effect) {
    return std::ranges::any_of(being.buffs, [&](const Buff& buff) { return buff.data->*effect; });
}

// Works the speed out from `baseSpeed` each time: a factor of 0 couldn't be divided out again.
void UpdateSpeed(Entity& being) {
    double speed = being.baseSpeed;
    for (const Buff& buff : being.buffs) speed *= buff.data->speed;
    SetAttributes(being, {{QEND::eaSpeed, speed}});
}

void AddBuff(World& world, Entity& target, int32_t config, const Entity& caster) {
    const BuffData* buff = engine::Find(world.data.buffs, config);
    if (!buff || target.dead) return;
    const BuffData& data = *buff;
    // Without this limit, several monsters could keep a player from ever doing anything.
    if (target.kind == QEND::EnEntType_Player && (data.holds || data.idles)) {
        if (world.now < target.stunImmuneUntil) return;
        target.stunImmuneUntil = world.now + world.data.fight.steady;
        Dismount(target);
    }
    // A buff that the target already has begins anew.
    if (auto old = std::ranges::find(target.buffs, config, &Buff::configId); old != target.buffs.end())
        EndBuff(target, static_cast<size_t>(old - target.buffs.begin()));
    if (std::ranges::all_of(target.buffs, [](const Buff& buff) { return buff.data->speed == 1; }))
        target.baseSpeed = target.Get(QEND::eaSpeed);
    target.buffs.push_back({world.nextObjectId++, config, &data, caster.id, world.now + data.seconds, world.now + 1});
    QEND::MsgData_sAddBuffer add;
    add.TargetID = target.id;
    add.BufferInstanceID = target.buffs.back().id;
    add.BufferTemplateID = config;
    add.Life = Milliseconds(data.seconds);
    add.CasterID = caster.id;
    SendToViewers(target, NetMsgDef::S_ADDBUFF, add);
    if ((data.holds || data.roots) && target.goal) StopAt(target, target.place.at);
    if (data.holds) {
        BreakCast(target);
        TellState(target, QEND::UNIT_BIT_STUN, true);
    }
    if (data.hides) TellState(target, QEND::UNIT_BIT_STEALTH, true);
    if (data.becomes) TellForm(target, world.now);
    if (data.speed != 1) UpdateSpeed(target);
}

void GiveBuff(World& world, Entity& being, int32_t config) { AddBuff(world, being, config, being); }

void EndBuff(Entity& being, size_t index) {
    const Buff buff = being.buffs[index];
    being.buffs.erase(being.buffs.begin() + static_cast<ptrdiff_t>(index));
    QEND::MsgData_sDelBuffer end;
    end.TargetID = being.id;
    end.BufferInstanceID = buff.id;
    end.BufferTemplateID = buff.configId;
    SendToViewers(being, NetMsgDef::S_DELBUFF, end);
    if (buff.data->holds && !IsStunned(being)) TellState(being, QEND::UNIT_BIT_STUN, false);
    if (buff.data->hides && !IsHidden(being)) TellState(being, QEND::UNIT_BIT_STEALTH, false);
    if (buff.data->becomes) TellForm(being, 0);
    if (buff.data->speed != 1) UpdateSpeed(being);
}

void EndTransformation(Entity& being) {
    for (size_t i = being.buffs.size(); i-- > 0;) {
        if (being.buffs[i].data->becomes != 0) EndBuff(being, i);
    }
}

void UpdateBuffs(World& world, Entity& being) {
    // Not by iterators: a blow may end other buffs, such as a second life.
    for (size_t i = 0; i < being.buffs.size(); ++i) {
        Buff& buff = being.buffs[i];
        if (buff.data->hurts == 0 || world.now < buff.nextDamageAt) continue;
        buff.nextDamageAt += 1;
        if (!CanBeHurt(being)) continue;  // he is on his way to a map
        Entity* caster = FindEntity(*being.map, buff.caster);
        if (!caster) caster = &being;
        double damage = std::floor(buff.data->hurts * caster->Get(QEND::eaAtk));
        SendHit(*caster, 0, being, 0, QEND::DDT_NORMAL, damage);
        ApplyDamage(world, being, *caster, 0, damage);
        if (being.dead) return;
    }
    for (size_t i = being.buffs.size(); i-- > 0;) {
        if (world.now >= being.buffs[i].until) EndBuff(being, i);
    }
}

// --- Getting well

void SetAttributes(Entity& being, const Attributes& changed) {
    for (auto [type, value] : changed) being.attributes[type] = value;
    SendToViewers(being, NetMsgDef::S_ROLEATTRINFO, AttributesMessage(being, changed));
}

void Recover(World& world, Role& role) {
    if (world.now - role.foughtAt < world.data.fight.fightLasts) return;
    SetFightsPlayers(role, false);
    const double hp = role.Get(QEND::eaHp), most = role.Get(QEND::eaMaxHp);
    if (hp >= most) return;
    SetAttributes(role, {{QEND::eaHp, std::min(most, hp + std::ceil(most * world.data.fight.recovers))}});
    role.foughtAt = world.now - world.data.fight.fightLasts + 1;  // the next part follows in a second
}

void ReviveRole(World& world, Role& role) {
    role.dead = false;
    role.foughtAt = world.now;
    QEND::MsgData_sRevive revival;
    revival.RoleID = role.id;
    revival.PosX = role.place.at.x;
    revival.PosY = role.place.at.y;
    SendToViewers(role, NetMsgDef::S_REVIVE, revival);
    // On his way to a map he sees nothing, but he must not lie dead there.
    if (role.client && !role.hasLoadedMap) role.client->Send(NetMsgDef::S_REVIVE, revival);
    SetAttributes(role, {{QEND::eaHp, role.Get(QEND::eaMaxHp)}});
    AddBuff(world, role, world.data.fight.protects, role);
}

}  // namespace sample
