/*
 * Takes a skill from the player's request to its last hit, and brings fallen players back to life.
 * `CastSkill` checks a request and calls `StartCast`, which stores the cast in the caster;
 * `UpdateCastAndBuffs` then carries it on step by step as its hits fall due. Hits that need longer
 * go into the map's `pendingHits`, from which `ApplyDueHits` lands them, even when the cast itself
 * has ended by then. A hit can end the cast from which it comes, so `caster.cast` has to be
 * checked again after each.
 */
#include "server/Fight.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/Growth.h"
#include "server/Hits.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

// Seconds that a cast may come early, as messages take longer at one time than at another.
constexpr double earlyCastTolerance = 0.25;
constexpr float stepBackDistance = 3.5f;
constexpr double leapSeconds = 0.3;     // between two leaps of a lightning, as the game shows them
constexpr int32_t reviveOnTheSpot = 2;  // ReviveType: for money; all others go back to where the map begins
constexpr double reviveOnTheSpotPrice = 5;

// `M` has to be a message with the fields `CasterID` and `SkillID`: here the end and the
// interruption of a cast.
template <class M>
void SendCastPhase(const Entity& caster, QEND::MsgId<M> message, const SkillData& skill) {
    M phase;
    phase.CasterID = caster.id;
    phase.SkillID = skill.id;
    SendToViewers(caster, message, phase);
}

void SendCastStart(const Entity& caster, const Cast& cast) {
    if (cast.skill->prepares > 0) {
        QEND::MsgData_sCastPrepBegan prepare;
        prepare.CasterID = caster.id;
        prepare.SkillID = cast.skill->id;
        prepare.PrepTime = ToMilliseconds(cast.skill->prepares);
        prepare.TargetID = cast.target;
        // This message takes coordinates as they are, the one below in thousandths: an aim at x =
        // 12 goes out as 12 here and as 12000 there.
        prepare.PosX = cast.aim.x;
        prepare.PosY = cast.aim.y;
        SendToViewers(caster, NetMsgDef::S_CASTPREPBEGAN, prepare);
    }
    // The game shows the preparation as a part of the cast.
    QEND::MsgData_sCastBegan begin;
    begin.CasterID = caster.id;
    begin.SkillID = cast.skill->id;
    begin.TargetID = cast.target;
    begin.PosX = ToThousandths(cast.aim.x);
    begin.PosY = ToThousandths(cast.aim.y);
    begin.CasterPosX = ToThousandths(caster.place.at.x);
    begin.CasterPosY = ToThousandths(caster.place.at.y);
    SendToViewers(caster, NetMsgDef::S_CASTBEGIN, begin);
}

void StartCooldown(World& world, Entity& caster, const SkillData& skill) {
    // A cast may come a little early (`earlyCastTolerance`). The next cooldown then counts from when the skill would
    // have been ready.
    auto start = [&](int32_t key, double seconds) {
        double& readyAt = caster.readyAt[key];
        // A new key starts at 0, so that `world.now` counts. Example: a skill with a cooldown of 5
        // is ready at 10.0 and cast at 9.9. It is ready again at max(10.0, 9.9) + 5 = 15.0, so
        // casting early again and again gains nothing.
        readyAt = std::max(readyAt, world.now) + seconds;
    };
    start(skill.id, skill.cooldown);
    // Groups share the map with the skills, under the negative of their number, so that group 7
    // doesn't touch the cooldown of skill 7. Group 0 means none.
    if (skill.group) start(-skill.group, skill.groupCooldown);
    const Role* role = AsRole(caster);
    if (!role || !role->client) return;
    QEND::MsgData_sCooldown cooldown;
    cooldown.CasterID = caster.id;
    cooldown.SkillID = skill.id;
    cooldown.CD = ToMilliseconds(skill.cooldown);
    cooldown.GroupID = skill.group;
    cooldown.GroupCD = ToMilliseconds(skill.groupCooldown);
    role->client->Send(NetMsgDef::S_MAGICCOOLDOW, cooldown);
}

