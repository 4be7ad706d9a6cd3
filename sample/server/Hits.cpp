/*
 * Works out what blows and buffs do to players and things. `Hit` calculates the damage, shows it
 * with `SendHit` and passes it to `ApplyDamage`, which takes the health and from there may break
 * off an attack, use up a second life or let the target die. Buffs enter through `AddBuff` and
 * leave through `EndBuff`, which keep the states and the speed in step with them, and
 * `UpdateBuffs` sends their damage down the same path as a blow. Attributes are changed through
 * `SetAttributes`, so that viewers learn of each change.
 */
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

// Only shows a blow to those who see the target. The health changes in `ApplyDamage`, which has to
// be called as well.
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

// Tries the role's name, then the one a thing has of its own, then that of its monster type. The
// result is empty if none is found.
std::string NameOf(const World& world, const Entity& entity) {
    if (const Role* role = AsRole(entity)) return role->name;
    const Thing& thing = *AsThing(entity);
    if (thing.data && !thing.data->name.empty()) return thing.data->name;
    const MonsterData* monster = engine::Find(world.data.monsters, thing.configId);
    return monster ? monster->name : "";
}

// Moves a dead player to where the skill that killed him throws him. The games show by themselves how he flies.
void KnockBackDead(const World& world, Role& dead, const Entity& killer, int32_t skill) {
    const SkillData* skillData = engine::Find(world.data.skills, skill);
    // A direction needs two places, so a player who is his own killer stays where he lies.
    if (!skillData || skillData->deathKnockback == 0 || &killer == &dead) return;
    const Vec2 at = dead.place.at;
    // Both places are set, or the server would hold two different ideas of where he is.
    // `FindLanding` shortens the flight if something is in the way.
    dead.place.at = dead.reportedPlace =
        FindLanding(*dead.map, at, at + Direction(YawTo(killer.place.at, at)) * skillData->deathKnockback);
}

// Does nothing for things, or for a role that isn't riding, so callers needn't ask.
void Dismount(Entity& entity) {
    if (Role* role = AsRole(entity); role && role->look.mount) SetRiding(*role, false);
}

void Die(World& world, Entity& entity, Entity& killer, int32_t skill) {
    // Set before the rest, as `AddBuff` refuses the dead: nothing that follows can give him a new
    // buff.
    entity.dead = true;
    entity.goal.reset();
    ClearCast(entity);
    while (!entity.buffs.empty()) EndBuff(entity, entity.buffs.size() - 1);
    Dismount(entity);
    QEND::MsgData_sObjDeadInfo death;
    death.ID = entity.id;
    death.ObjectType = static_cast<int8_t>(entity.kind);
    death.KillerID = killer.id;
    death.KillerName = NameOf(world, killer);
    death.KillerLevel = killer.GetInt(QEND::eaLevel);
    death.KillerType = killer.kind;
    death.KillerSkillID = skill;
    SendToViewers(entity, NetMsgDef::S_OBJDEAD, death);
    SendOutcomeAndNoteEnemy(world, entity, killer);
    if (Thing* thing = AsThing(entity)) {
        thing->restsUntil = world.now + world.data.fight.bodySeconds;
        // Forgets whom it was after, so that the next attacker can become its prey in `NoteFight`.
        thing->prey = 0;
        return GiveKillRewards(world, *thing);
    }
    Role& role = *AsRole(entity);
    role.diedSinceLastMove = true;
    KnockBackDead(world, role, killer, skill);
}

// Until a fight between players is over, they can't teleport or enter a dungeon or the arena.
void SetFightsPlayers(Role& role, bool fights) {
    // `NoteFight` calls this at every blow between players, so the state is sent only when it
    // changes.
    if (role.fightsPlayers == fights) return;
    role.fightsPlayers = fights;
    SendState(role, QEND::UNIT_BIT_IN_PK, fights);
}

