/*
 * Takes a character's skills from the wish to cast to the attack state and the message to the
 * server. CastOrRunToTarget may break off the present cast or run up first; Cast checks the
 * conditions, may swap the skill, asks for the attack state and, once that is granted, collects
 * targets and reports the cast. CastFromServer and HandleCastEnd follow casts that the server
 * announces. The paths share CurrentSkillID, which stands for the previous skill before the state
 * change and is read again after it, and the list Targets.
 */
#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/ActorPart.h"
#include "combat/SkillBase.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/ModuleServer.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BaseTool.h"
#include "motion/IMoveAgent.h"
#include "motion/ServerPositionConverter.h"
#include "net/Send.h"
#include "net/msg/Skill.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

// A skill with this value breaks off the main player's present cast, as a special skill does.
constexpr int32_t interruptingPriority = -1;  // a "priority"

constexpr int32_t firstNormalAttack = 3000001;
constexpr double minChangeInterval = 5;  // seconds between two changed skills of the main player

// The effects of a skill that matter for its aim; of several of one type the last.
struct AimEffects {
    // The row must exist, since it is read without a check. An id of 0 afterwards means that the
    // skill has no effect of that type.
    explicit AimEffects(const ConfigRow& skill) {
        for (std::string slot : {"1", "2", "3"}) {
            int32_t id = skill->Get<int32_t>("effect_" + slot);
            switch (skill->Get<int32_t>("e_type_" + slot)) {
                case AreaEffect:
                    areaID = id;
                    break;
                case SelfEffect:
                    onSelf = true;
                    break;
                case MoveEffect:
                    moveID = id;
                    break;
            }
        }
    }

    int32_t areaID = 0, moveID = 0;
    bool onSelf = false;
};

// A `targetID` of 0 means that the cast goes to a place and not to a character.
struct Aim {
    Vec3 position;
    int64_t targetID = 0;
};

// Returns the place and the target that the server is told; none if it need not know of the cast.
std::optional<Aim> FindAim(const ActorObj& caster, const AimEffects& effects) {
    Vec3 from = caster.GetPosition();
    ActorObj* target = caster.m_SelectTargetObject.Get();
    // A movement decides the aim alone: if the skill has an area as well, that is not looked at.
    // Only movements with "skill_eff" 1 are reported.
    if (const ConfigRow move = EffectRow(effects.moveID)) {
        if (move->Get<int32_t>("skill_eff") != 1) return {};
        Vec3 ahead = caster.GetTransform().ForwardAxis();
        std::string parameters = move->Get<std::string>("skill_param");
        // The first number of the comma-separated list is the length of the dash: "6,2" gives 6.
        // Text that is no number gives 0, so the dash stays where it starts.
        float dashDistance = engine::ParseOr<float>(engine::Split(std::string_view(parameters), ',').front(), 0);
        Vec3 reachable = CoreEntry::gBaseTool()->GetLineReachablePos(from, from + ahead * dashDistance);
        if (!target) return Aim{reachable};
        // Just before the target, in whole units.
        float distanceLeft =
            std::min(engine::Distance(from, target->GetPosition()), engine::Distance(from, reachable)) - 0.5f;
        // With the target 5.2 away and the reachable end 8 away, 5.2 - 0.5 = 4.7 is rounded to 5.
        // Even at distance 0 the value is -0.5, which rounds to zero, so the place is never behind
        // the caster.
        return Aim{from + ahead * std::nearbyint(distanceLeft)};
    }
    const ConfigRow area = EffectRow(effects.areaID);
    // Without a movement or an area, a skill on the caster himself is reported at his own place,
    // and any other is not reported at all.
    if (!area) return effects.onSelf ? std::optional(Aim{from}) : std::nullopt;
    int32_t range = area->Get<int32_t>("range");
    // Areas that depend on a target need one for this; without it, and for other kinds of area,
    // the aim is the caster's place with no target id.
    return (range == SingleTarget || range == AroundTarget) && target ? Aim{target->GetPosition(), target->ServerID}
                                                                      : Aim{from};
}

