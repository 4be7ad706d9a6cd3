// What takes a character out of its own hands for a while.
#include "actor/ActorObj.h"
#include "core/Log.h"
#include "motion/ActorState.h"
#include "motion/TimerState.h"

namespace QEND {

void ActorObj::DescribeControl(engine::Type<ActorObj>& type) {
    type.Method("OnEnterDizzy", &ActorObj::OnEnterDizzy)
        .Method("OnEnterFear", &ActorObj::OnEnterFear)
        .Method("OnEnterLimit", &ActorObj::OnEnterLimit)
        .Method("OnEnterSheep", &ActorObj::OnEnterSheep)
        .Method("SetTimerStateParam", &ActorObj::SetTimerStateParam)
        .Method("OnResetTimerState", &ActorObj::OnResetTimerState)
        .Method("OnEnterCharm", &ActorObj::OnEnterCharm)
        .Method("CharmExitState", &ActorObj::CharmExitState)
        .Method("OnEnterDisarm", &ActorObj::OnEnterDisarm)
        .Method("DisarmExitState", &ActorObj::DisarmExitState)
        .Method("OnStealthState", &ActorObj::OnStealthState)
        .Method("IsInStealthState", &ActorObj::IsInStealthState)
        .Method("SetQiJue", &ActorObj::SetQiJue)
        .Method("IsInQiJue", &ActorObj::IsInQiJue)
        .Method("CheckIfBossNotQiJue", &ActorObj::CheckIfBossNotQiJue)
        .Method("CheckIfNotBossOrInQijue", &ActorObj::CheckIfNotBossOrInQijue)
        .Method("AddLimitParam", &ActorObj::AddLimitParam)
        .Method("RemoveLimiParam", &ActorObj::RemoveLimiParam)
        .Method("ForbidToUseSkill", &ActorObj::ForbidToUseSkill)
        .Method("AllowToUseSkill", &ActorObj::AllowToUseSkill);
}

// --- Into a state that holds it

void ActorObj::OnEnterDizzy(const engine::Ptr<DizzyParam>& param) {
    dizzyParam = param;
    Overpower(AS_DIZZY, nullptr);
}

void ActorObj::OnEnterFear(const engine::Ptr<FearParam>& param) {
    fearParam = param;
    if (param && param->keepTime != 0 && !m_bIsTower) Overpower(AS_FEAR, param);
}

void ActorObj::OnEnterLimit(const engine::Ptr<LimitParam>& param) {
    limitParam = param;
    if (param && param->keepTime != 0 && curActorState() != AS_LIMIT) Overpower(AS_LIMIT, param);
}

void ActorObj::OnEnterSheep(const engine::Ptr<SheepParam>& param) {
    if (!param || m_bIsTower || (CheckIfBossNotQiJue() && param->iState != 0)) return;
    if (m_bStealthState) OnStealthState(false, false);
    sheepParam = param;
    if (!limitParam) limitParam = engine::New<LimitParam>();
    bool begins = param->keepTime != 0;
    limitParam->iState = begins ? LimitParam::Silenced : LimitParam::None;
    if (begins) {
        Overpower(AS_SHEEP, param);
    } else {
        param->iState = 0;
        if (curActorState() == AS_SHEEP) Stand();
    }
}

void ActorObj::Overpower(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param) {
    if (m_IActorState) m_IActorState->Reset();
    StateParameter wish(state);
    SetTimerStateParam(wish, param);
    RequestChangeState(wish);
}

void ActorObj::SetTimerStateParam(const StateParameter& stateParam, const engine::Ptr<TimerStateParam>& param) {
    if (auto* timed = dynamic_cast<TimerState*>(GetActorState(stateParam.state))) timed->Param = param;
}

void ActorObj::OnResetTimerState(ACTOR_STATE stateFlag) {
    if (curActorState() != stateFlag) return;
    if (auto* timed = dynamic_cast<TimerState*>(m_IActorState.Get())) timed->ResetTimer();
}

// --- Charm and disarm

void ActorObj::OnEnterCharm(const engine::Ptr<CharmParam>& param) {
    if (!param || !hitActorObject || mActorType == AT_BOSS || m_bIsTower) return;
    // A second one goes by the side that it was on before the first.
    if (!m_bCharmState) m_OldTeamType = m_TeamType;
    m_bCharmState = true;
    int32_t master = hitActorObject->m_TeamType;
    if (m_OldTeamType == 1 && master == 3)
        m_TeamType = 3;
    else if (m_OldTeamType == 2)
        m_TeamType = master == 1 ? 3 : 1;
    else if (m_OldTeamType == 3 && master == 1)
        m_TeamType = 1;
    Reschedule("CharmExitState", param->keepTime);
}

void ActorObj::CharmExitState() {
    CancelScheduled("CharmExitState");
    if (std::exchange(m_bCharmState, false)) m_TeamType = m_OldTeamType;
}

void ActorObj::OnEnterDisarm(const engine::Ptr<DisarmParam>& param) {
    if (!param) return;
    m_bDisarmState = true;
    Reschedule("DisarmExitState", param->keepTime);
}

void ActorObj::DisarmExitState() {
    CancelScheduled("DisarmExitState");
    m_bDisarmState = false;
}

// --- Stealth

void ActorObj::OnStealthState(bool bStealth, bool bAlwayHide) {
    if (bStealth && curActorState() == AS_SHEEP) return;
    m_bStealthState = bStealth;
    bool seesHimself = IsMainPlayer() && !bAlwayHide;
    if (seesHimself) StealthSelf(bStealth);
    if (!bStealth) {
        if (!IsDeath() && Visiable) {
            ShowBlobShadow();
            ShowSelf();
        }
        BuffOnStealth(false);
    } else if (!seesHimself) {
        HideBlobShadow();
        HideSelf();
        BuffOnStealth(true);
    }
}

bool ActorObj::IsInStealthState(const ActorObj* target) const {
    return m_bStealthState && !(target && target->m_bIsTower);
}

// --- Further limits

void ActorObj::AddLimitParam(const engine::Ptr<LimitParam>& v) {
    if (!v || std::ranges::find(actorLimitList, v) != actorLimitList.end()) return;
    actorLimitList.push_back(v);
    log::Warning("actorLimitList size:{0}", actorLimitList.size());
}

void ActorObj::RemoveLimiParam(const engine::Ptr<LimitParam>& v) { std::erase(actorLimitList, v); }

engine::Ptr<LimitParam> ActorObj::ForbidToUseSkill() {
    auto tag = engine::New<LimitParam>();
    tag->iState = LimitParam::Silenced;
    AddLimitParam(tag);
    return tag;
}

}  // namespace QEND