void Dash(const World& world, Entity& caster, const Cast& cast) {
    // Until his game has taken over the server's correction, it still leaps from the old place: such a leap doesn't
    // move him.
    Role* role = AsRole(caster);
    if (role && world.now < role->correctionPendingUntil) return;
    Vec2 offset = cast.aim - caster.place.at;
    float length = std::hypot(offset.x, offset.y);
    // So short a leap has no usable direction, and a length of 0 would divide by zero below.
    if (length < 0.1f) return;
    // With a `dashDistance` of 6, an aim 10 away gives the factor 0.6, and he lands 6 ahead. An
    // aim 4 away gives the factor 1, and he lands right on it.
    Vec2 landing = caster.place.at + offset * (std::min(length, cast.skill->dashDistance) / length);
    // The leap is dropped as a whole, not shortened up to the gate. The cast itself goes on.
    if (IsBehindShutGate(*caster.map, landing)) return;
    QEND::MsgData_sCastMoveEffect move;
    move.caseterID = caster.id;
    move.targetID = cast.target;
    move.skillID = cast.skill->id;
    move.moveTime = ToMilliseconds(pushSeconds);
    move.posX = landing.x;
    move.posY = landing.y;
    // He must not walk on to a goal that he had before the leap.
    caster.goal.reset();
    caster.place.at = landing;
    if (role) {
        role->reportedPlace = landing;
        role->allowedDistance += bodyWidth;  // its game finds its own way there
    }
    SendToViewers(caster, NetMsgDef::S_MOVE_EFFECT, move);
}

// Moves the enemies that a skill takes along. The caster's game has shown that already, all others see them run.
void DisplaceEnemies(const Entity& caster, const PendingHit& hit) {
    const DisplacementData& displacement = hit.skill->displacement;
    // Counts from the place and facing at the start of the cast, which `StartCast` put into the
    // hit: wherever the caster has gone since, the area stays.
    const Vec2 from = hit.from, ahead = Direction(hit.facing), centre = from + ahead * displacement.distance;
    for (Thing& thing : caster.map->things) {
        if (!CanBeHurt(thing) || !IsHostileTo(caster, thing)) continue;
        const Vec2 at = thing.place.at, offset = at - from;
        // Splits the offset into a part along the facing and the rest beside it. Example: the
        // caster stood at (0, 0) and faced along x, an enemy stands at (3, 1): `distanceAhead` is
        // 3 and `aside` is (0, 1).
        const float distanceAhead = offset.x * ahead.x + offset.y * ahead.y;
        const Vec2 aside = offset - ahead * distanceAhead;
        if (displacement.way == Displacement::Along) {
            // A strip ahead of the caster that reaches `size` to each side. Those in it are sent
            // to its far end and keep their distance from its middle line: with a distance of 8,
            // the enemy from the example heads for (8, 1).
            if (distanceAhead >= 0 && distanceAhead < displacement.distance &&
                std::hypot(aside.x, aside.y) <= displacement.size)
                StopAt(thing, FindLanding(*caster.map, at, centre + aside));
        } else if (Distance(centre, at) <= displacement.size + 1) {
            // `Together` draws them to the centre. Otherwise they pass to the opposite side of the
            // caster, from (3, 1) to (-3, -1).
            StopAt(thing,
                   FindLanding(*caster.map, at, displacement.way == Displacement::Together ? centre : from - offset));
        }
    }
}

