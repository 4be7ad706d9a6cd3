// The skills of a character: what it casts, and at whom.
#include "actor/ActorObj.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMgr.h"
#include "config/ConfigManager.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/Log.h"
#include "core/ModuleServer.h"
#include "data/ArenaMgr.h"
#include "data/PlayerData.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BaseTool.h"
#include "motion/IMoveAgent.h"
#include "net/msg/Skill.h"
#include "res/GameObjPoolMgr.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

using engine::Vec3;

// What the tables say of a skill: "showtype", and "e_type_1" to "e_type_3".
enum ShowType { NormalAttackSkill = 2, MagicKeySkill = 63, SpecialSkill = 73 };
enum EffectType { AreaEffect = 1, SelfEffect = 2, MoveEffect = 3 };
constexpr int32_t interrupts = -1;  // a "priority"

// SwitchNormalAttack adds an index of 0 to 2 to this id, so the three normal attacks must have
// consecutive ids.
constexpr int32_t firstNormalAttack = 3000001;
constexpr double minChangeInterval = 5;  // seconds between two changed skills of the main player

// An id of 0 or less gives an empty row, so callers may pass an effect that the skill does not
// have.
ConfigRow EffectRow(int32_t id) { return id > 0 ? ConfigManager::Instance().Skill().GetEffectConfig(id) : ConfigRow(); }
int32_t ShowTypeOf(const ConfigRow& skill) { return Column<int32_t>(skill, "showtype"); }

// The effects of a skill that matter for its aim; of several of one type the last.
struct Effects {
    // The row must not be empty. With e_type_1 = 1, effect_1 = 500, e_type_2 = 3 and effect_2 =
    // 70, `area` becomes 500 and `move` 70, while `self` stays false.
    explicit Effects(const ConfigRow& skill) {
        for (std::string slot : {"1", "2", "3"}) {
            int32_t id = skill->Get<int32_t>("effect_" + slot);
            switch (skill->Get<int32_t>("e_type_" + slot)) {
                case AreaEffect:
                    area = id;
                    break;
                case SelfEffect:
                    self = true;
                    break;
                case MoveEffect:
                    move = id;
                    break;
            }
        }
    }

    int32_t area = 0, move = 0;
    bool self = false;
};

// A target of 0 means that the cast is aimed at a place and not at a character.
struct Aim {
    Vec3 at;
    int64_t target = 0;
};

// None when the server need not know of the cast.
std::optional<Aim> AimOf(const ActorObj& caster, const Effects& effects) {
    Vec3 from = caster.GetPosition();
    ActorObj* target = caster.m_SelectTargetObject.Get();
    if (ConfigRow move = EffectRow(effects.move)) {
        // A movement decides alone: if its "skill_eff" is not 1 there is no aim, even if the skill
        // has an area effect as well.
        if (move->Get<int32_t>("skill_eff") != 1) return {};
        Vec3 ahead = caster.GetTransform().ForwardAxis();
        std::string parameters = move->Get<std::string>("skill_param");
        // The length of the way is the first of the numbers between commas: "6,2" gives 6. Text
        // that is no number counts as 0, which leaves the caster where he is.
        float way = engine::ParseOr<float>(engine::Split(std::string_view(parameters), ',').front(), 0);
        Vec3 reachable = CoreEntry::gBaseTool()->GetLineReachablePos(from, from + ahead * way);
        if (!target) return Aim{reachable};
        // Right before the target, in whole units.
        float left = std::min(engine::Distance(from, target->GetPosition()), engine::Distance(from, reachable)) - 0.5f;
        // With the target 5.2 away and 8 units reachable, left is 5.2 - 0.5 = 4.7, rounded to 5.
        // With just 3 units reachable it is 2.5, which becomes 2, because by default nearbyint
        // rounds halves to the even number. The step follows the caster's facing, not the line to
        // the target.
        return Aim{from + ahead * std::nearbyint(left)};
    }
    ConfigRow area = EffectRow(effects.area);
    // Without movement and area, a skill that works on its caster is aimed at his own place. One
    // with none of the three effects has no aim, and TellOfCast sends nothing.
    if (!area) return effects.self ? std::optional(Aim{from}) : std::nullopt;
    int32_t range = area->Get<int32_t>("range");
    // Only the ranges 1 and 2 are laid around the target, and carry its id. Others, or a missing
    // target, give the caster's place.
    return (range == 1 || range == 2) && target ? Aim{target->GetPosition(), target->ServerID} : Aim{from};
}

}  // namespace