// A skill that is cast right after a certain other one may become a third one. Where the table has several of these
// take turns, the one that was just used goes to the end of their order.
void MoveToEndOfOrder(const StateParameter& attack) {
    const auto& compose = attack.composeSkillDesc;
    if (!compose || !compose->isOrder) return;
    CoreEntry::gGameDBMgr()->SetComposeSkillOrder(compose->srcSkillID, compose->dstSkillID, compose->composeSkillID);
}

}  // namespace

void ActorCasts::Describe(engine::Type<ActorObj>& type) {
    using Casts = ActorCasts;
    // Scripts know one field by two names here, "curCastSkillID" and "castSkillID". In the other
    // direction, "OnCastSkill" and "GetCurSkillDesc" each stand for two methods with different
    // parameters.
    ActorPart<&ActorObj::Casts>(type)
        .Field<&Casts::CurrentSkillID>("curCastSkillID")
        .Field<&Casts::CurrentSkillID>("castSkillID")
        .Field<&Casts::Targets>("m_TargetList")
        .Field<&Casts::NextClipStartSeconds>("m_actionStartPlayTime")
        .Field<&Casts::Warning>("m_WarningefxObj")
        .Field<&Casts::RunsToAttack>("m_bRunToAttack")
        .Field<&Casts::SkillAfterRun>("m_RuncastSKillID")
        .Method<&Casts::CastOrRunToTarget>("OnRunToAttack")
        .Method<&Casts::Cast>("OnCastSkill")
        .Method<&Casts::CastFromServer>("OnCastSkill")
        .Method<&Casts::RepeatCurrentCast>("DelayCastSkill")
        .Method<&Casts::CastLocally>("CastAnySkill")
        .Method<&Casts::RunIfOutOfRange>("RunForAttack")
        .Method<&Casts::BreakCurrentCast>("BreakSkillWhenAttack")
        .Method<&Casts::BreakCurrentCastByHit>("BreakSkillWhenHit")
        .Method<&Casts::EndStateAndStand>("SkillEnd")
        .Method<&Casts::RefreshTargets>("ChooseSkillTarget")
        .Method<&Casts::TryLongRangeReplacement>("CheckSkillChange")
        .Method<&Casts::ShowSkillScope>("OnShowSkillScope")
        .Method<&Casts::HideSkillScope>("OnHideSkillScope")
        .Method<&Casts::IsSkillReady>("CanCastSkill")
        .Method<&Casts::HasAttackClipPlayedFor>("ComposeSkillCanCastSkill")
        .Method<&Casts::AlwaysTrue>("IsHadLearnSkill")
        .Method<&Casts::FindSkillRow>("GetCurSkillDesc")
        .Method<&Casts::CurrentSkillRow>("GetCurSkillDesc")
        .Method<&Casts::ReachOf>("GetSkillAttackDist")
        .Method<&Casts::SetOneAttackStepIfUnset>("CheckNormalAttackNum")
        .Method<&Casts::RandomNormalAttack>("GetNormalAttack")
        .Method<&Casts::NextNormalAttack>("GetNextNormalAttack");
    type.Static("SwitchNormalAttack", &Casts::NormalAttackSkillID);
}

ActorCasts::ActorCasts(ActorObj& actor) : m_actor(&actor) {}
// A fresh object also forgets the last swap of a skill and the server's last cast, so neither
// affects the next character with this body.
void ActorCasts::Reset() { *this = ActorCasts(*m_actor); }

// --- Casts

