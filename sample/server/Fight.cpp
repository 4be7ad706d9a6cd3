#include "server/Fight.h"

#include <algorithm>
#include <cmath>

#include "data/PlayerData.h"
#include "net/NetMsgDef.h"
#include "server/Activities.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Friends.h"
#include "server/Growth.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Vec2;
using QEND::NetMsgDef;

// Bits of a hit's flags, and the kinds in which it is shown.
enum HitFlag : int32_t { HIT_MISS = 1, HIT_CRIT = 2, HIT_KILL = 8, HIT_IMMUNE = 16, HIT_PUSH = 32 };
enum HitKind : int32_t { HIT_NORMAL = 1, HIT_DOUBLE = 2, HIT_NONE = 3, HIT_MISSED = 4 };
// Numbers of state bits.
enum StateBit : int8_t { STATE_HIDDEN = 5, STATE_STUNNED = 10, STATE_FIGHTS_PLAYERS = 22 };

constexpr double jitter = 0.25;  // seconds by which a line may be quicker than it was a moment ago
// What a player's blow reaches at its side, it reaches: his game and the server never quite agree on places. A monster
// hits what its warning covers, so that one can step out of it.
constexpr float bodyWidth = 1.5f, besideFan = 10;
constexpr double pushTime = 0.3;  // seconds
constexpr double staggerTime = 1;
constexpr float stepsBack = 3.5f;
constexpr double leapTime = 0.3;  // between two leaps of a lightning, as the game shows them
constexpr int32_t onTheSpot = 2;  // ReviveType: for money; all others go back to where the map begins
constexpr double spotPrice = 5;

int32_t Milliseconds(double seconds) { return engine::ToInt(seconds * 1000); }

Vec2 Direction(float yaw) {
    float angle = engine::ToRadians(yaw);
    return {std::sin(angle), std::cos(angle)};
}

void TellState(const Being& being, StateBit bit, bool set) {
    QEND::MsgData_sStateChanged state;
    state.RoleID = being.id;
    state.State = bit;
    state.IsSet = set;
    Tell(being, NetMsgDef::S_STATECHANGED, state);
}

// --- Targets

bool IsInArea(const SkillData& skill, const Being& caster, const Cast& cast, Vec2 at) {
    const Vec2 from = caster.place.at;
    const float distance = Distance(from, at);
    const bool ofMonster = caster.kind == QEND::EnEntType_Monster && !caster.owner;
    const float body = ofMonster ? 0 : bodyWidth;
    switch (skill.area) {
        case Area::Aim:
            return Distance(cast.aim, at) <= skill.size + body;
        case Area::Fan: {
            float turn = std::remainder(YawTo(from, at) - caster.place.facing, 360.0f);
            return distance <= body ||
                   (distance <= skill.size + body && std::abs(turn) <= skill.angle / 2 + (ofMonster ? 0 : besideFan));
        }
        case Area::Line: {
            Vec2 ahead = Direction(caster.place.facing), way = at - cast.from;  // he may have dashed along it
            float along = way.x * ahead.x + way.y * ahead.y, aside = std::abs(way.x * ahead.y - way.y * ahead.x);
            return along >= -body && along <= skill.angle + body && aside <= skill.size / 2 + body;
        }
        default:
            return distance <= skill.size + body;
    }
}

template <class F>
void ForEachFighter(Map& map, F&& each) {
    for (Thing& thing : map.things) {
        if (CanBeHurt(thing)) each(thing);
    }
    for (Role* role : map.roles) {
        if (CanBeHurt(*role)) each(*role);
    }
}

void SortByDistance(std::vector<Being*>& beings, Vec2 from) {
    std::ranges::sort(beings, {}, [&](const Being* being) { return Distance(being->place.at, from); });
}

