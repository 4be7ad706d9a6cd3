// What takes a character out of its own hands for a while.
#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "motion/ActorState.h"
#include "motion/TimerState.h"

namespace QEND {

void ActorObj::DescribeControl(engine::Type<ActorObj>& type) {
    // CharmExitState and DisarmExitState are also the names by which the table of ends further
    // down schedules them, so a new name has to be changed in both places.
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
    // The param is kept here and does not go on to the state; Overpower gets just the time, or 0
    // for a null param.
    dizzyParam = param;
    Overpower(AS_DIZZY, nullptr, param ? param->keepTime : 0);
}

// The param is stored even if no fear begins, as for null, a keepTime of 0 or a tower.
void ActorObj::OnEnterFear(const engine::Ptr<FearParam>& param) {
    fearParam = param;
    if (param && param->keepTime != 0 && !m_bIsTower) Overpower(AS_FEAR, param, param->Seconds());
}

// A null param or a keepTime of 0 means the end of a limit: it replaces limitParam without a
// change of state, also on a dead character.
void ActorObj::OnEnterLimit(const engine::Ptr<LimitParam>& param) {
    const bool begins = param && param->keepTime != 0;
    if (begins && IsDeath()) return;  // it would outlast his death
    // One that only forbids something does not take the place of one that holds it.
    if (!begins || param->TakesControl() || !limitParam || !limitParam->TakesControl()) limitParam = param;
    if (begins) Overpower(AS_LIMIT, param, param->Seconds());
}

// A param with a keepTime of 0 ends the spell. The boss test spares an iState of 0, so such a
// param still reaches a boss.
void ActorObj::OnEnterSheep(const engine::Ptr<SheepParam>& param) {
    if (!param || m_bIsTower || (CheckIfBossNotQiJue() && param->iState != 0)) return;
    // Stealth ends before the change, since OnStealthState refuses to begin it on a sheep and the
    // two are not meant to overlap.
    if (m_bStealthState) OnStealthState(false, false);
    sheepParam = param;
    if (param->keepTime != 0) return Overpower(AS_SHEEP, param, param->Seconds());
    param->iState = 0;
    if (curActorState() == AS_SHEEP) static_cast<HoldingState*>(m_IActorState.Get())->TimeOver();
}

// Readies the state completely, with its actor, param and time, before deciding whether to enter
// it. A hold that does not take over now thus still has its time, and LetGo can turn to it later.
void ActorObj::Overpower(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param, double seconds) {
    if (IsDeath()) return;
    auto* next = static_cast<HoldingState*>(GetActorState(state));
    next->m_actor = this;
    StateParameter wish(state);
    SetTimerStateParam(wish, param);
    next->HoldAtLeast(seconds);
    // A second limit changes what the first one forbids. One that only forbids something frees nobody.
    const auto* now = dynamic_cast<HoldingState*>(m_IActorState.Get());
    // Dizzy while dizzy just gets its time and returns here; a limit on a limit goes on and is
    // entered anew. Between different states, one that takes control gives way only to another
    // that does.
    if (now && (now == next ? state == AS_LIMIT : now->TakesControl() && !next->TakesControl())) return;
    if (m_IActorState) m_IActorState->Reset();
    RequestChangeState(wish);
}

// Called when one hold is over. With 2 left on fear and 5 on sheep he becomes a sheep; with
// nothing left he stands.
void ActorObj::LetGo() {
    HoldingState* next = nullptr;
    for (auto* state : Owner().GetComponents<HoldingState>()) {
        if (state->Left() == 0 || !state->TakesControl()) continue;
        // A hold that he is already in stays, even if another has more time left.
        if (state->IsPresent()) return;
        if (!next || state->Left() > next->Left()) next = state;
    }
    if (next)
        EnterState(StateParameter(next->m_state));
    else
        Stand();
}

// A state that is no TimerState has no place for a param, and the call does nothing.
void ActorObj::SetTimerStateParam(const StateParameter& stateParam, const engine::Ptr<TimerStateParam>& param) {
    if (auto* timed = dynamic_cast<TimerState*>(GetActorState(stateParam.state))) timed->Param = param;
}

void ActorObj::OnResetTimerState(ACTOR_STATE stateFlag) {
    if (curActorState() != stateFlag) return;
    if (auto* timed = dynamic_cast<TimerState*>(m_IActorState.Get())) timed->ResetTimer();
}

// --- For a while, by several

namespace {

// Both members must mean the same method: the name is for the scheduled call, the pointer for the
// immediate one.
struct End {
    const char* name;
    void (ActorObj::*call)();
};
// The rows stand in the order of HoldKind, whose value is the index in EndFor. A new kind needs
// its row at the same place.
constexpr End ends[] = {{"CharmExitState", &ActorObj::CharmExitState},
                        {"DisarmExitState", &ActorObj::DisarmExitState},
                        {"ResetRecoverHealth", &ActorObj::ResetRecoverHealth}};

const End& EndFor(HoldKind how) { return ends[static_cast<size_t>(how)]; }

}  // namespace

// Adds a holder and moves the end to the last one. At time 100, A for 5 and B for 8 give 105 and
// 108, so the end is due in 8; if B lets go at 102, it is due in 3. The same holder again replaces
// its entry, while a null one adds another.
void ActorObj::HoldFor(HoldKind how, double seconds, const engine::Ptr<engine::Record>& who) {
    if (who) std::erase_if(m_holders, [&](const HeldBy& each) { return each.how == how && each.who == who; });
    m_holders.push_back({how, who, GameTime() + seconds});
    LetGo(how, nullptr);
}

// With a null holder it just drops what has expired and works out the end again. An entry that
// ends at this very moment stays and is scheduled with a delay of 0.
void ActorObj::LetGo(HoldKind how, const engine::Ptr<engine::Record>& who) {
    std::erase_if(m_holders, [&](const HeldBy& each) {
        return each.how == how && ((who && each.who == who) || each.until < GameTime());
    });
    // Stands for nobody left, which relies on end times not being negative.
    double last = -1;
    for (const HeldBy& each : m_holders) {
        if (each.how == how) last = std::max(last, each.until);
    }
    if (last < 0)
        (this->*EndFor(how).call)();
    else
        Reschedule(EndFor(how).name, last - GameTime());
}

// Drops the scheduled call together with the holders. A call left over from an early end would cut
// the next hold short.
void ActorObj::EndOf(HoldKind how) {
    std::erase_if(m_holders, [&](const HeldBy& each) { return each.how == how; });
    CancelScheduled(EndFor(how).name);
}

void ActorObj::OnEnterCharm(const engine::Ptr<CharmParam>& param) {
    if (!param || !hitActorObject || mActorType == AT_BOSS || m_bIsTower) return;
    // A second one goes by the side that it was on before the first.
    if (!m_bCharmState) m_OldTeamType = m_TeamType;
    m_bCharmState = true;
    // The side before the charm decides: 1 charmed by 3 becomes 3, 3 charmed by 1 becomes 1, and 2
    // becomes 3 if charmed by 1, otherwise 1.
    int32_t master = hitActorObject->m_TeamType;
    if (m_OldTeamType == 1 && master == 3)
        m_TeamType = 3;
    else if (m_OldTeamType == 2)
        m_TeamType = master == 1 ? 3 : 1;
    else if (m_OldTeamType == 3 && master == 1)
        m_TeamType = 1;
    HoldFor(HoldKind::Charm, param->keepTime, param);
}

void ActorObj::CharmExitState() {
    EndOf(HoldKind::Charm);
    // The flag is cleared and tested in one step, so a call without a charm does not write an old
    // team back.
    if (std::exchange(m_bCharmState, false)) m_TeamType = m_OldTeamType;
}

void ActorObj::OnEnterDisarm(const engine::Ptr<DisarmParam>& param) {
    if (!param) return;
    m_bDisarmState = true;
    HoldFor(HoldKind::Disarm, param->keepTime, param);
}

void ActorObj::DisarmExitState() {
    EndOf(HoldKind::Disarm);
    m_bDisarmState = false;
}

// --- Stealth

void ActorObj::OnStealthState(bool bStealth, bool bAlwayHide) {
    // A sheep cannot begin stealth, but ending it is let through.
    if (bStealth && curActorState() == AS_SHEEP) return;
    m_bStealthState = bStealth;
    // The main player goes on seeing himself by way of StealthSelf, unless bAlwayHide asks for
    // full hiding.
    bool seesHimself = IsMainPlayer() && !bAlwayHide;
    if (seesHimself) StealthSelf(bStealth);
    if (!bStealth) {
        // The dead and those not Visiable stay hidden when stealth ends; their buffs are told all
        // the same.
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

// Towers see through stealth. Without a target the answer is the plain flag.
bool ActorObj::IsInStealthState(const ActorObj* target) const {
    return m_bStealthState && !(target && target->m_bIsTower);
}

// --- Further limits

void ActorObj::AddLimitParam(const engine::Ptr<LimitParam>& v) {
    // The list holds each param object once, and RemoveLimiParam takes it out by the same object.
    if (!v || std::ranges::find(actorLimitList, v) != actorLimitList.end()) return;
    actorLimitList.push_back(v);
    log::Warning("actorLimitList size:{0}", actorLimitList.size());
}

void ActorObj::RemoveLimiParam(const engine::Ptr<LimitParam>& v) { std::erase(actorLimitList, v); }

// The returned tag is the key to lifting the ban, so the caller has to keep it. Each call makes
// its own, and lifting one leaves the others in force.
engine::Ptr<LimitParam> ActorObj::ForbidToUseSkill() {
    auto tag = engine::New<LimitParam>();
    tag->iState = LimitParam::Silenced;
    AddLimitParam(tag);
    return tag;
}

}  // namespace QEND