void ActorObj::DescribeCasting(engine::Type<ActorObj>& type) {
    type.Method("OnRunToAttack", &ActorObj::OnRunToAttack)
        .Method<ActorObj, void, int32_t>("OnCastSkill", &ActorObj::OnCastSkill)
        .Method<ActorObj, void, int32_t, int64_t, int64_t, double, double>("OnCastSkill", &ActorObj::OnCastSkill)
        .Method("DelayCastSkill", &ActorObj::DelayCastSkill)
        .Method("CastAnySkill", &ActorObj::CastAnySkill)
        .Method("RunForAttack", &ActorObj::RunForAttack)
        .Method("BreakSkillWhenAttack", &ActorObj::BreakSkillWhenAttack)
        .Method("BreakSkillWhenHit", &ActorObj::BreakSkillWhenHit)
        .Method("SkillEnd", &ActorObj::SkillEnd)
        .Method("ChooseSkillTarget", &ActorObj::ChooseSkillTarget)
        .Method("CheckSkillChange", &ActorObj::CheckSkillChange)
        .Method("OnShowSkillScope", &ActorObj::OnShowSkillScope)
        .Method("OnHideSkillScope", &ActorObj::OnHideSkillScope)
        .Method("CanCastSkill", &ActorObj::CanCastSkill)
        .Method("ComposeSkillCanCastSkill", &ActorObj::ComposeSkillCanCastSkill)
        .Method("IsHadLearnSkill", &ActorObj::IsHadLearnSkill)
        .Method<ActorObj, ConfigRow, int32_t>("GetCurSkillDesc", &ActorObj::GetCurSkillDesc)
        .Method<ActorObj, ConfigRow>("GetCurSkillDesc", &ActorObj::GetCurSkillDesc)
        .Method("GetSkillAttackDist", &ActorObj::GetSkillAttackDist)
        .Method("GetNormalAttack", &ActorObj::GetNormalAttack)
        .Static("SwitchNormalAttack", &ActorObj::SwitchNormalAttack)
        .Method("GetNextNormalAttack", &ActorObj::GetNextNormalAttack)
        .Method("CheckNormalAttackNum", &ActorObj::CheckNormalAttackNum);
    type.Method("IsAimActorType", &ActorObj::IsAimActorType)
        .Method("IsSkillAim", &ActorObj::IsSkillAim)
        .Method("IsSameCamp", &ActorObj::IsSameCamp)
        .Method("IsCanAttack", &ActorObj::IsCanAttack)
        .Method("SetTarget", &ActorObj::SetTarget)
        .Method("SelectTarget", &ActorObj::SelectTarget)
        .Method("AutoSelTarget", &ActorObj::AutoSelTarget)
        .Method("OnSelectTarget", &ActorObj::OnSelectTarget)
        .Method("GetSelTargetID", &ActorObj::GetSelTargetID)
        .Method("GetAttackObj", &ActorObj::GetAttackObj)
        .Method("GetTargetFromSelector", &ActorObj::GetTargetFromSelector)
        .Method("SelectNpc", &ActorObj::SelectNpc);
}

// --- Casts