// Lands one hit of the present cast on each of its targets, or queues it where it needs time to
// arrive.
void ApplyCastHit(World& world, Entity& caster) {
    const SkillData& skill = *caster.cast->skill;
    // Moves on for chains alone. Example with three targets at 10.0: the first is hit at once, the
    // others are queued for 10.3 and 10.6.
    double landsAt = world.now;
    for (Entity* target : TargetsOf(caster, *caster.cast)) {
        if (skill.projectileSpeed > 0) {
            // At a distance of 12 and a speed of 20, the projectile arrives 0.6 seconds from now.
            // `ApplyDueHits` then asks again whether the target can be hit.
            const double arrivesAt = world.now + Distance(caster.place.at, target->place.at) / skill.projectileSpeed;
            caster.map->pendingHits.push_back({arrivesAt, caster.id, target->id, &skill});
            continue;
        }
        if (landsAt > world.now) {
            caster.map->pendingHits.push_back({landsAt, caster.id, target->id, &skill});
            landsAt += leapSeconds;
            continue;
        }
        if (skill.area == Area::Chain) landsAt += leapSeconds;
        Hit(world, caster, *target, skill);
        if (!caster.cast) return;  // the hit has ended the cast
    }
}

// Another cast replaces this one: the hits that it still has land all the same, unless it was still being prepared.
void QueueRemainingHits(const World& world, Entity& caster) {
    const Cast& cast = *caster.cast;
    const SkillData& skill = *cast.skill;
    if (world.now < cast.castAt || cast.landedHits == skill.hits.size()) return;
    // He may have turned to his next target by now.
    const float currentFacing = std::exchange(caster.place.facing, cast.facing);
    // The targets are chosen now, once for all the hits that remain.
    for (const Entity* target : TargetsOf(caster, cast)) {
        const double travelSeconds =
            skill.projectileSpeed > 0 ? Distance(caster.place.at, target->place.at) / skill.projectileSpeed : 0;
        // Example: `castAt` is 10.0, the hits come at 0.2, 0.5 and 0.9, and one has landed. The
        // others are queued for 10.5 and 10.9, plus the time that a projectile travels.
        for (size_t hit = cast.landedHits; hit < skill.hits.size(); ++hit)
            caster.map->pendingHits.push_back(
                {cast.castAt + skill.hits[hit] + travelSeconds, caster.id, target->id, &skill});
    }
    // The facing of the cast was needed for `TargetsOf` alone.
    caster.place.facing = currentFacing;
}

void ContinueCast(World& world, Entity& caster) {
    const SkillData& skill = *caster.cast->skill;
    // The times of a skill count from the end of its preparation, so this is negative while he
    // still prepares, and nothing happens yet.
    const double time = world.now - caster.cast->castAt;
    if (time < 0) return;
    if (caster.cast->landedHits == 0 && skill.prepares > 0) {
        QEND::MsgData_sCastPrepEnd ready;
        ready.CasterID = caster.id;
        ready.SkillID = skill.id;
        ready.IsEnd = 1;
        SendToViewers(caster, NetMsgDef::S_CASTPREPENDED, ready);
    }
    // `std::exchange` has to stay last in the condition: the flag is then set when the time has
    // come and not before, and he lands a single time.
    if (skill.falls > 0 && time >= skill.falls && !std::exchange(caster.cast->hasLanded, true)) {
        // The caster's game puts him there by itself.
        if (const Entity* target = FindEntity(*caster.map, caster.cast->target))
            caster.place.at = caster.cast->aim = target->place.at;
    }
    // A long step may have to catch up: with hits at 0.2 and 0.4 and `time` at 0.5, both land now.
    // Each round looks at `caster.cast` first, because the hit before may have ended the cast.
    while (caster.cast && caster.cast->landedHits < skill.hits.size() && time >= skill.hits[caster.cast->landedHits]) {
        ++caster.cast->landedHits;
        ApplyCastHit(world, caster);
    }
    if (!caster.cast || time < skill.castSeconds) return;
    // He steps back: he would cover the target on whom he stands.
    const Vec2 place = caster.place.at, castPlace = caster.cast->from;
    // Between two equal places there is no direction in which to step. Otherwise he makes for a
    // point 3.5 away, towards where he began the cast.
    if (caster.cast->hasLanded && place != castPlace)
        StopAt(caster, FindLanding(*caster.map, place, place + Direction(YawTo(place, castPlace)) * stepBackDistance));
    // `skill` refers to the skill's data and not into the cast, so it can still be used after
    // this.
    caster.cast.reset();
    SendCastPhase(caster, NetMsgDef::S_CASTEND, skill);
}