// Returns what the thing's shield, if it has one, lets through of the damage. `changed` gets how the shield stands
// then.
double ReduceByShield(const World& world, Thing& thing, double damage, Attributes& changed) {
    const ShieldData& data = thing.monster->shield;
    double value = thing.Get(QEND::eaBossShieldValue);
    // A `shieldedUntil` of 0 means that the shield hasn't been up yet, so it isn't raised again
    // while the time is set. The health is that before this blow: the one that takes it below the
    // limit passes in full, and the shield meets the next.
    if (thing.shieldedUntil == 0 && thing.Get(QEND::eaHp) < thing.Get(QEND::eaMaxHp) * data.healthShare) {
        thing.shieldedUntil = world.now + data.seconds;
        value = data.capacity;
    }
    if (value <= 0) return damage;
    const double seconds = std::max(0.0, std::ceil(thing.shieldedUntil - world.now));
    // Absorbs half the damage, rounded down, but no more than is left. Of 101, a shield of 500
    // takes 50, lets 51 through and has 450 left; a shield of 30 takes 30 and lets 71 through.
    // Once its time is over it takes nothing and is set to 0.
    const double absorbed = seconds > 0 ? std::min(value, std::floor(damage / 2)) : 0;
    changed[QEND::eaBossShieldValue] = seconds > 0 ? value - absorbed : 0;
    changed[QEND::eaBossShieldTimeLeft] = seconds;
    return damage - absorbed;
}

// Notes who fights whom after a hit.
void NoteFight(World& world, Entity& entity, Entity& caster, double damage) {
    caster.foughtAt = world.now;
    Role *role = AsRole(entity), *other = AsRole(caster);
    // A pet's hit doesn't prolong a player's fight: else pets would keep players in it who have stopped.
    if (!role || !caster.owner) entity.foughtAt = world.now;
    // Damage that a player does to himself starts no fight between players.
    if (role && other && role != other) {
        SetFightsPlayers(*role, true);
        SetFightsPlayers(*other, true);
    }
    if (Thing* thing = AsThing(entity)) {
        // The first attacker stays the prey; later ones don't draw it away here.
        if (!thing->prey) thing->prey = caster.id;
        // A pet's blows count for its owner.
        thing->attackers.insert(caster.OwnerOrSelfId());
        CountActivityBossDamage(world, *thing, caster, damage);
    }
}

// Breaks off the attack that an entity prepares, if it has been hurt enough.
void InterruptPreparation(World& world, Entity& entity, double damage) {
    // Only the time before `castAt` counts; afterwards the attack can't be broken off here.
    if (!entity.cast || world.now >= entity.cast->castAt) return;
    entity.cast->damageTaken += damage;
    // Damage adds up over the preparation. If `breaks` is 300, blows of 200 and 150 break it at
    // the second. With 0 or less the skill can't be interrupted.
    if (entity.cast->skill->breaks <= 0 || entity.cast->damageTaken < entity.cast->skill->breaks) return;
    BreakCast(entity);
    entity.staggersUntil = world.now + staggerTime;
}

// Lets the entity die, unless a buff gives it a second life.
void DieOrRevive(World& world, Entity& entity, Entity& caster, int32_t skill) {
    auto revivalBuff =
        std::ranges::find_if(entity.buffs, [](const Buff& buff) { return buff.data->reviveHealthShare > 0; });
    if (revivalBuff == entity.buffs.end()) return Die(world, entity, caster, skill);
    // Read first, because `EndBuff` erases the buff and makes the iterator invalid.
    const double share = revivalBuff->data->reviveHealthShare;
    EndBuff(entity, static_cast<size_t>(revivalBuff - entity.buffs.begin()));
    // Health is 0 by now, so this brings him back. It is rounded up: a quarter of 1001 gives 251,
    // and even a tiny share gives at least 1.
    SetAttributes(entity, {{QEND::eaHp, std::ceil(entity.Get(QEND::eaMaxHp) * share)}});
}

// Takes health from the entity, or gives it some when the damage is negative.
void ApplyDamage(World& world, Entity& entity, Entity& caster, int32_t skill, double damage) {
    Attributes changed;
    double damageTaken = damage;
    if (Thing* thing = AsThing(entity); thing && thing->monster && damage > 0)
        damageTaken = ReduceByShield(world, *thing, damage, changed);
    // Healing stops at the maximum: 80 of 100 with a damage of -50 gives 100, not 130.
    const double healthLeft = std::clamp(entity.Get(QEND::eaHp) - damageTaken, 0.0, entity.Get(QEND::eaMaxHp));
    changed[QEND::eaHp] = healthLeft;
    // Shield and health go out in one message. What follows concerns real damage only, so healing
    // ends here.
    SetAttributes(entity, changed);
    if (damageTaken <= 0) return;
    // Noted before a possible death, so that the one who strikes the last blow is among the
    // attackers when `Die` gives the rewards.
    NoteFight(world, entity, caster, damageTaken);
    InterruptPreparation(world, entity, damage);  // the shield doesn't count for this, as the games have it
    if (healthLeft <= 0) DieOrRevive(world, entity, caster, skill);
}