// Each link of a chain reaches from the one before.
std::vector<Being*> Chain(std::vector<Being*> near, Vec2 from, const SkillData& skill) {
    SortByDistance(near, from);
    std::vector<Being*> chain;
    for (Being* next : near) {
        if (Distance(from, next->place.at) > skill.size + bodyWidth) continue;
        chain.push_back(next);
        from = next->place.at;
    }
    return chain;
}

std::vector<Being*> TargetsOf(Being& caster, const Cast& cast) {
    const SkillData& skill = *cast.skill;
    Map& map = *caster.map;
    std::vector<Being*> found;
    if (skill.area == Area::Caster) return {&caster};
    if (skill.area == Area::Target) {
        Being* target = FindBeing(map, cast.target);
        if (target && CanBeHurt(*target) && AreEnemies(map, caster, *target)) found.push_back(target);
        return found;
    }
    ForEachFighter(map, [&](Being& being) {
        bool wanted = skill.area == Area::Friends ? !AreEnemies(map, caster, being) : AreEnemies(map, caster, being);
        bool chosen = cast.targets.empty() || skill.area == Area::Friends ||
                      std::ranges::find(cast.targets, being.id) != cast.targets.end();
        if (wanted && (skill.area == Area::Chain || (chosen && IsInArea(skill, caster, cast, being.place.at))))
            found.push_back(&being);
    });
    if (skill.area == Area::Chain)
        found = Chain(std::move(found), caster.place.at, skill);
    else
        SortByDistance(found, skill.area == Area::Aim ? cast.aim : caster.place.at);
    if (found.size() > static_cast<size_t>(skill.most)) found.resize(static_cast<size_t>(skill.most));
    return found;
}

// --- Hits

void SendHit(const Being& caster, int32_t skill, const Being& target, int32_t flags, HitKind kind, double damage) {
    QEND::MsgData_sCastEffect hit;
    hit.CasterID = caster.id;
    hit.SkillID = skill;
    hit.TargetID = target.id;
    hit.Flags = flags;
    hit.DamagaType = kind;
    hit.Damage = damage;
    Tell(target, NetMsgDef::S_CASTEFFECT, hit);
}

std::string NameOf(const World& world, const Being& being) {
    if (being.kind == QEND::EnEntType_Player) return static_cast<const Role&>(being).name;
    const auto& thing = static_cast<const Thing&>(being);
    if (thing.data && !thing.data->name.empty()) return thing.data->name;
    auto monster = world.data.monsters.find(thing.config);
    return monster == world.data.monsters.end() ? "" : monster->second.name;
}

void Die(World& world, Being& being, Being& killer, int32_t skill) {
    being.dead = true;
    being.goal.reset();
    being.cast.reset();
    while (!being.buffs.empty()) EndBuff(being, being.buffs.size() - 1);
    QEND::MsgData_sObjDeadInfo death;
    death.ID = being.id;
    death.ObjectType = static_cast<int8_t>(being.kind);
    death.KillerID = killer.id;
    death.KillerName = NameOf(world, killer);
    death.KillerLevel = static_cast<int32_t>(killer.Get(QEND::eaLevel));
    death.KillerType = killer.kind;
    death.KillerSkillID = skill;
    Tell(being, NetMsgDef::S_OBJDEAD, death);
    RememberDefeat(world, being, killer);
    if (Thing* thing = AsThing(being))
        LeaveBody(world, *thing, killer);
    else
        static_cast<Role&>(being).fell = true;
}

// Two players at each other have no way out by teleport until it is over.
void SetFightsPlayers(Being& being, bool set) {
    if (being.kind != QEND::EnEntType_Player || static_cast<Role&>(being).fightsPlayers == set) return;
    static_cast<Role&>(being).fightsPlayers = set;
    TellState(being, STATE_FIGHTS_PLAYERS, set);
}

