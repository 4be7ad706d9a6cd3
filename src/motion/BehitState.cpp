/*
 * Shows a blow on a character, and moves it when it is thrown back. Enter notes the attacker and
 * the hit, then hands over to GravityMotionBase or goes on to DoBehitEx, which plays the clip and
 * schedules ExitBehitState. GetBeHitInfo works out from the tables how the hit shows, and on the
 * way sets flags and may break off a cast. The throw runs apart from this: OnBehitMove stores its
 * start, direction and speed, and FrameUpdate moves the character until the distance is covered or
 * the way is blocked.
 */
#include "motion/BehitState.h"

#include "actor/ActorCasts.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/MonsterObj.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "fx/AudioMgr.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BaseTool.h"
#include "motion/GravityMotionBase.h"
#include "motion/SceneDataMgr.h"

namespace QEND {
namespace {

constexpr const char* hitClip = "hit001";

bool IsFighter(const ActorObj& actor) {
    return actor.mActorType == AT_BOSS || actor.mActorType == AT_LOCAL_PLAYER || actor.mActorType == AT_PVP_PLAYER;
}

}  // namespace

BehitState::BehitState() : IActorState(AS_BEHIT) {}

void BehitState::Describe(engine::Type<BehitState>& type) {
    using Self = BehitState;
    type.Base<IActorState>()
        .ScriptOnlyFields<&Self::m_isHitDownState, &Self::m_uuid, &Self::m_curSkillID, &Self::exitStateTime>()
        .Properties<&Self::AttackerActor>()
        .Methods<&Self::GetBeHitInfo, &Self::OnBehitMove, &Self::PlayBehitSound, &Self::ExitBehitState, &Self::EndThrow,
                 &Self::RecoverShader, &Self::RemoveShader, &Self::NonControlEnd>();
}

void BehitState::ActionAndTime::Describe(engine::Type<ActionAndTime>& type) {
    type.Fields<&ActionAndTime::strAction, &ActionAndTime::needTime>();
}

void BehitState::BehitInfo::Describe(engine::Type<BehitInfo>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&BehitInfo::strActionArry, &BehitInfo::NonControlTime, &BehitInfo::moveTime,
                          &BehitInfo::exitStateTime>();
}

// --- The hit

void BehitState::Enter() {
    m_curSkillID = CurParam.skillID;
    // A hit that names no attacker keeps the one before, until OnDisabled clears it.
    if (CurParam.AttackActor) m_attack = CurParam.AttackActor;
    m_behitParame = m_actor->Hits().LastHit;
    m_gravityMotionBase = m_actor->GetComponent<GravityMotionBase>();
    auto* monster = dynamic_cast<MonsterObj*>(m_actor.Get());
    if (monster && monster->IsVip) monster->VipIsUnderAttack();
    // Ends the brightened look 0.2 seconds after a hit by the main player. Exit ends it too, in
    // case the state is over sooner.
    if (m_actor->m_bUseBehitColor && !m_actor->m_bIsTower && m_attack && m_attack->IsMainPlayer())
        Schedule<&BehitState::RecoverShader>(0.2);
    if (m_actor->Hits().IsGuardBroken()) CoreEntry::gEventMgr()->TriggerEvent(GE_Boss_QiJue);
    // Under the gravity state the other component shows the hit, and nothing below runs: no turn,
    // no clip and no scheduled end from here.
    if (m_gravityMotionBase && m_gravityMotionBase->isUseGravityState()) return m_gravityMotionBase->DoBehit();

    // An earlier blow goes on throwing it back: for the server it stands at the end of that way already.
    m_isHitDownState = m_isNonControl = m_isNonControlProtect = false;
    if (m_gravityMotionBase) m_gravityMotionBase->BreakExitBehitState();
    // The main player and carts keep their facing; others turn to the attacker if bHitTurn()
    // allows it.
    if (m_attack && !m_actor->IsMainPlayer() && m_actor->mActorType != AT_MECHANICS && m_actor->bHitTurn()) {
        CoreEntry::gEventMgr()->TriggerEvent(GE_AutoUseMagicKeySkill);
        m_actor->FaceTo(m_attack->GetPosition());
    }
    DoBehitEx();
}

void BehitState::DoBehitEx() {
    // Called for its effects, as the result isn't used here: it sets m_isHitDownState and may
    // break off a cast. That happens ahead of the check for buffs, so it holds for their damage as
    // well.
    GetBeHitInfo(m_actor->resid, m_curSkillID);
    if (m_behitParame) {
        // The damage of a buff is no blow: the state ends at once.
        if (m_behitParame->displayType == DDT_BUFF) return Schedule<&BehitState::ExitBehitState>(0);
        auto info = m_behitParame->damgageInfo;
        if (info) PlayBehitSound(info->behitActor.Get(), info->attackActor.Get(), SkillRow(m_curSkillID));
    }
    // The state lasts as long as this clip, not for the exitStateTime in the BehitInfo, which is a
    // separate value.
    exitStateTime = m_actor->GetActionLength(hitClip);
    // AnimationMgr skips a clip that plays already. Stopping first lets a second hit show from its
    // beginning.
    m_actor->StopAll();
    m_actor->PlayAction(hitClip, false);
    if (m_actor->ListedAs() == ActorList::Monsters) m_actor->StopMove(true);
    // A missing clip has length 0; the state then still lasts 0.1 seconds.
    Schedule<&BehitState::ExitBehitState>(exitStateTime > 0 ? exitStateTime : 0.1);
}

engine::Ptr<BehitState::BehitInfo> BehitState::GetBeHitInfo(int32_t, int32_t skillID) {
    // Uses the last record again unless somebody has kept it: hits are many.
    if (!m_info || m_info->OwnerCount() > 1) m_info = engine::New<BehitInfo>();
    // The record may still hold the last hit, so it is emptied before the early returns below.
    m_info->strActionArry.clear();
    m_info->NonControlTime = m_info->moveTime = m_info->exitStateTime = 0;
    const engine::Ptr<BehitInfo> info = m_info;
    const ConfigRow& skill = SkillRow(skillID);
    if (!skill || !m_actor) return info;
    ActorObj& actor = *m_actor;
    int32_t weight = skill->Get<int32_t>("skillweight");
    const auto& hit = actor.Hits().LastHit;
    // A positive weight in the hit itself goes before the one in the skill's row.
    if (hit && hit->damgageInfo && hit->damgageInfo->weight > 0) weight = hit->damgageInfo->weight;

    // Adds a clip with its length. exitStateTime becomes the length of the clip added last, not a
    // sum.
    auto add = [&](const std::string& clip) {
        info->strActionArry.push_back({clip, actor.GetActionLength(clip)});
        info->exitStateTime = info->strActionArry.back().needTime;
    };
    auto display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, actor.BodyType);
    // With no entry for this weight and body, fighters hitting each other still show a short
    // stagger. For others the record stays empty.
    if (!display) {
        if (m_attack && IsFighter(actor) && IsFighter(*m_attack)) {
            add(hitClip);
            info->moveTime = 0.1f;
        }
        return info;
    }