// Pushes a thing away from the caster, or towards him when the distance is negative.
void Push(const Entity& caster, Entity& target, float distance) {
    const Thing* thing = AsThing(target);
    // Players are never pushed, nor are things with more than four times the caster's health.
    if (!thing || thing->Get(QEND::eaMaxHp) > caster.Get(QEND::eaMaxHp) * 4) return;  // too heavy
    // Keeps a pull from dragging the target into or past the caster. If `bodyWidth` were 1 and
    // they stood 3 apart, a pull of -5 would become -2; closer than `bodyWidth` it becomes 0.
    // Pushes with a positive distance aren't changed.
    distance = std::max(distance, std::min(bodyWidth - Distance(caster.place.at, target.place.at), 0.0f));
    if (distance == 0) return;
    const Vec2 at = target.place.at;
    const Vec2 to = FindLanding(*target.map, at, at + Direction(YawTo(caster.place.at, at)) * distance);
    QEND::MsgData_sKnockBack push;
    push.CasterID = caster.id;
    push.TargetID = target.id;
    push.MotionSpeed = engine::ToInt(std::ceil(std::abs(distance) / pushSeconds));
    push.MotionTime = ToMilliseconds(pushSeconds);
    push.PosX = to.x;
    push.PosY = to.y;
    // Without this it would walk on towards its old goal.
    target.goal.reset();
    target.place.at = to;
    SendToViewers(target, NetMsgDef::S_KNOCKBACK, push);
}

}  // namespace

// Finds the farthest free place on the straight way from `from` to `to`. It tries twentieths of
// the way from the far end, so over a distance of 5 it tests 5, then 4.75 and so on, and it stays
// at `from` if none will do.
Vec2 FindLanding(const Map& map, Vec2 from, Vec2 to) {
    const QEND::Grid* ground = map.walkGrid.get();
    constexpr int steps = 20;
    for (int step = steps; step > 0; --step) {
        const Vec2 at = from + (to - from) * (static_cast<float>(step) / steps);
        // The place itself has to be walkable and the way to it too, or somebody could be thrown
        // through a wall. A map without a grid counts as open ground.
        const bool isFree = !ground || (ground->GetNodeByPosition(at).canWalk && ground->CanWalkStraight(from, at));
        if (isFree && !IsBehindShutGate(map, at)) return at;
    }
    return from;
}

// The sign of `power` decides: below 0 it heals without a chance to miss, above 0 it goes through
// hit chance, critical blows, defence and guards, and at 0 only the buff and the push take effect.
void Hit(World& world, Entity& caster, Entity& target, const SkillData& skill) {
    const FightRules& rules = world.data.fight;
    double damage = skill.power * caster.Get(QEND::eaAtk) * caster.damageShare;
    // A random value of 0.5 leaves the damage as it is, 0 takes `damageSpread` off and 1 adds it.
    damage *= 1 + rules.damageSpread * (2 * world.random.Value() - 1);
    if (skill.power < 0) {
        // Healing is negative, so `floor` rounds it in the target's favour: -12.3 becomes -13.
        damage = std::floor(damage);
        SendHit(caster, skill.id, target, 0, QEND::DDT_NORMAL, damage);
        ApplyDamage(world, target, caster, skill.id, damage);
    } else if (skill.power > 0) {
        // With a `hitChance` of 0.9 and 0.005 per point, 30 points more dodge than hit leave 0.75.
        double chance =
            rules.hitChance + (caster.Get(QEND::eaHit) - target.Get(QEND::eaDodge)) * rules.hitChancePerPoint;
        // A miss returns here, so it brings neither the buff nor the push. The same holds for
        // immunity below.
        if (world.random.Fraction() > chance) return SendHit(caster, skill.id, target, QEND::MISS, QEND::DDT_MISS, 0);
        bool critical = world.random.Fraction() < caster.Get(QEND::eaCri) * rules.critChancePerPoint;
        // A defence equal to `halvingDefence` halves the damage, and one three times as large
        // leaves a quarter. It never reaches 0 this way.
        damage *=
            (critical ? rules.critFactor : 1) * rules.halvingDefence / (rules.halvingDefence + target.Get(QEND::eaDef));
        // Guards multiply: two of 0.5 let a quarter through, and a single one of 1 makes immune.
        for (const Buff& buff : target.buffs) damage *= 1 - buff.data->guards;
        if (damage <= 0) return SendHit(caster, skill.id, target, QEND::IMMUNITY, QEND::DDT_IMMUNE, 0);
        // A blow that lands takes at least 1, however strong the defence.
        damage = std::max(std::floor(damage), 1.0);
        int32_t flags = (critical ? QEND::CRIT : 0) | (damage >= target.Get(QEND::eaHp) ? QEND::KILL : 0);
        SendHit(caster, skill.id, target, flags, critical ? QEND::DDT_DOUBLE : QEND::DDT_NORMAL, damage);
        ApplyDamage(world, target, caster, skill.id, damage);
    }
    AddBuff(world, target, skill.buff, caster);
    if (skill.pushDistance != 0 && !target.dead) Push(caster, target, skill.pushDistance);
}