void ActorObj::OnRunToAttack(int32_t skillID) {
    // Comes before OnCastSkill. The main player may first break off his present skill or run
    // closer; other characters go straight on to the cast.
    ConfigRow skill = GetCurSkillDesc(skillID);
    bool special = ShowTypeOf(skill) == SpecialSkill;
    if (IsMainPlayer()) {
        if (skillID != curCastSkillID && (special || Column<int32_t>(skill, "priority") == interrupts)) {
            // Both calls need the id of the skill that is broken off, so they must come before
            // OnCastSkill puts the new one into curCastSkillID.
            NetLogicGame::Instance().SendReqBreakSkill(curCastSkillID, 0, 0, 0);
            BreakSkillWhenAttack(curCastSkillID);
        }
        // The distance matters only when no attack is running. During one, OnCastSkill decides
        // whether the skill starts, waits or is dropped.
        if (!IsAttacking()) {
            if (!skill) return;
            if (special) {
                m_bRunToAttack = false;
            } else if (ActorObj* target = GetSelTarget()) {
                // A tenth more than the table says is still near enough: with a min_dispk of 3 he
                // casts from 3.2 away, but runs from 3.5. The state he runs in gets the skill id,
                // and nothing is cast in this call.
                float reach = skill->Get<float>("min_dispk") * 1.1f;
                if (engine::Distance(GetPosition(), target->GetPosition()) > reach) {
                    RequestChangeState(StateParameter(AS_RUN_TO_ATTACK, skillID));
                    return;
                }
            }
        }
    }
    OnCastSkill(skillID);
    // What he was on his way to cast is overtaken: it would lead him on, and come a second time.
    if (IsMainPlayer() && IsAttacking() && curCastSkillID == skillID) m_bRunToAttack = false;
}

void ActorObj::OnCastSkill(int32_t skillID) {
    // The character turns before it is known whether the cast is possible, so even a refused one
    // changes its facing. Special skills keep the direction that it has.
    if (m_SelectTargetObject && ShowTypeOf(GetCurSkillDesc(skillID)) != SpecialSkill) {
        FaceTo(m_SelectTargetObject->GetPosition());
        if (m_move) m_move->SendDirection2Server(GetTransform().Rotation());
    }
    if (!CanCastSkill(skillID)) {
        auto casts = ModuleServer::MS().GSkillCastMgr;
        // A skill of the main player that is refused while he is in endure is handed on to be cast
        // next. One that is still cooling is dropped.
        if (casts && IsMainPlayer() && IsInEndure() && !Cooldowns().IsCooling(skillID)) casts->CastNext(skillID);
        return;
    }
    // -1 keeps the skill. A changed one has already passed CanCastSkill inside CheckSkillChange.
    if (int32_t changed = CheckSkillChange(skillID); changed != -1) skillID = changed;

    // A magic key strikes beside its owner's own blow, which goes on and at those whom it was meant for.
    const bool beside = ShowTypeOf(GetCurSkillDesc(skillID)) == MagicKeySkill && IsAttacking();
    // Kept because the steps below overwrite both: curCastSkillID by the magic key, and
    // m_TargetList by ChooseSkillTarget.
    const int32_t ownSkill = curCastSkillID;
    std::vector<int64_t> ownTargets = beside ? m_TargetList : std::vector<int64_t>();

    StateParameter attack(AS_ATTACK, skillID);
    // Looked up by the running skill and the new one, so it must come before curCastSkillID
    // changes. If the pair has a row, curCastSkillID keeps the running skill.
    attack.composeSkillDesc = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(curCastSkillID, skillID);
    attack.isComposeSkill = attack.composeSkillDesc.Stored();
    if (!attack.isComposeSkill) curCastSkillID = skillID;
    // For a magic key beside a blow no state is requested, as this would disturb the attack that
    // is running.
    bool casts = !beside && RequestChangeState(attack);
    // A magic key works even while the character can do nothing itself.
    if (ShowTypeOf(GetCurSkillDesc()) == MagicKeySkill)
        CoolMagicKeyDown(skillID);
    else if (!casts)
        return;

    // TellOfCast reads curCastSkillID and m_curSkillDesc, so both must name the new skill until it
    // has returned. Only then is the owner's own skill put back.
    m_curSkillDesc = GetCurSkillDesc();
    if (m_curSkillDesc) TellOfCast();
    if (beside) {
        curCastSkillID = ownSkill;
        m_curSkillDesc = GetCurSkillDesc();
        m_TargetList = std::move(ownTargets);
    }
    // A cast that was refused has returned above, so it does not touch the order of composed
    // skills.
    if (const auto& compose = attack.composeSkillDesc; compose && compose->isOrder)
        CoreEntry::gGameDBMgr()->SetComposeSkillOrder(compose->srcSkillID, compose->dstSkillID,
                                                      compose->composeSkillID);
}