// What is left of a blow behind the shield, if there is one, and how that has changed.
double BehindShield(const World& world, Thing& thing, double damage, Attributes& changed) {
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

void Lose(World& world, Being& being, Being& caster, int32_t skill, double damage) {
    Attributes changed;
    const double told = damage;  // what the games reckon with
    if (Thing* thing = AsThing(being); thing && thing->monster && damage > 0)
        damage = BehindShield(world, *thing, damage, changed);
    const double left = std::clamp(being.Get(QEND::eaHp) - damage, 0.0, being.Get(QEND::eaMaxHp));
    changed[QEND::eaHp] = left;
    Show(being, changed);
    if (damage <= 0) return;
    being.foughtAt = caster.foughtAt = world.now;
    if (being.kind == QEND::EnEntType_Player && caster.kind == QEND::EnEntType_Player && &being != &caster) {
        SetFightsPlayers(being, true);
        SetFightsPlayers(caster, true);
    }
    if (Thing* thing = AsThing(being)) {
        if (!thing->prey) thing->prey = caster.id;
        CountHurt(world, *thing, caster, damage);
    }
    if (being.cast && world.now < being.cast->castAt) {
        being.cast->hurt += told;
        if (being.cast->skill->breaks > 0 && being.cast->hurt >= being.cast->skill->breaks) {
            BreakCast(being);
            being.staggersUntil = world.now + staggerTime;
        }
    }
    if (left > 0) return;
    auto life = std::ranges::find_if(being.buffs, [](const Buff& buff) { return buff.data->revives > 0; });
    if (life == being.buffs.end()) return Die(world, being, caster, skill);
    const double share = life->data->revives;
    EndBuff(being, static_cast<size_t>(life - being.buffs.begin()));
    Show(being, {{QEND::eaHp, std::ceil(being.Get(QEND::eaMaxHp) * share)}});
}

// Towards the caster when the distance is negative.
void Push(const Being& caster, Being& target, float distance) {
    const Thing* thing = AsThing(target);
    if (!thing || thing->Get(QEND::eaMaxHp) > caster.Get(QEND::eaMaxHp) * 4) return;  // too heavy
    distance = std::max(distance, std::min(bodyWidth - Distance(caster.place.at, target.place.at), 0.0f));
    if (distance == 0) return;
    Vec2 to = target.place.at + Direction(YawTo(caster.place.at, target.place.at)) * distance;
    QEND::MsgData_sKnockBack push;
    push.CasterID = caster.id;
    push.TargetID = target.id;
    push.MotionSpeed = engine::ToInt(std::ceil(std::abs(distance) / pushTime));
    push.MotionTime = Milliseconds(pushTime);
    push.PosX = to.x;
    push.PosY = to.y;
    target.goal.reset();
    target.place.at = to;
    Tell(target, NetMsgDef::S_KNOCKBACK, push);
}

void AddBuff(World& world, Being& target, int32_t config, const Being& caster) {
    const BuffData& data = world.data.buffs.at(config);
    if (target.dead) return;
    // The same one begins again.
    if (auto old = std::ranges::find(target.buffs, config, &Buff::config); old != target.buffs.end())
        EndBuff(target, static_cast<size_t>(old - target.buffs.begin()));
    target.buffs.push_back({world.nextThing++, config, &data, caster.id, world.now + data.seconds, world.now + 1});
    QEND::MsgData_sAddBuffer add;
    add.TargetID = target.id;
    add.BufferInstanceID = target.buffs.back().id;
    add.BufferTemplateID = config;
    add.Life = Milliseconds(data.seconds);
    add.CasterID = caster.id;
    Tell(target, NetMsgDef::S_ADDBUFF, add);
    if ((data.holds || data.roots) && target.goal) StopAt(target, target.place.at);
    if (data.holds) {
        BreakCast(target);
        TellState(target, STATE_STUNNED, true);
    }
    if (data.hides) TellState(target, STATE_HIDDEN, true);
    if (data.becomes) TellForm(target, world.now);
    if (data.speed != 1) Show(target, {{QEND::eaSpeed, target.Get(QEND::eaSpeed) * data.speed}});
}

void Hit(World& world, Being& caster, Being& target, const SkillData& skill) {
    const FightRules& rules = world.data.fight;
    double damage = skill.power * caster.Get(QEND::eaAtk) * (1 + rules.spread * (2 * world.random.Value() - 1));
    if (skill.power < 0) {
        damage = std::floor(damage);
        SendHit(caster, skill.id, target, 0, HIT_NORMAL, damage);
        Lose(world, target, caster, skill.id, damage);
    } else if (skill.power > 0) {
        double chance = rules.hitChance + (caster.Get(QEND::eaHit) - target.Get(QEND::eaDodge)) * rules.hitShare;
        if (world.random.Fraction() > chance) return SendHit(caster, skill.id, target, HIT_MISS, HIT_MISSED, 0);
        bool critical = world.random.Fraction() < caster.Get(QEND::eaCri) * rules.critShare;
        damage *= (critical ? rules.critTimes : 1) * rules.defence / (rules.defence + target.Get(QEND::eaDef));
        for (const Buff& buff : target.buffs) damage *= 1 - buff.data->guards;
        if (damage <= 0) return SendHit(caster, skill.id, target, HIT_IMMUNE, HIT_NONE, 0);
        damage = std::max(std::floor(damage), 1.0);
        int32_t flags = (critical ? HIT_CRIT : 0) | (damage >= target.Get(QEND::eaHp) ? HIT_KILL : 0);
        SendHit(caster, skill.id, target, flags, critical ? HIT_DOUBLE : HIT_NORMAL, damage);
        Lose(world, target, caster, skill.id, damage);
    }
    if (skill.buff) AddBuff(world, target, skill.buff, caster);
    if (skill.push != 0 && !target.dead) Push(caster, target, skill.push);
}

// --- Casts

template <class M>
void TellPhase(const Being& caster, QEND::MsgId<M> message, const SkillData& skill) {
    M phase;
    phase.CasterID = caster.id;
    phase.SkillID = skill.id;
    Tell(caster, message, phase);
}

void TellCast(const Being& caster, const Cast& cast) {
    if (cast.skill->prepares > 0) {
        QEND::MsgData_sCastPrepBegan prepare;
        prepare.CasterID = caster.id;
        prepare.SkillID = cast.skill->id;
        prepare.PrepTime = Milliseconds(cast.skill->prepares);
        prepare.TargetID = cast.target;
        prepare.PosX = cast.aim.x;
        prepare.PosY = cast.aim.y;
        Tell(caster, NetMsgDef::S_CASTPREPBEGAN, prepare);
    }
    // The game shows the preparation as a part of the cast.
    QEND::MsgData_sCastBegan begin;
    begin.CasterID = caster.id;
    begin.SkillID = cast.skill->id;
    begin.TargetID = cast.target;
    begin.PosX = Thousandths(cast.aim.x);
    begin.PosY = Thousandths(cast.aim.y);
    begin.CasterPosX = Thousandths(caster.place.at.x);
    begin.CasterPosY = Thousandths(caster.place.at.y);
    Tell(caster, NetMsgDef::S_CASTBEGIN, begin);
}

void CoolDown(World& world, Being& caster, const SkillData& skill) {
    // Who was let in a little early waits for that next time.
    auto wait = [&](int32_t key, double seconds) {
        double& at = caster.readyAt[key];
        at = std::max(at, world.now) + seconds;
    };
    wait(skill.id, skill.cooldown);
    if (skill.group) wait(-skill.group, skill.groupCooldown);
    if (caster.kind != QEND::EnEntType_Player || !static_cast<Role&>(caster).client) return;
    QEND::MsgData_sCooldown cooldown;
    cooldown.CasterID = caster.id;
    cooldown.SkillID = skill.id;
    cooldown.CD = Milliseconds(skill.cooldown);
    cooldown.GroupID = skill.group;
    cooldown.GroupCD = Milliseconds(skill.groupCooldown);
    static_cast<Role&>(caster).client->Send(NetMsgDef::S_MAGICCOOLDOW, cooldown);
}

void Dash(Being& caster, const Cast& cast) {
    Vec2 way = cast.aim - caster.place.at;
    float length = std::hypot(way.x, way.y);
    if (length < 0.1f) return;
    Vec2 to = caster.place.at + way * (std::min(length, cast.skill->dash) / length);
    if (IsShut(*caster.map, to)) return;
    QEND::MsgData_sCastMoveEffect move;
    move.caseterID = caster.id;
    move.targetID = cast.target;
    move.skillID = cast.skill->id;
    move.moveTime = Milliseconds(pushTime);
    move.posX = to.x;
    move.posY = to.y;
    caster.goal.reset();
    caster.place.at = to;
    if (caster.kind == QEND::EnEntType_Player) {
        auto& role = static_cast<Role&>(caster);
        role.told = to;
        role.stride += bodyWidth;  // its game finds its own way there
    }
    Tell(caster, NetMsgDef::S_MOVE_EFFECT, move);
}

// The caster's game has shown it by now; all others see them run there.
void TakeElsewhere(Being& caster) {
    const SweepData& sweep = caster.cast->skill->sweep;
    const Vec2 from = caster.cast->from, ahead = Direction(caster.place.facing), centre = from + ahead * sweep.ahead;
    for (Thing& thing : caster.map->things) {
        if (!CanBeHurt(thing) || !AreEnemies(*caster.map, caster, thing)) continue;
        const Vec2 at = thing.place.at, way = at - from;
        const float along = way.x * ahead.x + way.y * ahead.y;
        const Vec2 aside = way - ahead * along;
        if (sweep.way == Sweep::Along) {
            if (along >= 0 && along < sweep.ahead && std::hypot(aside.x, aside.y) <= sweep.size)
                StopAt(thing, centre + aside);
        } else if (Distance(centre, at) <= sweep.size + 1) {
            StopAt(thing, sweep.way == Sweep::Together ? centre : from - way);
        }
    }
}

void Land(World& world, Being& caster) {
    const SkillData& skill = *caster.cast->skill;
    double at = world.now;
    for (Being* target : TargetsOf(caster, *caster.cast)) {
        if (skill.travels > 0) {
            const double reaches = world.now + Distance(caster.place.at, target->place.at) / skill.travels;
            caster.map->strikes.push_back({reaches, caster.id, target->id, &skill});
            continue;
        }
        if (at > world.now) {
            caster.map->strikes.push_back({at, caster.id, target->id, &skill});
            at += leapTime;
            continue;
        }
        if (skill.area == Area::Chain) at += leapTime;
        Hit(world, caster, *target, skill);
        if (!caster.cast) return;  // somebody has put an end to it
    }
}

// What has begun lands, whatever its caster does next.
void LetLand(const World& world, Being& caster) {
    const Cast& cast = *caster.cast;
    const SkillData& skill = *cast.skill;
    if (world.now < cast.castAt || cast.hits == skill.hits.size()) return;
    const float next = std::exchange(caster.place.facing, cast.facing);  // he has turned to another one by now
    for (const Being* target : TargetsOf(caster, cast)) {
        const double way = skill.travels > 0 ? Distance(caster.place.at, target->place.at) / skill.travels : 0;
        for (size_t hit = cast.hits; hit < skill.hits.size(); ++hit)
            caster.map->strikes.push_back({cast.castAt + skill.hits[hit] + way, caster.id, target->id, &skill});
    }
    caster.place.facing = next;
}

void ContinueCast(World& world, Being& caster) {
    const SkillData& skill = *caster.cast->skill;
    const double time = world.now - caster.cast->castAt;
    if (time < 0) return;
    if (caster.cast->hits == 0 && skill.prepares > 0) {
        QEND::MsgData_sCastPrepEnd ready;
        ready.CasterID = caster.id;
        ready.SkillID = skill.id;
        ready.IsEnd = 1;
        Tell(caster, NetMsgDef::S_CASTPREPENDED, ready);
    }
    if (skill.falls > 0 && time >= skill.falls && !std::exchange(caster.cast->fell, true)) {
        // The game puts him there by itself.
        if (const Being* target = FindBeing(*caster.map, caster.cast->target))
            caster.place.at = caster.cast->aim = target->place.at;
    }
    if (skill.sweep.way != Sweep::None && time >= skill.sweep.at && !std::exchange(caster.cast->swept, true))
        TakeElsewhere(caster);
    while (caster.cast && caster.cast->hits < skill.hits.size() && time >= skill.hits[caster.cast->hits]) {
        ++caster.cast->hits;
        Land(world, caster);
    }
    if (!caster.cast || time < skill.lasts) return;
    // Nobody would see the one on whom he stands.
    const Vec2 here = caster.place.at, back = caster.cast->from;
    if (caster.cast->fell) StopAt(caster, here + Direction(YawTo(here, back)) * stepsBack);
    caster.cast.reset();
    TellPhase(caster, NetMsgDef::S_CASTEND, skill);
}

void Recover(World& world, Role& role) {
    if (world.now - role.foughtAt < world.data.fight.fightLasts) return;
    SetFightsPlayers(role, false);
    const double hp = role.Get(QEND::eaHp), most = role.Get(QEND::eaMaxHp);
    if (hp >= most) return;
    Show(role, {{QEND::eaHp, std::min(most, hp + std::ceil(most * world.data.fight.recovers))}});
    role.foughtAt = world.now - world.data.fight.fightLasts + 1;  // a second from now once more
}

}  // namespace