void ActorCasts::CastOrRunToTarget(int32_t skillID) {
    // Other characters neither break off their own cast here nor run up to the target.
    if (!m_actor->IsMainPlayer()) return Cast(skillID);
    const ConfigRow skill = SkillRow(skillID);
    const int32_t skillKind = GetSkillKind(skill);
    const bool interrupts = skillKind == SpecialSkill || Column<int32_t>(skill, "priority") == interruptingPriority;
    // The new skill is checked before the break, so that the present cast is not given up for one
    // that cannot start. The server is told first, while CurrentSkillID still names the cast that
    // is broken off.
    if (interrupts && skillID != CurrentSkillID && CanCastAfterBreak(skillID)) {
        log::Info("SendReqBreakSkill SkillID:{0}", CurrentSkillID);
        Send<MsgData_cInterruptCast>(CurrentSkillID);
        BreakCurrentCast(CurrentSkillID);
    }
    // In the middle of a blow the next one is kept for its end, and a magic key strikes beside it.
    if (m_actor->IsInEndure() || (m_actor->IsAttacking() && skillKind == MagicKeySkill)) return Cast(skillID);
    // From here on the row is read directly, so a missing one has to end the call.
    if (!skill) return;
    if (skillKind == SpecialSkill) {
        // A special skill is cast from any distance, and the run for an earlier skill no longer
        // matters.
        RunsToAttack = false;
        return Cast(skillID);
    }
    const ActorObj* target = m_actor->GetSelTarget();
    // The margin of a tenth avoids tiny runs: with "min_dispk" 3 he runs only from beyond 3.3. The
    // skill goes along in the request, as the one to cast after the run.
    if (target &&
        engine::Distance(m_actor->GetPosition(), target->GetPosition()) > skill->Get<float>("min_dispk") * 1.1f)
        m_actor->RequestChangeState(StateParameter(AS_RUN_TO_ATTACK, skillID));
    else
        Cast(skillID);
}

void ActorCasts::Cast(int32_t skillID) {
    const ActorObj* target = m_actor->GetAttackObj();
    // He turns before the skill is checked, so he faces the target even if the skill is then
    // queued or refused. Special skills leave his direction alone.
    if (target && GetSkillKind(SkillRow(skillID)) != SpecialSkill) {
        m_actor->FaceTo(target->GetPosition());
        if (m_actor->m_move) m_actor->m_move->SendDirection2Server(m_actor->GetTransform().Rotation());
    }
    if (!IsSkillReady(skillID)) {
        auto casts = ModuleServer::MS().GSkillCastMgr;
        // Only the main player's skill is kept, and only if a blow is in the way. One that is
        // still cooling is dropped.
        const bool canQueue =
            m_actor->IsMainPlayer() && m_actor->IsInEndure() && !m_actor->Cooldowns().IsCooling(skillID);
        if (casts && canQueue) casts->TryQueueSkill(skillID);
        return;
    }
    // The replacement has passed IsSkillReady by itself, so it needs no second check; -1 keeps the
    // skill that was asked for.
    if (int32_t longRangeSkill = TryLongRangeReplacement(skillID); longRangeSkill != -1) skillID = longRangeSkill;
    // No state change is asked for here, because it would end the blow that goes on.
    if (m_actor->IsAttacking() && GetSkillKind(SkillRow(skillID)) == MagicKeySkill) return CastMagicKeySkill(skillID);

    // This has to come before the state change: the pair of skills is looked up with
    // CurrentSkillID as the earlier one.
    const StateParameter attack = MakeAttackRequest(skillID);
    if (!m_actor->RequestChangeState(attack)) {
        // A magic key works even while the character can do nothing itself.
        if (GetSkillKind(SkillRow(skillID)) == MagicKeySkill) CastMagicKeySkill(skillID);
        return;
    }
    // He may have been running to his target to cast another skill: that run ends, and that skill is not cast.
    RunsToAttack = false;
    // The row is that of CurrentSkillID and not of `skillID`, because the state may have taken up
    // a composed skill instead. It is also kept for RefreshTargets.
    m_lastCastRow = CurrentSkillRow();
    if (GetSkillKind(m_lastCastRow) == MagicKeySkill) HandleMagicKeyUse(skillID, m_lastCastRow);
    if (m_lastCastRow) FindTargetsAndSendCast(CurrentSkillID, m_lastCastRow, Targets);
    MoveToEndOfOrder(attack);
}

void ActorCasts::CastMagicKeySkill(int32_t skillID) {
    // Cast comes here only after it has found the kind to be MagicKeySkill; the row is read
    // without a check further on.
    const ConfigRow row = SkillRow(skillID);
    HandleMagicKeyUse(skillID, row);
    // Works on a copy, so that the targets of the blow that goes on are not replaced by those of
    // the magic key.
    std::vector<int64_t> targets = Targets;
    FindTargetsAndSendCast(skillID, row, targets);
}