// Fills the cooldown from the skill's row and hands it straight to the cast manager, without
// waiting for the server. The caller must have found the row, since it is read unchecked, and must
// not yet have put the owner's own skill back into curCastSkillID.
void ActorObj::CoolMagicKeyDown(int32_t skillID) {
    ConfigRow skill = GetCurSkillDesc();
    auto cooldown = engine::New<MsgData_sCooldown>();
    cooldown->CasterID = ServerID;
    cooldown->SkillID = skillID;
    cooldown->CD = skill->Get<int32_t>("cd");
    cooldown->GroupCD = skill->Get<int32_t>("group_cd");
    cooldown->GroupID = skill->Get<int32_t>("group_cd_id");
    if (auto casts = ModuleServer::MS().GSkillCastMgr)
        casts->OnMagicCollDown(GE_SKILL_MAGICCOLLDOWN, EventParameter::Get(cooldown).Get());
    auto used = EventParameter::Get(skillID);
    used->objParameter = engine::ToValue(this);
    CoreEntry::gEventMgr()->TriggerEvent(GE_UseMagicKeySkill, used);
}

void ActorObj::TellOfCast() {
    Effects effects(m_curSkillDesc);
    // Must come before sending, since it fills the m_TargetList that goes along.
    if (effects.area > 0 || effects.move > 0) ChooseSkillTarget();
    auto aim = AimOf(*this, effects);
    if (!aim) return;
    Vec3 from = GetPosition();
    // Places go out as x and z only, without the height, and the facing in radians.
    NetLogicGame::Instance().SendReqCastSkill(curCastSkillID, aim->target, aim->at.x, aim->at.z, from.x, from.z,
                                              engine::ToRadians(GetTransform().Angles().y), m_TargetList);
    auto casts = ModuleServer::MS().GSkillCastMgr;
    if (casts && IsMainPlayer()) casts->OnAsked(curCastSkillID);
}

void ActorObj::OnCastSkill(int32_t nSkill, int64_t CasterID, int64_t TargetID, double PosX, double PosY) {
    // The server's word of a cast. One without a skill or for another caster is ignored.
    if (nSkill == 0 || CasterID != ServerID) return;
    // A magic key strikes beside its owner's own blow, which goes on.
    if (!IsMainPlayer() && IsAttacking() && ShowTypeOf(GetCurSkillDesc(nSkill)) == MagicKeySkill) return;
    constexpr double late = 1;  // seconds
    // If the same skill is told again before its end has come, the end of the earlier cast may
    // still be on its way. Told at 10.0 and again at 10.4, this is set to 11.4, and IsEndOfCast
    // passes over one end that arrives before then. Another skill sets it to 0, which passes over
    // nothing.
    m_earlierEndBy = std::exchange(m_toldCast, nSkill) == nSkill ? GameTime() + late : 0;
    // An id that is not listed clears the selected target.
    m_SelectTargetObject = CoreEntry::gActorMgr()->GetActorByServerID(TargetID);
    if (m_SelectTargetObject) FaceTo(m_SelectTargetObject->GetPosition());
    // The main player and pets are held to their own cooldowns and holds. All others follow the
    // server without this check.
    if ((IsMainPlayer() || mActorType == AT_PET) && !CanCastSkill(nSkill)) return;
    // The position comes in thousandths: a PosX of 12500 gives 12.5. It has no height, so the
    // character's own is used. It is set before the state changes, so that the attack can use it
    // from its start.
    m_CurveMovePos = {static_cast<float>(PosX * 0.001), GetPosition().y, static_cast<float>(PosY * 0.001)};
    StateParameter attack(AS_ATTACK, nSkill);
    attack.AttackActor = this;
    attack.HitActor = m_SelectTargetObject;
    RequestChangeState(attack);
}