Being* FindBeing(Map& map, int64_t id) {
    if (id == 0) return nullptr;
    for (Thing& thing : map.things) {
        if (thing.id == id) return thing.here ? &thing : nullptr;
    }
    auto role = std::ranges::find(map.roles, id, &Role::id);
    return role != map.roles.end() && (*role)->shown ? *role : nullptr;
}

Thing* AsThing(Being& being) { return being.kind == QEND::EnEntType_Player ? nullptr : static_cast<Thing*>(&being); }

bool CanBeHurt(const Being& being) {
    return being.here && !being.dead && being.map && being.Get(QEND::eaMaxHp) > 0 &&
           (being.kind != QEND::EnEntType_Player || static_cast<const Role&>(being).shown);
}

bool AreEnemies(const Map& map, const Being& a, const Being& b) {
    const int64_t one = a.owner ? a.owner : a.id, other = b.owner ? b.owner : b.id;
    if (one == other) return false;
    auto roleOf = [&](int64_t id) -> const Role* {
        auto role = std::ranges::find(map.roles, id, &Role::id);
        return role == map.roles.end() ? nullptr : *role;
    };
    const Role *first = roleOf(one), *second = roleOf(other);
    if (!first || !second) return (first != nullptr) != (second != nullptr);
    if (map.data->peaceful) return false;
    return first->pkMode != QEND::PKMode::PK_MODE_PEACE && (!first->team || first->team != second->team);
}

