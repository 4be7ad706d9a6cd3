/*
 * Runs the client's side of the arena. Entering stores the server's message and sets the flags,
 * and leaving sends a request and resets them at once. For a fight played out here, scripts fill
 * in ArenaFighters and then ask for opponents and skills; a landed blow comes in through
 * OnSkillDamage, which works out the damage from the two records and hands it to the actor that
 * was hit. Cooldowns rest on the cast times that ChooseSkillID or SetSkillCastTime has noted.
 */
#include "data/ArenaMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "combat/DamageParam.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/SkillConfig.h"
#include "data/Tell.h"
#include "engine/math/Random.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

// The numbers of one section of a row's "param"; `usual` when it has not that many.
template <size_t count>
std::array<double, count> Section(const std::string& param, size_t section, std::array<double, count> usual) {
    // Sections are divided by '#' and counted from 0, numbers by ','. For "1#0.7,0.1" section 1
    // gives 0.7 and 0.1. A section with the wrong count of numbers is dropped whole, while a
    // single unreadable number only falls back to its own default.
    const auto sections = engine::Split(param, '#');
    if (section >= sections.size()) return usual;
    const auto parts = engine::Split(sections[section], ',');
    if (parts.size() != count) return usual;
    for (size_t i = 0; i < count; ++i) usual[i] = engine::ParseOr(parts[i], usual[i]);
    return usual;
}

std::string Param(int32_t row) { return ConfigManager::Instance().Consts().GetValue<std::string>(row, "param"); }

// What one blow takes away.
double Blow(const MsgData_sResArenaMemVo& from, const MsgData_sResArenaMemVo& to) {
    constexpr int32_t rolls = 3, rules = 61;
    const std::string param = Param(rules);
    const auto [b, a] = Section<2>(param, 1, {0.8f, 0});
    const auto [l, h, g] = Section<3>(param, 2, {0.6f, 0, 3});
    const auto [c, m] = Section<2>(param, 3, {0.5f, 0.2f});
    // Without usable numbers in this row both bounds are 0, so the attack adds nothing and only
    // AbsAtk is left of the hit.
    const auto [least, most] = Section<2>(Param(rolls), 0, {0, 0});
    auto& random = engine::Random::OfThread();

    // Kept at 1 or more, so that piercing beyond the defence can't turn the reduction below into a
    // gain.
    const double defence = std::max(1.0, to.Def - from.SubDef);
    const auto level = Column<float>(ConfigManager::Instance().Actor().GetLevelUpConfig(to.Level), "lv_pvesubdamage");
    const double roll = random.Range(static_cast<float>(least), static_cast<float>(most));
    // Defence takes off a share that grows towards a + b. With the defaults a = 0 and b = 0.8, a
    // defence of 1000 against a level term of 1000 takes off 0.8 * 0.5 = 40%, so 60% of the rolled
    // attack remains. AbsAtk is added afterwards and isn't reduced.
    double hit = (1 - (a + b * defence / (to.Level * level + defence))) * (from.Atk * roll) + from.AbsAtk;
    // With the defaults, Cri 300 against DefCri 100 gives 0.6 * 300 / (300 + 100 * 3), a chance of
    // 30%. A critical hit adds at least the share m, however high SubCri is.
    if (random.Range(0.0f, 1.0f) < h + l * from.Cri / (from.Cri + to.DefCri * g))
        hit *= 1 + std::max(from.CriValue - to.SubCri + c, m);
    // Half the attacker's level is the least a hit counts for, before the percentages DmgAdd and
    // DmgSub are applied.
    const double damage = std::max(from.Level * 0.5, hit) * (1 + from.DmgAdd * 0.01f) * (1 - to.DmgSub * 0.01f);
    return damage > 1 ? damage : 100;
}

}  // namespace