// --- Buffs

bool HasBuffEffect(const Entity& entity, bool BuffData::*effect) {
    return std::ranges::any_of(entity.buffs, [&](const Buff& buff) { return buff.data->*effect; });
}

// Works the speed out from `baseSpeed` each time: a factor of 0 couldn't be divided out again.
void UpdateSpeed(Entity& entity) {
    // With a base of 6 and factors of 0.5 and 0 the speed is 0; when the second buff ends, it
    // becomes 3.
    double speed = entity.baseSpeed;
    for (const Buff& buff : entity.buffs) speed *= buff.data->speedFactor;
    SetAttributes(entity, {{QEND::eaSpeed, speed}});
}

void AddBuff(World& world, Entity& target, int32_t buffId, const Entity& caster) {
    const BuffData* buff = engine::Find(world.data.buffs, buffId);
    if (!buff || target.dead) return;
    const BuffData& data = *buff;
    // Without this limit, several monsters could keep a player from ever doing anything.
    if (target.kind == QEND::EnEntType_Player && (data.stuns || data.silences)) {
        // Drops the whole buff, with whatever else it would do. The time runs from the start of
        // the last accepted stun or silence, not from its end.
        if (world.now < target.stunImmuneUntil) return;
        target.stunImmuneUntil = world.now + world.data.fight.stunImmunitySeconds;
        Dismount(target);
    }
    // A new transformation takes the place of the earlier one, and a buff that the target already has begins anew.
    if (data.transformationId) EndTransformation(target);
    // Goes through `EndBuff` so that the old buff's message is sent and its effect on the speed is
    // undone before the new one starts.
    if (auto existing = std::ranges::find(target.buffs, buffId, &Buff::configId); existing != target.buffs.end())
        EndBuff(target, static_cast<size_t>(existing - target.buffs.begin()));
    // The current speed is the base only while no buff alters it. This must come before the new
    // buff is added, and after an earlier one of its kind has ended.
    if (std::ranges::all_of(target.buffs, [](const Buff& buff) { return buff.data->speedFactor == 1; }))
        target.baseSpeed = target.Get(QEND::eaSpeed);
    // The first damage falls due after one second, not at once.
    target.buffs.push_back({world.nextObjectId++, buffId, &data, caster.id, world.now + data.seconds, world.now + 1});
    QEND::MsgData_sAddBuffer add;
    add.TargetID = target.id;
    add.BufferInstanceID = target.buffs.back().id;
    add.BufferTemplateID = buffId;
    add.Life = ToMilliseconds(data.seconds);
    add.CasterID = caster.id;
    SendToViewers(target, NetMsgDef::S_ADDBUFF, add);
    if ((data.stuns || data.roots) && target.goal) StopAt(target, target.place.at);
    if (data.stuns) {
        BreakCast(target);
        SendState(target, QEND::UNIT_BIT_STUN, true);
    }
    if (data.hides) SendState(target, QEND::UNIT_BIT_STEALTH, true);
    if (data.transformationId) SendTransformation(world, target);
    if (data.speedFactor != 1) UpdateSpeed(target);
}

void GiveBuff(World& world, Entity& entity, int32_t buffId) { AddBuff(world, entity, buffId, entity); }