bool Has(const Being& being, bool BuffData::*effect) {
    return std::ranges::any_of(being.buffs, [&](const Buff& buff) { return buff.data->*effect; });
}

void Show(Being& being, const Attributes& changed) {
    for (auto [type, value] : changed) being.attributes[type] = value;
    Tell(being, NetMsgDef::S_ROLEATTRINFO, AttributesOf(being, changed));
}

void EndBuff(Being& being, size_t index) {
    const Buff buff = being.buffs[index];
    being.buffs.erase(being.buffs.begin() + static_cast<ptrdiff_t>(index));
    QEND::MsgData_sDelBuffer end;
    end.TargetID = being.id;
    end.BufferInstanceID = buff.id;
    end.BufferTemplateID = buff.config;
    Tell(being, NetMsgDef::S_DELBUFF, end);
    if (buff.data->holds && !IsHeld(being)) TellState(being, STATE_STUNNED, false);
    if (buff.data->hides && !IsHidden(being)) TellState(being, STATE_HIDDEN, false);
    if (buff.data->becomes) TellForm(being, 0);
    if (buff.data->speed != 1) Show(being, {{QEND::eaSpeed, being.Get(QEND::eaSpeed) / buff.data->speed}});
}

CastResult StartCast(World& world, Being& caster, Cast cast) {
    const SkillData& skill = *cast.skill;
    auto isReady = [&](int32_t key) {
        auto at = caster.readyAt.find(key);
        return at == caster.readyAt.end() || world.now >= at->second - jitter;
    };
    const bool plain = !skill.group && skill.power > 0;
    if (caster.dead || IsHeld(caster) || Has(caster, &BuffData::idles) || (plain && Has(caster, &BuffData::disarms)))
        return CAST_NOT_NOW;
    if (!isReady(skill.id) || (skill.group && !isReady(-skill.group))) return CAST_NOT_READY;
    if (cast.target || skill.area == Area::Target) {
        const Being* target = FindBeing(*caster.map, cast.target);
        if (!target || !CanBeHurt(*target)) return CAST_NO_TARGET;
        if (Distance(target->place.at, caster.place.at) > skill.reach + bodyWidth) return CAST_TOO_FAR;
        if (target != &caster) caster.place.facing = YawTo(caster.place.at, target->place.at);
    }
    if (skill.area == Area::Aim && Distance(cast.aim, caster.place.at) > skill.reach + bodyWidth) return CAST_TOO_FAR;

    cast.castAt = world.now + skill.prepares;
    cast.from = caster.place.at;
    cast.facing = caster.place.facing;
    CoolDown(world, caster, skill);
    if (skill.ofKey) {
        caster.map->strikes.push_back({world.now + skill.hits.front(), caster.id, cast.target, &skill});
        return CAST_OK;
    }
    TellCast(caster, cast);
    // A blow from the dark is the end of it.
    for (size_t i = caster.buffs.size(); i-- > 0;) {
        if (caster.buffs[i].data->hides) EndBuff(caster, i);
    }
    if (caster.cast) LetLand(world, caster);
    caster.cast = std::move(cast);
    if (skill.dash > 0) Dash(caster, *caster.cast);
    if (skill.ownBuff) AddBuff(world, caster, skill.ownBuff, caster);
    if (skill.helper) CallHelpers(world, caster, skill);
    return CAST_OK;
}