    const bool boss = actor.mActorType == AT_BOSS;
    const BehitType type = display->behitType;
    bool breaks = false;
    // From milliseconds: a keepTime of 500 gives 0.5.
    info->NonControlTime = static_cast<float>(display->nonControlSet.keepTime) * 0.001f;
    // Just the first clip of the list is used, and none for other kinds of hit.
    if (display->actionList && !display->actionList->empty() &&
        (type == BT_NORMAL || type == BT_HITBACK || type == BT_HITDOWN))
        add(display->actionList->front());
    if (type == BT_NORMAL) {
        info->moveTime = 0.5f;
        breaks = boss;
    } else if (type == BT_HITBACK) {
        breaks = m_attack && m_attack->mActorType == AT_BOSS &&
                 GetSkillKind(actor.Casts().CurrentSkillRow()) == NormalAttackSkill;
    } else if (type == BT_HITDOWN) {
        // Ends the state before the clip does: a clip of 1.2 seconds gives 1.0, or 0.7 for a boss.
        // The clip's own needTime keeps its full length.
        info->exitStateTime -= boss ? 0.5f : 0.2f;
        m_isHitDownState = true;
        if (boss || actor.IsMainPlayer()) m_isNonControlProtect = true;
    }
    if (breaks) {
        // This clears the attack's ID and endurance at once, but the skill itself ends only if its
        // CanBreakSkill agrees.
        if (auto* attack = dynamic_cast<AttackState*>(actor.GetActorState(AS_ATTACK)))
            attack->BreakSkill(StateParameter(AS_BEHIT, skillID));
    }
    if (display->nonControlSet.canReset) {
        // Adds the full clip to the time without control: a keepTime of 500 and a clip of 1.2
        // seconds give 1.7.
        for (const ActionAndTime& action : info->strActionArry) info->NonControlTime += action.needTime;
    }
    return info;
}