void EndBuff(Entity& entity, size_t index) {
    // A copy, as the erasure destroys the original while its data is still needed below.
    const Buff buff = entity.buffs[index];
    entity.buffs.erase(entity.buffs.begin() + static_cast<ptrdiff_t>(index));
    QEND::MsgData_sDelBuffer end;
    end.TargetID = entity.id;
    end.BufferInstanceID = buff.id;
    end.BufferTemplateID = buff.configId;
    SendToViewers(entity, NetMsgDef::S_DELBUFF, end);
    // Asked after the erasure, so it looks at the remaining buffs only: two stuns that overlap end
    // the state with the later one.
    if (buff.data->stuns && !IsStunned(entity)) SendState(entity, QEND::UNIT_BIT_STUN, false);
    if (buff.data->hides && !HasStealth(entity)) SendState(entity, QEND::UNIT_BIT_STEALTH, false);
    if (buff.data->transformationId) SendTransformationEnd(entity);
    if (buff.data->speedFactor != 1) UpdateSpeed(entity);
}

void EndTransformation(Entity& entity) {
    // Goes backwards because `EndBuff` moves up only the entries behind the one it erases, and
    // those have been looked at.
    for (size_t i = entity.buffs.size(); i-- > 0;) {
        if (entity.buffs[i].data->transformationId != 0) EndBuff(entity, i);
    }
}

void UpdateBuffs(World& world, Entity& entity) {
    // Not by iterators: a blow may end other buffs, such as a second life.
    for (size_t i = 0; i < entity.buffs.size(); ++i) {
        Buff& buff = entity.buffs[i];
        if (buff.data->hurts == 0 || world.now < buff.nextDamageAt) continue;
        // Counts on from the due time and not from now, so late steps don't shift the rhythm. It
        // comes before the next test, so damage due on the way to a map is dropped and not saved
        // up.
        buff.nextDamageAt += 1;
        if (!CanBeHurt(entity)) continue;  // he is on his way to a map
        Entity* caster = FindEntity(*entity.map, buff.caster);
        // If the caster is no longer on this map, the entity stands in for him, and its own attack
        // sets the damage.
        if (!caster) caster = &entity;
        double damage = std::floor(buff.data->hurts * caster->Get(QEND::eaAtk));
        SendHit(*caster, 0, entity, 0, QEND::DDT_NORMAL, damage);
        ApplyDamage(world, entity, *caster, 0, damage);
        // Death has ended all buffs, so nothing is left to do.
        if (entity.dead) return;
    }
    // Comes after the damage, so a buff of 3 seconds still hurts at the third second before it
    // ends.
    for (size_t i = entity.buffs.size(); i-- > 0;) {
        if (world.now >= entity.buffs[i].endsAt) EndBuff(entity, i);
    }
}

// --- Getting well

void SetAttributes(Entity& entity, const Attributes& changed) {
    // Stored first, then sent. Viewers get only the attributes that changed.
    for (auto [type, value] : changed) entity.attributes[type] = value;
    SendToViewers(entity, NetMsgDef::S_ROLEATTRINFO, AttributesMessage(entity, changed));
}

void EndFightAndHeal(World& world, Role& role) {
    if (role.dead || world.now - role.foughtAt < world.data.fight.fightSeconds) return;
    // Stands before the test of his health, so that the fight also ends for a player who wasn't
    // hurt.
    SetFightsPlayers(role, false);
    const double hp = role.Get(QEND::eaHp), maxHp = role.Get(QEND::eaMaxHp);
    if (hp >= maxHp) return;
    SetAttributes(role, {{QEND::eaHp, std::min(maxHp, hp + std::ceil(maxHp * world.data.fight.recoveryPerSecond))}});
    // Leaves one second of the waiting time. With `fightSeconds` at 10 and now at 100 this gives
    // 91, so the test above passes again at 101.
    role.foughtAt = world.now - world.data.fight.fightSeconds + 1;  // the next part follows in a second
}

void ReviveRole(World& world, Role& role) {
    // Has to come before `AddBuff` below, which does nothing for the dead.
    role.dead = false;
    // Counts as a fight, so healing by itself begins only after the full waiting time.
    role.foughtAt = world.now;
    QEND::MsgData_sRevive revival;
    revival.RoleID = role.id;
    revival.PosX = role.place.at.x;
    revival.PosY = role.place.at.y;
    SendToViewers(role, NetMsgDef::S_REVIVE, revival);
    // On his way to a map he sees nothing, but he must not lie dead there.
    if (role.client && !role.hasLoadedMap) role.client->Send(NetMsgDef::S_REVIVE, revival);
    SetAttributes(role, {{QEND::eaHp, role.Get(QEND::eaMaxHp)}});
    AddBuff(world, role, world.data.fight.revivalBuff, role);
}

}  // namespace sample