void BreakCast(Being& caster) {
    if (!caster.cast) return;
    const SkillData& skill = *caster.cast->skill;
    caster.cast.reset();
    TellPhase(caster, NetMsgDef::S_INTERRUPTCAST, skill);
    TellPhase(caster, NetMsgDef::S_CASTEND, skill);
}

void Fight(World& world, Being& being) {
    if (being.dead || !being.map) return;
    for (size_t i = 0; i < being.buffs.size(); ++i) {
        Buff& buff = being.buffs[i];
        if (buff.data->hurts != 0 && world.now >= buff.hurtsAt) {
            buff.hurtsAt += 1;
            Being* caster = FindBeing(*being.map, buff.caster);
            if (!caster) caster = &being;
            double damage = std::floor(buff.data->hurts * caster->Get(QEND::eaAtk));
            SendHit(*caster, 0, being, 0, HIT_NORMAL, damage);
            Lose(world, being, *caster, 0, damage);
            if (being.dead) return;
        }
        if (world.now >= being.buffs[i].until) EndBuff(being, i--);
    }
    if (being.cast) ContinueCast(world, being);
    if (being.kind == QEND::EnEntType_Player && !being.dead) Recover(world, static_cast<Role&>(being));
}

void GiveBuff(World& world, Being& being, int32_t config) { AddBuff(world, being, config, being); }

