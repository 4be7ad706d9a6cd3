/*
 * Gives buffs their influence on the character: holds on his control, scale, revival, protection
 * and whom he fights. The effects call the base OnEnter first, because it sets ownerBuff, from
 * which the durations come. Many then hand a parameter object or themselves to the owner's Holds,
 * and OnExit uses the same object to take back just that hold. For states, limits and scale,
 * OnExit also looks through the owner's other buffs, so that what those have brought goes on.
 */
#include "combat/BuffEffects.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorCasts.h"
#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "combat/Buff.h"
#include "combat/SkillBase.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/TimerState.h"

namespace QEND {
namespace {

// Returns the number in "buff_param"; 0 if the text is no number.
float ParseBuffParameter(const ConfigRow& desc) {
    const float number = engine::ParseOr<float>(Column<std::string>(desc, "buff_param"), 0);
    // Infinity or NaN would spread into scales and times, so they count as no number.
    return std::isfinite(number) ? number : 0;
}

template <class Param>
engine::Ptr<Param> NewControlParam(float keepTime, int32_t iState) {
    // The unit of keepTime depends on the class: limits and fears get milliseconds, charms and
    // disarmings seconds.
    auto param = engine::New<Param>();
    param->keepTime = keepTime;
    param->iState = iState;
    return param;
}

}  // namespace

void Describe(engine::Type<EventBuffEffect::EventBuffType>& type) {
    type.AddNamesOfSmallValues()
        .Name("MONO_TARGET_DEL", EventBuffEffect::MONO_TARGET_DEL)
        .Name("MULT_TEAM_DEL", EventBuffEffect::MULT_TEAM_DEL)
        .Name("MULT_TEAM_ADD", EventBuffEffect::MULT_TEAM_ADD)
        .Name("MULT_ENEMYTEAM_DEL", EventBuffEffect::MULT_ENEMYTEAM_DEL)
        .Name("MULT_ENEMYTEAM_ADD", EventBuffEffect::MULT_ENEMYTEAM_ADD);
}

// --- States

void TimerBasedBuffEffect::Describe(engine::Type<TimerBasedBuffEffect>& type) {
    type.Base<BuffEffect>().Constructor<>().ScriptOnlyFields<&TimerBasedBuffEffect::RelativeState>();
}

void TimerBasedBuffEffect::ReplaceBuff() {
    if (owner) owner->Holds().RestartHoldIfCurrent(RelativeState);
}

void TimerBasedBuffEffect::OnExit() {
    BuffEffect::OnExit();
    // A limit ends with its buff. Other states end by their own time, if they have one.
    if (!owner || !ownerBuff || (ownerBuff->mLife > 0 && RelativeState != AS_LIMIT)) return;
    auto* state = dynamic_cast<HoldingState*>(owner->GetActorState(RelativeState));
    if (!state || state->SecondsLeft() == 0) return;
    // Other buffs may have brought the same state: it lasts as long as the longest of them.
    double longest = 0;
    for (const auto& buff : owner->Buffs().List) {
        auto effect = buff->bFinished ? nullptr : buff->GetBuffEffect<TimerBasedBuffEffect>();
        if (!effect || effect.Get() == this || effect->RelativeState != RelativeState) continue;
        // With 1200 ms and 3000 ms left in two other buffs the state holds for 3 more seconds; a
        // buff without a time makes it last forever, and with no other buff it ends.
        longest = std::max(longest, buff->mLife > 0 ? buff->BuffLife * 0.001 : HoldingState::forever);
    }
    if (longest > 0)
        state->HoldFor(longest);
    else
        state->EndHold();
}

void LimitControlEffect::Describe(engine::Type<LimitControlEffect>& type) {
    type.Base<TimerBasedBuffEffect>().Constructor<>().ScriptOnlyFields<&LimitControlEffect::m_type>();
}

void LimitControlEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    BuffEffect::Init(desc, bearer, givenBy);
    RelativeState = AS_LIMIT;
    m_type = Column<int32_t>(desc, "limitType");
}

void LimitControlEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    if (!owner || !buff) return;
    // A stun has its own state and takes seconds. With RelativeState at AS_DIZZY, a timed one
    // isn't cut short in OnExit but runs out by itself.
    if (m_type == LimitParam::Stunned) {
        auto stun = engine::New<DizzyParam>();
        stun->keepTime = DurationSeconds();
        owner->Holds().EnterStun(stun);
        RelativeState = AS_DIZZY;
    } else if (m_type == LimitParam::Stopped || (m_type >= LimitParam::Rooted && m_type <= LimitParam::Flying)) {
        // Kept, because OnExit recognises its own limit by this object.
        m_limit = NewControlParam<LimitParam>(DurationMilliseconds(), m_type);
        m_limit->bStopActor = m_type == LimitParam::Stopped;
        // The id of the buff's row goes along just for StunnedByBuff; other limits carry 0.
        m_limit->buffid = m_type == LimitParam::StunnedByBuff ? buff->mBuffType : 0;
        owner->Holds().EnterLimit(m_limit);
    } else {
        RelativeState = AS_NONE;  // it is only seen
    }
}

engine::Ptr<LimitParam> LimitControlEffect::FindLimitOfOtherBuff() const {
    engine::Ptr<LimitParam> found;
    for (const auto& buff : owner->Buffs().List) {
        auto effect = buff->bFinished ? nullptr : buff->GetBuffEffect<LimitControlEffect>();
        if (!effect || effect.Get() == this || !effect->m_limit || effect->m_limit->iState == LimitParam::None)
            continue;
        // The first limit in the list is taken, unless it leaves control to the character and a
        // later one takes it: then the later one wins.
        if (!found || (effect->m_limit->TakesControl() && !found->TakesControl())) found = effect->m_limit;
    }
    return found;
}

void LimitControlEffect::OnExit() {
    if (owner) owner->Holds().RemoveLimit(m_limit);
    // Another limit may have taken its place; and that of an earlier buff may still be under way.
    if (m_limit && owner && owner->Holds().Limit == m_limit) {
        // An empty limit ends this one; only then is the other buff's limit put in its place,
        // without entering it anew.
        owner->Holds().EnterLimit(engine::New<LimitParam>());
        if (auto other = FindLimitOfOtherBuff()) owner->Holds().Limit = other;
    }
    m_limit = nullptr;
    // Comes last, and for AS_LIMIT gives the state the time of the longest other buff or ends it.
    TimerBasedBuffEffect::OnExit();
}

void LimitControlEffect::ReplaceBuff() {
    // Calls the base's OnExit, not its own: that would end the limit or bring back another buff's,
    // while OnEnter below sets a new one anyway.
    BuffEffect::OnExit();
    if (owner) owner->Holds().RemoveLimit(m_limit);
    TimerBasedBuffEffect::ReplaceBuff();
    OnEnter(ownerBuff);
}

void FearBuffEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    BuffEffect::Init(desc, bearer, givenBy);
    RelativeState = AS_FEAR;
}

void FearBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    if (owner) owner->Holds().EnterFear(NewControlParam<FearParam>(DurationMilliseconds(), 1));
}

// Charms and disarmings last for their time, even if their buff ends before. Those without a time end with it.

void CharmBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    // DurationSeconds needs the ownerBuff that the base has just set; before that it would return
    // 0.
    m_charm = NewControlParam<CharmParam>(DurationSeconds(), 1);
    if (owner) owner->Holds().Charm(m_charm);
}

void CharmBuffEffect::OnExit() {
    BuffEffect::OnExit();
    if (owner && ownerBuff && ownerBuff->mLife <= 0) owner->Holds().ReleaseHold(HoldKind::Charm, m_charm);
}

void DisarmBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    m_disarm = NewControlParam<DisarmParam>(DurationSeconds(), 1);
    if (owner) owner->Holds().Disarm(m_disarm);
}

void DisarmBuffEffect::OnExit() {
    BuffEffect::OnExit();
    if (owner && ownerBuff && ownerBuff->mLife <= 0) owner->Holds().ReleaseHold(HoldKind::Disarm, m_disarm);
}

// --- Looks