void BehitState::PlayBehitSound(ActorObj* BeHitActor, ActorObj* AttackActor, const ConfigRow& skillDesc) {
    if (!BeHitActor || !AttackActor || !skillDesc) return;
    if (!BeHitActor->IsMainPlayer() && !AttackActor->IsMainPlayer()) return;
    std::string clip;
    // A skill for which no clip comes out stays silent.
    if (AudioCore::GenerateAudio(skillDesc->Get<int32_t>("behit_sound"), clip) && !clip.empty())
        BeHitActor->PlaySound2(clip);
}

// --- Its end

void BehitState::ExitBehitState() {
    // A direct call can come before the timer, which would otherwise fire again later. While the
    // character is carried, the method puts itself off by 0.1 seconds at a time.
    CancelScheduled<&BehitState::ExitBehitState>();
    // A projectile carries the character, and lets it fall in the end.
    if (m_actor && m_actor->ForcedMotion().IsCarried && m_actor->ForcedMotion().IgnoresThrows &&
        m_actor->ForcedMotion().Carrier)
        return Schedule<&BehitState::ExitBehitState>(0.1);
    m_isNonControl = m_isNonControlProtect = false;
    // A hold that is waiting goes before standing.
    if (m_actor) m_actor->Holds().EnterNextHoldOrStand();
}

void BehitState::Exit(const StateParameter&) {
    // m_bHitBack is left alone, so a throw outlasts the state.
    m_isNonControl = m_isNonControlProtect = m_isHitDownState = false;
    // After a flight, the end of this state is scheduled. It would end the next state as well, so it is called off.
    if (m_gravityMotionBase) m_gravityMotionBase->BreakExitBehitState();
    RecoverShader();
    m_actor->ForcedMotion().EndCurveMove(m_uuid);
}

void BehitState::OnDisabled() {
    IActorState::OnDisabled();
    m_bHitBack = m_isHitDownState = false;
    // Otherwise the next hit without an attacker would be put down to this one.
    m_attack = nullptr;
}

void BehitState::RecoverShader() {
    if (m_actor) m_actor->CancelBrightenShader();
}

void BehitState::RemoveShader() {
    if (m_actor) m_actor->RemoveShader("Qalmi/VNContour");
}

void BehitState::NonControlEnd() {
    if (m_actor && m_actor->IsMainPlayer()) m_isNonControl = false;
}

// --- Thrown back

float BehitState::OnBehitMove(float backDistance, float backTime, const engine::Vec3&, const engine::Vec3& vDir,
                              int32_t nSpeed) {
    // Even a call that begins no throw ends the one before.
    m_bHitBack = false;
    // Written as a negation so that a distance that is not a number is refused as well.
    if (!(backDistance > 0) || nSpeed <= 0 || !m_actor) return 0;
    m_backDistance = backDistance;
    m_backSrcPos = m_actor->GetPosition();
    m_bHitBack = true;
    m_backBeginTime = GameTime();
    m_backDir = engine::Unit(vDir);
    m_backSpeed = static_cast<float>(nSpeed);
    // The time is only handed back. How long the throw lasts follows from distance and speed: 6 at
    // a speed of 12 takes 0.5 seconds.
    return backTime;
}

void BehitState::FrameUpdate() {
    if (!m_bHitBack || !m_actor) return;
    // Measured from the start of the throw instead of added up per frame, so the frame rate
    // doesn't change the way.
    float travelled = m_backSpeed * static_cast<float>(GameTime() - m_backBeginTime);
    // Set before the move, so that the last frame still places the character. With distance 3 and
    // speed 10, after 0.35 seconds `travelled` is 3.5: the flag goes off, and the character lands
    // at exactly 3.
    m_bHitBack = travelled < m_backDistance;
    const engine::Vec3 from = m_actor->GetPosition();
    engine::Vec3 next = m_backSrcPos + m_backDir * std::min(travelled, m_backDistance);
    // The throw follows the ground: a slope in m_backDir is dropped, and the search for the ground
    // starts from the present height.
    next.y = from.y;
    const auto ground = SceneDataMgr::Instance().FindGroundHeight(next);
    // Without ground, or on a blocked cell, the throw ends and the character stays at its last
    // place.
    if (ground && CoreEntry::gBaseTool()->CanMoveToPos(from, next, m_actor->GetColliderRadius()))
        m_actor->SetPosition({next.x, *ground, next.z});
    else
        m_bHitBack = false;
}

}  // namespace QEND