StateParameter ActorCasts::MakeAttackRequest(int32_t skillID) const {
    StateParameter attack(AS_ATTACK, skillID);
    // The table is asked for the pair of the last skill and the new one: after A, a cast of B may
    // have a row that names a third skill.
    attack.composeSkillDesc = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(CurrentSkillID, skillID);
    attack.isComposeSkill = attack.composeSkillDesc.Stored();
    return attack;
}

// Starts the cooldown from the skill's table row, without waiting for the server: it fills in the
// server's own message type and hands it to the cast module. Then it triggers the event with the
// skill id and the caster.
void ActorCasts::HandleMagicKeyUse(int32_t skillID, const ConfigRow& skill) {
    MsgData_sCooldown cooldown;
    cooldown.CasterID = m_actor->ServerID;
    cooldown.SkillID = skillID;
    cooldown.CD = skill->Get<int32_t>("cd");
    cooldown.GroupCD = skill->Get<int32_t>("group_cd");
    cooldown.GroupID = skill->Get<int32_t>("group_cd_id");
    if (auto casts = ModuleServer::MS().GSkillCastMgr) casts->OnMagicCollDown(cooldown);
    auto parameter = EventParameter::Get(skillID);
    parameter->objParameter = engine::ToValue(m_actor);
    CoreEntry::gEventMgr()->TriggerEvent(GE_UseMagicKeySkill, parameter);
}

void ActorCasts::FindTargetsAndSendCast(int32_t skillID, const ConfigRow& skill, std::vector<int64_t>& targets) {
    AimEffects effects(skill);
    if (effects.areaID > 0 || effects.moveID > 0) FindTargetAndNearMonsters(skill, targets);
    auto aim = FindAim(*m_actor, effects);
    // Without an aim the server hears nothing and the cast module is not told, but the list of
    // targets may already be new.
    if (!aim) return;
    // The message has only x and z of both places, so no height is sent, and the direction is
    // converted from degrees to radians.
    Vec3 from = m_actor->GetPosition();
    // The request takes the list of targets and gives it back: a copy would ask for memory in each cast.
    MsgData_cCastMagic request(skillID, aim->targetID, aim->position.x, aim->position.z, from.x, from.z,
                               engine::ToRadians(m_actor->GetTransform().Angles().y), std::move(targets));
    // The server doesn't know an opponent whom this client plays, and would take his casts for the player's.
    if (m_actor->mActorType != AT_PVP_PLAYER) Send(request);
    // The list comes back even if the request was not sent; otherwise the caller would be left
    // with a moved-from one.
    targets = std::move(request.TargetList);
    auto casts = ModuleServer::MS().GSkillCastMgr;
    // Only the main player's requests are noted in the cast module.
    if (casts && m_actor->IsMainPlayer()) casts->OnAsked(skillID);
}

void ActorCasts::CastFromServer(int32_t skillID, int64_t casterID, int64_t targetID, double aimX, double aimY) {
    if (skillID == 0 || casterID != m_actor->ServerID) return;
    // A magic key strikes beside its owner's own blow, which goes on.
    if (!m_actor->IsMainPlayer() && m_actor->IsAttacking() && GetSkillKind(SkillRow(skillID)) == MagicKeySkill) return;
    constexpr double lateMessageSeconds = 1;
    // If the server announces the same skill twice in a row, an end that arrives within a second
    // may still belong to the first cast. A repeat at 10 s makes HandleCastEnd ignore such an end
    // until 11 s; a different skill sets 0, which ignores none.
    m_ignoreCastEndUntil = std::exchange(m_serverCastSkill, skillID) == skillID ? GameTime() + lateMessageSeconds : 0;
    auto& selected = m_actor->m_SelectTargetObject;
    // The server's choice replaces the selected target, and stays even if the cast is refused
    // below. He turns only if that character is known here.
    selected = CoreEntry::gActorMgr()->GetActorByServerID(targetID);
    if (selected) m_actor->FaceTo(selected->GetPosition());
    // Only the main player and pets are held to the local conditions; the casts of others are
    // shown as the server announces them.
    if ((m_actor->IsMainPlayer() || m_actor->mActorType == AT_PET) && !IsSkillReady(skillID)) return;
    m_actor->m_CurveMovePos =
        ServerPositionConverter::ConvertToClientPosition({static_cast<float>(aimX), static_cast<float>(aimY)});
    // The server gives no height with the aim, so the caster's own is used.
    m_actor->m_CurveMovePos.y = m_actor->GetPosition().y;
    StateParameter attack(AS_ATTACK, skillID);
    attack.AttackActor = m_actor;
    attack.HitActor = selected;
    m_actor->RequestChangeState(attack);
}