// Returns whether anybody is near whom the skill may hit. He need not stand in its area yet: he may be on his way
// there.
bool IsAnyTargetNear(Entity& caster, const SkillData& skill) {
    // An aimed area may lie at the end of the reach and extend from there: a reach of 10 and a
    // size of 4 give 14. For other areas the larger of the two counts, here 10.
    const float maxDistance = skill.area == Area::Aim ? skill.reach + skill.size : std::max(skill.reach, skill.size);
    const auto isTarget = [&](const Entity& entity) {
        return CanTarget(skill, caster, entity) &&
               Distance(entity.place.at, caster.place.at) <= maxDistance + bodyWidth;
    };
    return std::ranges::any_of(caster.map->things, isTarget) ||
           std::ranges::any_of(caster.map->roles, [&](const Role* role) { return isTarget(*role); });
}

}  // namespace

bool HasCooledDown(const World& world, const Entity& caster, const SkillData& skill) {
    // A skill that is ready at 15.0 may be cast from 14.75 on.
    auto isReady = [&](int32_t key) { return world.now >= engine::Lookup(caster.readyAt, key) - earlyCastTolerance; };
    return isReady(skill.id) && (!skill.group || isReady(-skill.group));
}

// Checks first and commits afterwards: once the cooldown has started, nothing refuses the cast any
// more, so a refused one costs no cooldown. The caller provides the skill with its target or aim;
// time, place and facing are filled in here.
CastResult StartCast(World& world, Entity& caster, Cast cast) {
    const SkillData& skill = *cast.skill;
    // Skills with power but without a group count as plain attacks. Being disarmed stops these
    // alone.
    const bool isPlainAttack = !skill.group && skill.power > 0;
    if (caster.dead || IsStunned(caster) || HasBuffEffect(caster, &BuffData::silences) ||
        (isPlainAttack && HasBuffEffect(caster, &BuffData::disarms)))
        return CAST_NOT_NOW;
    if (!HasCooledDown(world, caster, skill)) return CAST_NOT_READY;
    // A skill for a single target needs one. For others it is optional, but if one is named, it
    // has to be there and within reach.
    if (cast.target || skill.area == Area::Target) {
        const Entity* target = FindEntity(*caster.map, cast.target);
        if (!target || !CanBeHurt(*target)) return CAST_NO_TARGET;
        if (Distance(target->place.at, caster.place.at) > skill.reach + bodyWidth) return CAST_TOO_FAR;
        // Towards himself there is no direction to turn to.
        if (target != &caster) caster.place.facing = YawTo(caster.place.at, target->place.at);
    }
    if (skill.area == Area::Aim && Distance(cast.aim, caster.place.at) > skill.reach + bodyWidth) return CAST_TOO_FAR;
    // An attack on nobody is refused, so that it doesn't cool down. One with a leap may be meant to get him somewhere.
    if (skill.power > 0 && skill.dashDistance == 0 && !IsAnyTargetNear(caster, skill)) return CAST_NO_TARGET;

    // Example: cast at 10.0 with a preparation of 1.5, `castAt` is 11.5, and a hit at 0.2 lands at
    // 11.7.
    cast.castAt = world.now + skill.prepares;
    // Noted before `Dash` moves him: the displacement, the hits that outlast the cast and the step
    // back at its end go by these two.
    cast.from = caster.place.at;
    cast.facing = caster.place.facing;
    StartCooldown(world, caster, skill);
    // Such a skill runs beside the present cast and doesn't replace it. Its one hit is queued, for
    // which `hits` must not be empty.
    if (skill.isMagicKeySkill) {
        caster.map->pendingHits.push_back({world.now + skill.hits.front(), caster.id, cast.target, &skill});
        return CAST_OK;
    }
    SendCastStart(caster, cast);
    // A cast ends the buffs that hide the caster.
    for (size_t i = caster.buffs.size(); i-- > 0;) {
        // The loop runs backwards, so that a buff that leaves the list doesn't shift those still
        // to be looked at.
        if (caster.buffs[i].data->hides) EndBuff(caster, i);
    }
    // Has to happen before the new cast overwrites the old one.
    if (caster.cast) QueueRemainingHits(world, caster);
    // Queued with target 0, by which `ApplyDueHits` and `ClearCast` tell a displacement from a hit
    // on somebody.
    if (skill.displacement.way != Displacement::None)
        caster.map->pendingHits.push_back(
            {cast.castAt + skill.displacement.at, caster.id, 0, &skill, cast.from, cast.facing});
    // `cast` is given away here: the lines below have to use `caster.cast`.
    caster.cast = std::move(cast);
    if (skill.dashDistance > 0) Dash(world, caster, *caster.cast);
    AddBuff(world, caster, skill.ownBuff, caster);
    if (skill.helper) SummonHelpers(world, caster, skill);
    return CAST_OK;
}