void LandStrikes(World& world, Map& map) {
    for (size_t i = 0; i < map.strikes.size();) {
        const Strike strike = map.strikes[i];
        if (world.now < strike.at) {
            ++i;
            continue;
        }
        map.strikes.erase(map.strikes.begin() + static_cast<ptrdiff_t>(i));
        Being *caster = FindBeing(map, strike.caster), *target = FindBeing(map, strike.target);
        if (caster && target && CanBeHurt(*target)) Hit(world, *caster, *target, *strike.skill);
    }
}

void ReturnToLife(World& world, Being& being) {
    being.dead = false;
    being.foughtAt = world.now;
    QEND::MsgData_sRevive revival;
    revival.RoleID = being.id;
    revival.PosX = being.place.at.x;
    revival.PosY = being.place.at.y;
    Tell(being, NetMsgDef::S_REVIVE, revival);
    Show(being, {{QEND::eaHp, being.Get(QEND::eaMaxHp)}});
    if (being.kind == QEND::EnEntType_Player) AddBuff(world, being, world.data.fight.protects, being);
}

void CastSkill(World& world, Client& client, const QEND::MsgData_cCastMagic& request) {
    Role& role = *client.role;
    CastResult result = CAST_NOT_LEARNED;
    auto skill = world.data.skills.find(request.SkillID);
    if (!role.shown) {
        result = CAST_NOT_NOW;
    } else if (skill != world.data.skills.end() && Knows(world, role, skill->second) &&
               (!skill->second.form || skill->second.form == FormOf(role))) {
        Cast cast{.skill = &skill->second,
                  .target = request.TargetID,
                  .targets = {request.TargetList.begin(), request.TargetList.end()},
                  .aim = {static_cast<float>(request.PosX), static_cast<float>(request.PosY)}};
        if (!role.dead) Believe(world, role, {request.SelfPosX, request.SelfPosY});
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
    if (client.role->cast && client.role->cast->skill->id == request.SkillID) BreakCast(*client.role);
}

void Revive(World& world, Client& client, const QEND::MsgData_cRevive& request) {
    Role& role = *client.role;
    QEND::MsgData_sRevive refusal;
    refusal.RoleID = role.id;
    refusal.ReviveType = request.ReviveType;
    refusal.Result = !role.dead || !role.shown ? REVIVE_ALIVE : REVIVE_OK;
    if (refusal.Result == REVIVE_OK && request.ReviveType == onTheSpot) {
        if (role.Get(QEND::eaUnbindMoney) < spotPrice)
            refusal.Result = REVIVE_TOO_POOR;
        else
            Earn(role, {{QEND::eaUnbindMoney, -spotPrice}});
    }
    if (refusal.Result != REVIVE_OK) return client.Send(NetMsgDef::S_REVIVE, refusal);
    if (request.ReviveType != onTheSpot) Put(world, role, role.map->data->start.at);
    ReturnToLife(world, role);
}

void SendCooldowns(const World& world, const Role& role) {
    QEND::MsgData_sSkillCDList list;
    for (auto [skill, at] : role.readyAt) {
        if (skill < 0 || at <= world.now) continue;
        auto entry = engine::New<QEND::MsgData_sSkillCDListVO>();
        entry->skillID = skill;
        entry->cdTime = Milliseconds(at - world.now);
        list.items.push_back(std::move(entry));
    }
    list.count = static_cast<uint32_t>(list.items.size());
    role.client->Send(NetMsgDef::S_SKILL_CDLIST, list);
}

void SendSkills(const World& world, const Role& role) {
    QEND::MsgData_sSkillListResult list;
    for (const auto& [id, skill] : world.data.skills) {
        if (skill.follows || skill.ofKey || !Knows(world, role, skill)) continue;
        auto entry = engine::New<QEND::MsgData_sSkillInfo>();
        entry->ID = id;
        list.Skills.push_back(std::move(entry));
    }
    list.Count = static_cast<uint32_t>(list.Skills.size());
    role.client->Send(NetMsgDef::S_SKILL_LIST_RESULT, list);
}

}  // namespace sample