void ActorCasts::HandleCastEnd(int32_t skillID) {
    // The main player's casts end here, not by the server. Anybody else may do something else by now: the next cast, or
    // a stun.
    if (m_actor->IsMainPlayer() || !m_actor->IsAttacking()) return;
    // The exchange uses up the waiting time, so one late end is ignored at most. It runs only if
    // the skill matches, so the end of another skill leaves the time as it is.
    if (skillID == m_serverCastSkill && GameTime() < std::exchange(m_ignoreCastEndUntil, 0)) return;
    // With the skill forgotten, its next cast counts as a first one and no end is ignored for it.
    if (skillID == m_serverCastSkill) m_serverCastSkill = 0;
    // He has moved on to another skill, which this message must not end.
    if (skillID != CurrentSkillID) return;
    // A caster whose blow was broken off staggers first.
    const auto& cast = m_actor->m_AttackState->m_curSkillBase;
    if (!cast || !cast->WasPreparationBroken()) EndStateAndStand(skillID);
}

// Casts the current skill once more, which may itself be a pair in the compose table. The
// scheduled call of this same method is cancelled first, so that it does not come on top of this
// one. Neither the conditions nor the server are asked.
void ActorCasts::RepeatCurrentCast() {
    m_actor->CancelScheduled("DelayCastSkill");
    const StateParameter attack = MakeAttackRequest(CurrentSkillID);
    m_actor->RequestChangeState(attack);
    MoveToEndOfOrder(attack);
}

// Only asks for the state: there is no check of the cooldown, no choice of targets and no message
// from here.
void ActorCasts::CastLocally(int32_t skillID) { m_actor->RequestChangeState(StateParameter(AS_ATTACK, skillID)); }

// Returns true if he is now on his way. The tenth on top is tolerance: a `distance` of 10 makes
// him run only from beyond 11.
bool ActorCasts::RunIfOutOfRange(float distance, ActorObj& target) {
    if (engine::Distance(m_actor->GetPosition(), target.GetPosition()) <= distance * 1.1f) return false;
    m_actor->MoveToPos(target.GetPosition(), !m_actor->IsRunning());
    return true;
}

// The id is not used in either function: whatever is being cast is broken off. They differ in the
// state that they name as the cause, standing or being hit.
void ActorCasts::BreakCurrentCast(int32_t) { m_actor->m_AttackState->BreakSkill(StateParameter(AS_STAND)); }
void ActorCasts::BreakCurrentCastByHit(int32_t) { m_actor->m_AttackState->BreakSkill(StateParameter(AS_BEHIT)); }

// The id is not used, so a caller who must not end a different skill has to compare it first, as
// HandleCastEnd does.
void ActorCasts::EndStateAndStand(int32_t) {
    if (auto state = m_actor->mActorState()) state->Reset();
    m_actor->Stand();
}