void ClearCast(Entity& caster) {
    if (!caster.cast) return;
    // Needed below, when the cast is already gone.
    const SkillData* skill = caster.cast->skill;
    caster.cast.reset();
    std::erase_if(caster.map->pendingHits,
                  [&](const PendingHit& hit) { return hit.caster == caster.id && hit.skill == skill && !hit.target; });
}

// Those who see the caster get the interruption first and then the end of the cast.
void BreakCast(Entity& caster) {
    if (!caster.cast) return;
    const SkillData& skill = *caster.cast->skill;
    ClearCast(caster);
    SendCastPhase(caster, NetMsgDef::S_INTERRUPTCAST, skill);
    SendCastPhase(caster, NetMsgDef::S_CASTEND, skill);
}

void UpdateCastAndBuffs(World& world, Entity& entity) {
    if (entity.dead || !entity.map) return;
    UpdateBuffs(world, entity);
    // A buff may have killed him just now, and the dead don't go on casting.
    if (entity.dead) return;
    if (entity.cast) ContinueCast(world, entity);
}

void ApplyDueHits(World& world, Map& map) {
    // Hits that are due in the same step land in the order in which they were queued, not in that
    // of their times. After an erase `i` stays where it is, as the next hit moves up into its
    // place.
    for (size_t i = 0; i < map.pendingHits.size();) {
        // A copy, since the entry is erased before the hit lands, and landing it may change the
        // list.
        const PendingHit hit = map.pendingHits[i];
        if (world.now < hit.at) {
            ++i;
            continue;
        }
        map.pendingHits.erase(map.pendingHits.begin() + static_cast<ptrdiff_t>(i));
        Entity *caster = FindEntity(map, hit.caster), *target = FindEntity(map, hit.target);
        // The blows of a fallen caster end with him, but his projectiles still hit.
        if (!caster || (caster->dead && hit.skill->projectileSpeed == 0)) continue;
        if (!hit.target && hit.skill->displacement.way != Displacement::None) DisplaceEnemies(*caster, hit);
        // Asked again here, as much may have changed since the hit was queued.
        if (target && CanTarget(*hit.skill, *caster, *target)) Hit(world, *caster, *target, *hit.skill);
    }
}