void ScaleBuffEffect::Describe(engine::Type<ScaleBuffEffect>& type) {
    type.Base<BuffEffect>()
        .Constructor<>()
        .ScriptOnlyFields<&ScaleBuffEffect::fRateTime, &ScaleBuffEffect::fBuffScale, &ScaleBuffEffect::fOldScale>();
}

void ScaleBuffEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    BuffEffect::Init(desc, bearer, givenBy);
    float scale = ParseBuffParameter(desc);
    if (scale <= 0) scale = 1;  // a row without a number makes nobody vanish
    fBuffScale = {scale, scale, scale};
    if (!owner) return;
    refNode = &owner->GetTransform();
    refNode->SetLocalScale(fBuffScale);
}

void ScaleBuffEffect::Update(float fElapsed) {
    if (!refNode || !ownerBuff) return;
    const engine::Vec3& wanted = static_cast<float>(ownerBuff->mLife) > fRateTime ? fBuffScale : fOldScale;
    refNode->SetLocalScale(engine::Lerp(refNode->LocalScale(), wanted, std::min(fElapsed * 8, 1.0f)));
}

void ScaleBuffEffect::OnExit() {
    BuffEffect::OnExit();
    // The cast holds because FindSameKindInOtherBuff returns the same class as this one. The other
    // scale takes over: with another buff of scale 2 he goes to 2, not to fOldScale.
    const auto* other = static_cast<const ScaleBuffEffect*>(FindSameKindInOtherBuff());
    if (owner) owner->GetTransform().SetLocalScale(other ? other->fBuffScale : fOldScale);
}

void BoneBuffEffect::Stacking() {
    Buff* buff = ownerBuff;
    BuffEffect::Stacking();
    // The base has replaced this effect by a new one, and this adds one more: one effect becomes
    // two, two become three. The pointer was read first because the base clears ownerBuff.
    if (buff) buff->AddEffect(buff->mBuffType);
}

void OnExitBuffEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    BuffEffect::Init(desc, bearer, givenBy);
    if (sBindPos == "E_Root") sBindPos = "E_root";  // the bodies have a place of its own for it
}

void OnExitBuffEffect::OnExit() {
    BuffEffect::OnExit();
    engine::Ref<engine::Transform> attachedTo;
    // The running visual has gone back to the pool by now, and a second one from the same path is
    // shown for the end. It stays out of boneEffect; EfxAttachActionPool gets its time instead.
    m_exitVisual = CreateVisual(attachedTo, true);
    if (!m_exitVisual) return;
    constexpr float seconds = 2;
    m_exitVisual->GetOrAddComponent<EfxAttachActionPool>()->Init(nullptr, seconds, true);
    OnStealth(owner->m_bStealthState || !owner->Visiable);
}

void OnExitBuffEffect::OnStealth(bool bStealth) {
    BuffEffect::OnStealth(bStealth);
    // On the main player the closing visual isn't switched when his stealth changes.
    if (m_exitVisual && owner && !owner->IsMainPlayer()) m_exitVisual->SetActive(!bStealth);
}

// --- Life

void RebornEffect::Describe(engine::Type<RebornEffect>& type) {
    type.Base<BuffEffect>().Constructor<>().Methods<&RebornEffect::OnEventDie>();
}

void RebornEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_DIE, Handler());
}

void RebornEffect::OnExit() {
    BuffEffect::OnExit();
    CoreEntry::gEventMgr()->RemoveListener(GE_EVENT_DIE, Handler());
}

void RebornEffect::OnEventDie(GameEvent, EventParameter* parameter) {
    // Without the owner nothing can match any more, so the effect stops listening by itself.
    if (!owner) return CoreEntry::gEventMgr()->RemoveListener(GE_EVENT_DIE, Handler());
    if (!parameter || bFinished || parameter->goParameter != &owner->Owner()) return;
    // Marks the buff before the revival, so one buff revives once, even if another death is
    // reported before the buff is removed.
    if (ownerBuff) ownerBuff->FinishEffect();
    owner->ForceToRevive();
}

void RecoverBuffEffect::Describe(engine::Type<RecoverBuffEffect>& type) {
    type.Base<BuffEffect>().Constructor<>().ScriptOnlyFields<&RecoverBuffEffect::keepTime>();
}

void RecoverBuffEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    BuffEffect::Init(desc, bearer, givenBy);
    keepTime = ParseBuffParameter(desc) * 0.001f;
}

void RecoverBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    ProtectFromDamage();
}

void RecoverBuffEffect::ReplaceBuff() {
    // Read again, because ProtectFromDamage may have put the buff's duration in place of a 0.
    keepTime = ParseBuffParameter(effectDesc) * 0.001f;
    ProtectFromDamage();
}

void RecoverBuffEffect::ProtectFromDamage() {
    // A 0 from the row means as long as the buff, which is known from OnEnter on.
    if (keepTime == 0) keepTime = DurationSeconds();
    // The effect itself is the key by which OnExit releases the hold.
    if (owner) owner->Holds().ProtectFromDamage(keepTime, engine::Ptr<engine::Record>(this));
}

void RecoverBuffEffect::OnExit() {
    BuffEffect::OnExit();
    if (owner) owner->Holds().ReleaseHold(HoldKind::DamageProtection, engine::Ptr<engine::Record>(this));
}

// --- Whom it fights

void DuelBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    // The opponent is whom the attack under way has hit; without such an attack nobody is
    // remembered.
    if (!owner || !owner->IsAttacking() || !owner->m_AttackState) return;
    const auto& cast = owner->m_AttackState->m_curSkillBase;
    if (cast && cast->m_hitActor)
        owner->Buffs().RememberDuelOpponent(&cast->m_hitActor->Owner(), Column<float>(effectDesc, "last_time"));
}

void DuelBuffEffect::OnExit() {
    BuffEffect::OnExit();
    if (owner) owner->Buffs().RememberDuelOpponent(nullptr, 0);
}

void TauntBuffEffect::Describe(engine::Type<TauntBuffEffect>& type) {
    type.Base<BuffEffect>()
        .Constructor<>()
        .ScriptOnlyFields<&TauntBuffEffect::curSkillID, &TauntBuffEffect::skillIndex, &TauntBuffEffect::skillDesc,
                          &TauntBuffEffect::tag, &TauntBuffEffect::hasAI>()
        .Methods<&TauntBuffEffect::FroceToNormalAttack>();
}

void TauntBuffEffect::OnEnter(Buff* buff) {
    BuffEffect::OnEnter(buff);
    skillIndex = -1;
    if (!owner) return;
    owner->ReqirueCanNotBeControlledByInput();
    FroceToNormalAttack();
    // OnExit hands this object to RemoveLimit to allow skills again.
    tag = owner->Holds().ForbidSkills();
    auto* agent = owner->GetComponent<engine::BehaviorAgent>();
    // Remembers whether the agent ran, so that OnExit doesn't start one that was already off.
    hasAI = agent && agent->Enabled();
    if (hasAI) agent->SetEnabled(false);
}

void TauntBuffEffect::FroceToNormalAttack() {
    if (!owner || !giver) return;
    curSkillID = owner->Casts().NextNormalAttack(skillIndex);
    // Update takes the range from this row, so it has to belong to the attack chosen last.
    skillDesc = SkillRow(curSkillID);
    owner->FaceTo(giver->GetPosition());
    owner->SelectTarget(giver.Get());
    owner->Casts().CastOrRunToTarget(curSkillID);
}

void TauntBuffEffect::Update(float) {
    if (!owner || !IsActiveInWorld(giver)) return;
    const bool runs = owner->Casts().RunIfOutOfRange(Column<float>(skillDesc, "min_dispk"), *giver);
    // Attacks again when he is in range, under control and not in an attack; otherwise, also while
    // he runs, he is turned to the giver.
    if (!runs && !owner->IsAttacking() && owner->CanChangeAttack() && !owner->IsNonControl())
        FroceToNormalAttack();
    else
        owner->FaceTo(giver->GetPosition());
}

void TauntBuffEffect::OnExit() {
    BuffEffect::OnExit();
    if (!owner) return;
    owner->Holds().RemoveLimit(tag);
    owner->ReleaseCanNotBeControlledByInput();
    auto* agent = hasAI ? owner->GetComponent<engine::BehaviorAgent>() : nullptr;
    if (agent) agent->SetEnabled(true);
}

}  // namespace QEND