int32_t ActorCasts::TryLongRangeReplacement(int32_t skillID) {
    ActorObj* target = m_actor->GetSelTarget();
    // The wait between two swaps holds for the main player only; other characters may swap at each
    // cast.
    if (!target || (m_actor->IsMainPlayer() && GameTime() - m_lastChangeTime < minChangeInterval)) return -1;
    float reach = Column<float>(SkillRow(skillID), "min_dis");
    // Within the reach of the skill itself there is no reason to swap.
    if (engine::Distance(m_actor->GetPosition(), target->GetPosition()) <= reach) return -1;
    int32_t longRangeSkill = CoreEntry::gGameDBMgr()->GetChangeSkillID(skillID, CST_DISTANCE);
    if (longRangeSkill == -1 || !IsSkillReady(longRangeSkill)) return -1;
    // The time is noted only for a swap that takes place, so a failed attempt does not start the
    // wait.
    m_lastChangeTime = GameTime();
    return longRangeSkill;
}

void ActorCasts::ShowSkillScope(int32_t skillID) {
    const ConfigRow skill = SkillRow(skillID);
    // Only the first effect is looked at, and only an area has a scope to show. This also ends the
    // call for an unknown skill before its row is read below.
    if (Column<int32_t>(skill, "e_type_1") != AreaEffect) return;
    auto display = CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill->Get<int32_t>("effect_1"));
    if (!display) return;
    engine::SceneObject* body = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(display->prefabPath);
    auto* preview = body ? body->GetComponent<SkillBase>() : nullptr;
    if (!preview) return;
    preview->Init(m_actor, nullptr, skillID, true);  // beside what it casts, which goes on
    preview->ShowSkillScope();
}

void ActorCasts::HideSkillScope(int32_t) {
    engine::Runtime::Current().Destroy(Warning);
    Warning = nullptr;
}

// --- Targets

void ActorCasts::RefreshTargets() { FindTargetAndNearMonsters(m_lastCastRow, Targets); }

// Fills `targets` with server ids: first the selected target, if it can be hit, then the nearest
// monsters in the area. The old content goes in any case, so a missing skill leaves the list
// empty.
void ActorCasts::FindTargetAndNearMonsters(const ConfigRow& skill, std::vector<int64_t>& targets) const {
    targets.clear();
    if (!skill) return;
    int32_t effect = skill->Get<int32_t>("effect_1");
    auto isInArea = [&](ActorObj& other) {
        return CoreEntry::gSkillMgr()->IsSkillDamageRange(effect, &m_actor->GetTransform(), &other.GetTransform(),
                                                          other.GetColliderRadius());
    };
    const auto& selected = m_actor->m_SelectTargetObject;
    ActorObj* target = m_actor->GetSelTarget();
    // The selected target needs no place among the nearest: it comes first, however far it is
    // within the area.
    if (target && isInArea(*target) && m_actor->IsCanAttack(target)) targets.push_back(target->ServerID);

    // Adds the nearest others. Of two at exactly the same distance, only the later one counts.
    int32_t othersLeft = Column<int32_t>(EffectRow(effect), "max_num") - 1;
    // Nearness is measured from the selected character, even if he was not added above, and from
    // the caster only if none is selected.
    Vec3 center = selected ? selected->GetPosition() : m_actor->GetPosition();
    struct Near {
        float distance;
        size_t index;
        int64_t id;
    };
    auto& nearby = engine::Shared<std::vector<Near>>();  // casts are too many for a new one each time
    // The buffer is shared and may hold the entries of an earlier cast.
    nearby.clear();
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        // The selected one is left out here, since he was dealt with above and would otherwise be
        // listed twice.
        if (!monster || monster == m_actor || monster == selected || !m_actor->IsCanAttack(monster.Get())) continue;
        if (!monster->IsDeath() && isInArea(*monster))
            nearby.push_back({engine::Distance(center, monster->GetPosition()), nearby.size(), monster->ServerID});
    }
    // The index makes the order definite: distances 2, 4, 2 with indexes 0, 1, 2 are sorted as 2,
    // 0, 1.
    std::ranges::sort(nearby, [](const Near& a, const Near& b) {
        return a.distance != b.distance ? a.distance < b.distance : a.index > b.index;
    });
    // Equal distances are neighbours after the sort and the first of them stays: of the indexes 2,
    // 0, 1 above, 2 and 1 are left.
    nearby.erase(std::ranges::unique(nearby, {}, &Near::distance).begin(), nearby.end());
    // With "max_num" 5 up to four others are added, whether or not the selected target took the
    // first place.
    for (size_t i = 0; i < nearby.size() && othersLeft > 0; ++i, --othersLeft) targets.push_back(nearby[i].id);
}