void CastSkill(World& world, Client& client, const QEND::MsgData_cCastMagic& request) {
    Role& role = *client.role;
    // Stays like this for an unknown id, for a skill that he doesn't know and for one that
    // requires another form.
    CastResult result = CAST_NOT_LEARNED;
    const SkillData* skill = engine::Find(world.data.skills, request.SkillID);
    if (!role.hasLoadedMap) {
        result = CAST_NOT_NOW;
    } else if (skill && KnowsSkill(world, role, *skill) &&
               (!skill->requiredForm || skill->requiredForm == TransformationIdOf(role))) {
        Cast cast{.skill = skill,
                  .target = request.TargetID,
                  .targets = {request.TargetList.begin(), request.TargetList.end()},
                  .aim = {static_cast<float>(request.PosX), static_cast<float>(request.PosY)}};
        // The attempt is enough to end the time in which monsters spare him, even if the cast is
        // refused below.
        role.justReturned = false;
        // Comes before `StartCast`, which measures all distances from his place.
        if (!role.dead) AcceptOrCorrectPlace(world, role, {request.SelfPosX, request.SelfPosY});
        // The facing that his game sends counts unless `StartCast` turns him to a target.
        role.place.facing = engine::ToDegrees(request.Dir);
        result = StartCast(world, role, std::move(cast));
    }
    if (result == CAST_OK) return;
    QEND::MsgData_sCastMagic refusal;
    refusal.SkillID = request.SkillID;
    refusal.ResultCode = result;
    client.Send(NetMsgDef::S_CASTSKILL_FAILD, refusal);
}

void BreakSkill(World&, Client& client, const QEND::MsgData_cInterruptCast& request) {
    // The id has to match, so that a message that comes late doesn't break a cast of another skill
    // that has followed.
    if (client.role->cast && client.role->cast->skill->id == request.SkillID) BreakCast(*client.role);
}

void Revive(World& world, Client& client, const QEND::MsgData_cRevive& request) {
    Role& role = *client.role;
    const bool isOnTheSpot = request.ReviveType == reviveOnTheSpot;
    const auto refuse = [&](int32_t reason) {
        QEND::MsgData_sRevive refusal;
        refusal.RoleID = role.id;
        refusal.ReviveType = request.ReviveType;
        refusal.Result = reason;
        client.Send(NetMsgDef::S_REVIVE, refusal);
    };
    if (!role.dead || !role.hasLoadedMap) return refuse(QEND::REVIVE_NOT_NOW);
    // Checked before anything is taken: with exactly 5 he can pay, and is left with 0.
    if (isOnTheSpot && role.Get(QEND::eaUnbindMoney) < reviveOnTheSpotPrice) return refuse(QEND::REVIVE_TOO_POOR);
    if (isOnTheSpot)
        AddPrivateAttributes(role, {{QEND::eaUnbindMoney, -reviveOnTheSpotPrice}});
    else
        PlaceRole(world, role, FreePlaceAtOrBeside(role, role.map->data->start, *role.map).at);
    // Comes after he has been placed, so that he rises there and not where he fell.
    ReviveRole(world, role);
}

// The role must have a client.
void SendSkillCooldowns(const World& world, const Role& role) {
    QEND::MsgData_sSkillCDList list;
    for (auto [skill, at] : role.readyAt) {
        // Negative keys are groups, see `StartCooldown`.
        if (skill < 0 || at <= world.now) continue;
        auto entry = engine::New<QEND::MsgData_sSkillCDListVO>();
        entry->skillID = skill;
        // What is left and not the full length: ready at 15.0 and now 12.0 gives 3000.
        entry->cdTime = ToMilliseconds(at - world.now);
        list.items.push_back(std::move(entry));
    }
    list.count = static_cast<uint32_t>(list.items.size());
    role.client->Send(NetMsgDef::S_SKILL_CDLIST, list);
}

void SendSkills(const World& world, const Role& role) {
    if (!role.client) return;
    QEND::MsgData_sSkillListResult list;
    for (const auto& [id, skill] : world.data.skills) {
        // Follow-ups and magic key skills stay out of the list even if he knows them.
        if (skill.isFollowUp || skill.isMagicKeySkill || !KnowsSkill(world, role, skill)) continue;
        auto entry = engine::New<QEND::MsgData_sSkillInfo>();
        entry->ID = id;
        list.Skills.push_back(std::move(entry));
    }
    list.Count = static_cast<uint32_t>(list.Skills.size());
    role.client->Send(NetMsgDef::S_SKILL_LIST_RESULT, list);
}

}  // namespace sample