// Tells whether an end reported for this skill ends the present cast. The exchange uses the period
// of grace up, so just one early end is passed over and the next one counts. An end of any skill
// but the current one gives false.
bool ActorObj::IsEndOfCast(int32_t skillID) {
    if (skillID == m_toldCast && GameTime() < std::exchange(m_earlierEndBy, 0)) return false;
    if (skillID == m_toldCast) m_toldCast = 0;
    return skillID == curCastSkillID;
}

void ActorObj::DelayCastSkill() {
    // Without this, a direct call would leave the scheduled one waiting, and the skill would start
    // twice.
    CancelScheduled("DelayCastSkill");
    StateParameter attack(AS_ATTACK, curCastSkillID);
    attack.composeSkillDesc = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(curCastSkillID, curCastSkillID);
    attack.isComposeSkill = attack.composeSkillDesc.Stored();
    RequestChangeState(attack);
    if (const auto& compose = attack.composeSkillDesc; compose && compose->isOrder)
        CoreEntry::gGameDBMgr()->SetComposeSkillOrder(compose->srcSkillID, compose->dstSkillID,
                                                      compose->composeSkillID);
}

// Asks for the attack state without checking cooldowns or holds, and tells the server nothing.
void ActorObj::CastAnySkill(int32_t skillID) { RequestChangeState(StateParameter(AS_ATTACK, skillID)); }

// Returns true if the target was too far away and the character has set out for it. At an
// attackDistance of 5 it is near enough up to 5.5.
bool ActorObj::RunForAttack(float attackDistance, ActorObj& target) {
    if (engine::Distance(GetPosition(), target.GetPosition()) <= attackDistance * 1.1f) return false;
    MoveToPos(target.GetPosition(), !IsRunning());
    return true;
}

// These two differ in the state they hand over, by which the attack state can tell an interruption
// by another skill from one by a hit.
void ActorObj::BreakSkillWhenAttack(int32_t skillID) { m_AttackState->BreakSkill(StateParameter(AS_STAND, skillID)); }
void ActorObj::BreakSkillWhenHit(int32_t skillID) { m_AttackState->BreakSkill(StateParameter(AS_BEHIT, skillID)); }

// Ends whatever state is active, without comparing the id.
void ActorObj::SkillEnd(int32_t) {
    if (m_IActorState) m_IActorState->Reset();
    Stand();
}

// Returns the skill to cast instead when the target is out of reach, or -1 to keep this one. With
// a min_dis of 4 and the target 6 away, the table is asked for a replacement. After a change at
// time 100 the main player keeps his skills until 105; other characters have no such pause.
int32_t ActorObj::CheckSkillChange(int32_t nSrcID) {
    ActorObj* target = GetSelTarget();
    if (!target || (IsMainPlayer() && GameTime() - lastChangeSkillTime < minChangeInterval)) return -1;
    float reach = Column<float>(GetCurSkillDesc(nSrcID), "min_dis");
    if (engine::Distance(GetPosition(), target->GetPosition()) <= reach) return -1;
    int32_t changed = CoreEntry::gGameDBMgr()->GetChangeSkillID(nSrcID, CST_DISTANCE);
    if (changed == -1 || !CanCastSkill(changed)) return -1;
    // Noted only for a change that takes place, so a failed attempt does not start the pause.
    lastChangeSkillTime = GameTime();
    return changed;
}

void ActorObj::OnShowSkillScope(int32_t skillID) {
    ConfigRow skill = GetCurSkillDesc(skillID);
    // Only the first effect is looked at, so an area in the second or third slot shows no scope.
    if (Column<int32_t>(skill, "e_type_1") != AreaEffect) return;
    auto display = CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill->Get<int32_t>("effect_1"));
    if (!display) return;
    engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(display->prefabPath);
    auto* cast = object ? object->GetComponent<SkillBase>() : nullptr;
    if (!cast) return;
    cast->Init(this, nullptr, skillID, true);
    // Only the skill object and the id of the attack state are replaced; no cast and no change of
    // state is requested here.
    m_AttackState->m_curSkillBase = cast;
    m_AttackState->m_curSkillID = skillID;
    cast->ShowSkillScope();
}