// --- Conditions

bool ActorCasts::CanCastAfterBreak(int32_t skillID) const {
    // Unlike IsSkillReady, this does not ask whether a blow is going on, because the break is
    // about to end it.
    const bool disarmed = m_actor->Holds().IsDisarmed && GetSkillKind(SkillRow(skillID)) == NormalAttackSkill;
    return !disarmed && !m_actor->Cooldowns().IsCooling(skillID) && m_actor->TestCanDo(skillID);
}

bool ActorCasts::IsSkillReady(int32_t skillID) const {
    // The cooldown comes first, so a cooling skill is refused without a look at its row.
    if (m_actor->Cooldowns().IsCooling(skillID)) return false;
    const ConfigRow skill = SkillRow(skillID);
    if (!skill) {
        log::Error("技能配置错误! SkillDesc.xlsx 找不到技能 skillid={0}", skillID);
        return false;
    }
    int32_t skillKind = GetSkillKind(skill);
    // During a blow only a magic key is ready, and a disarmed character lacks just his normal
    // attacks.
    return !(m_actor->IsInEndure() && skillKind != MagicKeySkill) &&
           !(m_actor->Holds().IsDisarmed && skillKind == NormalAttackSkill);
}

bool ActorCasts::IsValidTarget(int32_t skillID, ActorObj& target) const {
    // A friendly skill accepts any target, even a dead one; others need a living one that may be
    // attacked.
    return Column<int32_t>(SkillRow(skillID), "faction_limit") == FriendlySkill ||
           (!target.IsDeath() && m_actor->IsCanAttack(&target));
}

bool ActorCasts::HasAttackClipPlayedFor(float seconds) const {
    // A clip counts as an attack by its name alone, which must contain "attack" in lower case.
    const std::string& clip = m_actor->GetCurPlayAction();
    return clip.find("attack") != clip.npos && m_actor->GetCurActionTime(clip) >= seconds;
}

ConfigRow ActorCasts::CurrentSkillRow() const { return SkillRow(CurrentSkillID); }
ConfigRow ActorCasts::FindSkillRow(int32_t skillID) const { return SkillRow(skillID); }

float ActorCasts::ReachOf(int32_t skillID, ActorObj* target) const {
    const ConfigRow skill = SkillRow(skillID);
    // With a target the reach is half a unit longer: "min_dis" 3 gives 3.5. An unknown skill has a
    // reach of 0.
    return skill ? skill->Get<float>("min_dis") + (target ? 0.5f : 0) : 0;
}

// The steps 0, 1 and 2 give 3000001, 3000002 and 3000003; any other step gives 0, which is no
// skill.
int32_t ActorCasts::NormalAttackSkillID(int32_t step) { return step >= 0 && step < 3 ? firstNormalAttack + step : 0; }

void ActorCasts::SetOneAttackStepIfUnset() {
    // Only a negative number counts as unset. A 0 stays, and NextNormalAttack then returns no
    // skill.
    if (m_actor->normaAttackNum < 0) m_actor->normaAttackNum = 1;
}

int32_t ActorCasts::RandomNormalAttack() const {
    return NormalAttackSkillID(engine::Random::OfThread().Range(0, m_actor->normaAttackNum));
}

int32_t ActorCasts::NextNormalAttack(int32_t& step) const {
    const int32_t steps = m_actor->normaAttackNum;
    if (steps <= 0) return 0;
    // The sum has 64 bits, so that even the greatest `step` does not overflow. With three steps, 0
    // becomes 1 and 2 becomes 0 again; a `step` of -1 begins at 0. The caller's variable is
    // updated for the next call.
    const int64_t next = int64_t{step} + 1;
    step = static_cast<int32_t>(next >= steps ? next % steps : next);
    return NormalAttackSkillID(step);
}

}  // namespace QEND