void ArenaMgr::Describe(engine::Type<ArenaMgr>& type) {
    type.StaticProperty("Instance", &ArenaMgr::Instance)
        .State("ArenaEnemyIds", &ArenaMgr::ArenaEnemyIds)
        .State("ArenaFighters", &ArenaMgr::ArenaFighters)
        .Property("IsArena", &ArenaMgr::IsArena)
        .Property("IsArenaFight", &ArenaMgr::IsArenaFight, &ArenaMgr::SetIsArenaFight)
        .Method("GetVirtualPlayer", &ArenaMgr::GetVirtualPlayer)
        .Method("SendReqExitArena", &ArenaMgr::SendReqExitArena)
        .Method("GetAttackID", &ArenaMgr::GetAttackID)
        .Method("ChooseSkillID", &ArenaMgr::ChooseSkillID)
        .Method("IsInCDTime", &ArenaMgr::IsInCDTime)
        .Method("SetSkillCastTime", &ArenaMgr::SetSkillCastTime)
        .Method("OnSkillDamage", &ArenaMgr::OnSkillDamage);
}

void ArenaMgr::ResigtNetMsg() { Hear<&ArenaMgr::OnEnterArena>(NetMsgDef::S_ARENAENTER); }

void ArenaMgr::OnEnterArena(MsgData_sResEnterArena& msg) {
    // Stored before the event goes out, so that whoever hears it can already read the message.
    ArenaEnemyIds = engine::Ptr(&msg);
    Tell(GE_ARENA_HP_REFRESH, nullptr);
    isArenaFight = false;
    isArena = true;
}

void ArenaMgr::SendReqExitArena() {
    MsgData_cReqExitArena request;
    CoreEntry::netMgr()->send(NetMsgDef::C_ARENAEXIT, &request);
    // Doesn't wait for an answer: from here on both flags read false.
    isArena = isArenaFight = false;
}

ActorObj* ArenaMgr::GetVirtualPlayer() const {
    return ArenaEnemyIds ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(ArenaEnemyIds->guidVirtualPlayer) : nullptr;
}

int64_t ArenaMgr::GetAttackID(int64_t id) const {
    // IndexOf gives 0 or 1, so 1 minus it is the other seat. The result is 0 while that seat is
    // empty.
    const Fighter& opponent = ArenaFighters[1 - IndexOf(id)];
    return opponent ? opponent->RoleID : 0;
}

int32_t ArenaMgr::ChooseSkillID(ActorObj* actor) {
    const Fighter fighter = actor ? ArenaFighters[IndexOf(actor->ServerID)] : nullptr;
    if (!fighter) return -1;
    // Starting at 0 means that a skill needs a priority above 0 to be chosen. Of equal priorities
    // the first in SkillIDs wins, since a later one must be higher.
    int32_t best = 0, choice = -1;
    for (int32_t skill : fighter->SkillIDs) {
        const ConfigRow& row = ConfigManager::Instance().Skill().GetSkillConfig(skill);
        if (!row || IsInCDTime(actor->ServerID, skill) || row->Get<int32_t>("priority") <= best) continue;
        best = row->Get<int32_t>("priority");
        choice = skill;
    }
    // Choosing counts as casting: the cooldown starts now, so a caller should ask only when the
    // actor will really cast. A second call at once passes over this skill if it has a cooldown.
    if (choice != -1) SetSkillCastTime(actor->ServerID, choice, engine::Runtime::Current().Time().time);
    return choice;
}

bool ArenaMgr::IsInCDTime(int64_t casterID, int32_t skillID) const {
    auto cast = mSkillTimeDict.find({casterID, skillID});
    const ConfigRow& row = ConfigManager::Instance().Skill().GetSkillConfig(skillID);
    if (cast == mSkillTimeDict.end() || !row) return false;
    // Times are in seconds and "cd" in milliseconds. With a cd of 1500 the skill is still cooling
    // at exactly 1.5 seconds and free just after.
    return (engine::Runtime::Current().Time().time - cast->second) * 1000 <= row->Get<float>("cd");
}

void ArenaMgr::OnSkillDamage(const engine::Ptr<DamageParam>& damageParam) {
    if (!damageParam || !damageParam->attackActor || !damageParam->behitActor) return;
    const size_t attacker = IndexOf(damageParam->attackActor->ServerID);
    if (!ArenaFighters[0] || !ArenaFighters[1]) return;
    auto hit = engine::New<BehitParam>();
    // The defender's figures are those of the other seat, not looked up from behitActor, which
    // only receives the result.
    hit->hp = engine::ToInt(Blow(*ArenaFighters[attacker], *ArenaFighters[1 - attacker]));
    hit->displayType = DDT_NORMAL;
    hit->damgageInfo = damageParam;
    damageParam->behitActor->OnSkillBeHit(hit);
}

}  // namespace QEND