void ActorObj::OnHideSkillScope(int32_t) {
    engine::Runtime::Current().Destroy(m_WarningefxObj);
    m_WarningefxObj = nullptr;
}

// --- Whom

void ActorObj::ChooseSkillTarget() {
    // Cleared first, so that a character without a skill row does not keep the targets of its last
    // cast.
    m_TargetList.clear();
    if (!m_curSkillDesc) return;
    int32_t effect = m_curSkillDesc->Get<int32_t>("effect_1");
    auto hits = [&](ActorObj& other) {
        return CoreEntry::gSkillMgr()->IsSkillDamageRange(effect, &GetTransform(), &other.GetTransform(),
                                                          other.GetColliderRadius());
    };
    ActorObj* target = GetSelTarget();
    // The selected target goes first, however near the others are, but it must be within the
    // effect and open to attack like them.
    if (target && hits(*target) && IsCanAttack(target)) m_TargetList.push_back(target->ServerID);

    // The nearest others; of two at exactly one distance the later.
    int32_t others = Column<int32_t>(EffectRow(effect), "max_num") - 1;
    // Nearness is measured from the selected target, or from the caster if there is none.
    Vec3 center = m_SelectTargetObject ? m_SelectTargetObject->GetPosition() : GetPosition();
    struct Near {
        float distance;
        size_t place;
        int64_t id;
    };
    // The vector is shared between calls, so it must be cleared before use, and no reference to it
    // may be kept.
    auto& near = engine::Shared<std::vector<Near>>();  // casts are too many for a new one each time
    near.clear();
    // Only the list of monsters is searched. Another player can get into m_TargetList only as the
    // selected target.
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        if (!monster || monster == this || monster == m_SelectTargetObject || !IsCanAttack(monster.Get())) continue;
        if (!monster->IsDeath() && hits(*monster))
            near.push_back({engine::Distance(center, monster->GetPosition()), near.size(), monster->ServerID});
    }
    std::ranges::sort(near, [](const Near& a, const Near& b) {
        return a.distance != b.distance ? a.distance < b.distance : a.place > b.place;
    });
    // Needs the sorting above, as unique compares neighbours only. Distances of 2, 3 and 2 at the
    // places 0, 1 and 2 are sorted to the places 2, 0 and 1; then place 0 is dropped, and 2 and 1
    // remain.
    near.erase(std::ranges::unique(near, {}, &Near::distance).begin(), near.end());
    for (size_t i = 0; i < near.size() && others > 0; ++i, --others) m_TargetList.push_back(near[i].id);
}

// In an arena fight the opponent comes from the arena's data, and the selected target is ignored.
// The argument has no effect.
ActorObj* ActorObj::GetAttackObj(bool) const {
    ArenaMgr& arena = ArenaMgr::Instance();
    if (!arena.IsArenaFight()) return m_SelectTargetObject.Get();
    return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.GetAttackID(ServerID));
}

bool ActorObj::IsAimActorType(const ActorObj& target) const {
    if (target.mActorType == AT_NON_ATTACK || target.mActorType == AT_TRAP || target.mActorType == AT_SCENE_BUFF)
        return false;
    // Team 3 is against every other team, while teams 1 and 2 are against team 3 but not each
    // other. A character of another team, such as 0, aims at nobody, though team 3 may aim at it.
    if (m_TeamType == 3) return target.m_TeamType != 3;
    return (m_TeamType == 1 || m_TeamType == 2) && target.m_TeamType == 3;
}

bool ActorObj::IsSameCamp() const {
    constexpr int32_t firstCamp = 14, lastCamp = 16;  // others fight for themselves
    // Compares with the faction of the player at this client. Factions outside 14 to 16 give false
    // even when both are equal.
    return Faction >= firstCamp && Faction <= lastCamp && Faction == PlayerData::Instance().BaseAttr->Faction;
}

bool ActorObj::IsSkillAim(int8_t AimType, const ActorObj& target) const {
    // An AimType of 2 turns the question round and accepts those whom IsAimActorType refuses;
    // other values accept its enemies.
    return target.mActorType != AT_NON_ATTACK && IsAimActorType(target) != (AimType == 2);
}

void ActorObj::SelectNpc(ActorObj* npc, bool bSet) {
    if (!m_SelectTargetObject || !npc) return;
    auto skills = CoreEntry::gSkillMgr();
    // The mark is fetched once and kept by the skill manager, so one object moves from character
    // to character.
    if (!skills->m_beSelectTagFriend) skills->m_beSelectTagFriend = skills->GetSelectTag(0);
    if (!skills->m_beSelectTagFriend) return;
    engine::Transform& mark = skills->m_beSelectTagFriend->GetTransform();
    mark.Owner().SetActive(bSet);
    // The parent must be set first, because the local position and rotation below are relative to
    // it.
    mark.SetParent(&npc->GetTransform());
    mark.SetLocalPosition({0, 0.1f, 0});
    mark.SetLocalRotation({});
}

// --- What it can do now

bool ActorObj::CanCastSkill(int32_t skillID) const {
    // A cooldown stops every skill, even a magic key, which the holds below do not stop.
    if (Cooldowns().IsCooling(skillID)) return false;
    ConfigRow skill = GetCurSkillDesc(skillID);
    if (!skill) {
        log::Error("技能配置错误! SkillDesc.xlsx 找不到技能 skillid={0}", skillID);
        return false;
    }
    int32_t show = ShowTypeOf(skill);
    // Endure blocks everything but magic keys; a disarmed character loses only its normal attacks.
    return !(IsInEndure() && show != MagicKeySkill) && !(Holds().IsDisarmed && show == NormalAttackSkill);
}

bool ActorObj::ComposeSkillCanCastSkill(float changeTime) const {
    const std::string& clip = GetCurPlayAction();
    // Goes by the name of the clip being played: it must contain "attack" and have run for at
    // least changeTime.
    return clip.find("attack") != clip.npos && GetCurActionTime(clip) >= changeTime;
}

ConfigRow ActorObj::GetCurSkillDesc(int32_t skillID) const {
    return skillID > 0 ? ConfigManager::Instance().Skill().GetSkillConfig(skillID) : ConfigRow();
}

float ActorObj::GetSkillAttackDist(int32_t skillID, ActorObj* target) const {
    ConfigRow skill = GetCurSkillDesc(skillID);
    // Only the presence of a target counts, not its place: a min_dis of 3 gives 3.5 with one and 3
    // without. An unknown skill gives 0.
    return skill ? static_cast<float>(skill->Get<int32_t>("min_dis")) + (target ? 0.5f : 0) : 0;
}

// The indexes 0, 1 and 2 give 3000001 to 3000003. Any other gives 0, for which GetCurSkillDesc
// returns an empty row.
int32_t ActorObj::SwitchNormalAttack(int32_t index) { return index >= 0 && index < 3 ? firstNormalAttack + index : 0; }

int32_t ActorObj::GetNormalAttack() const {
    return SwitchNormalAttack(engine::Random::OfThread().Range(0, normaAttackNum));
}

// Moves the caller's index on and starts again at the end: with three attacks, 1 becomes 2, and 2
// becomes 0. Without attacks it returns 0 and leaves the index alone.
int32_t ActorObj::GetNextNormalAttack(int32_t& currentIndex) const {
    if (normaAttackNum <= 0) return 0;
    // Added in 64 bits, since the largest int32_t plus 1 would overflow.
    const int64_t next = int64_t{currentIndex} + 1;
    currentIndex = static_cast<int32_t>(next >= normaAttackNum ? next % normaAttackNum : next);
    return SwitchNormalAttack(currentIndex);
}

}  // namespace QEND
