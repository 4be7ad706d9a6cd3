/*
 * Runs a timed hold from entry to release. Entering arranges the end, frames in between call OnRun
 * at intervals, and ExitingTimer passes the character on to its next hold or to standing. Both
 * ExitingTimer and Exit go through PreExiting, which clears the mark that IsHolding reads.
 */
#include "motion/TimerState.h"

#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "motion/ActorState.h"

namespace QEND {

void TimerState::Describe(engine::Type<TimerState>& type) {
    using Self = TimerState;
    type.Base<HoldingState>()
        .ScriptOnlyFields<&Self::Param, &Self::RunFreq, &Self::deltime>()
        .Methods<&Self::ResetTimer, &Self::ExitingTimer, &Self::PreExiting, &Self::OnRun, &Self::OnBeHit,
                 &Self::EndOpenControl>();
}

void TimerState::Enter() {
    deltime = 0;
    // A hold entered with time left goes on with the rest; otherwise the full time from Param
    // begins.
    if (SecondsLeft() > 0)
        ScheduleEnd();
    else
        ResetTimer();
}

void TimerState::ResetTimer() {
    if (Param) HoldAtLeast(Param->SecondsOrInfinity());
}

void TimerState::FrameUpdate() {
    deltime += FrameTime();
    if (deltime <= RunFreq) return;
    // The remainder is kept so that the beat doesn't drift: with RunFreq 1, a deltime of 1.05
    // leaves 0.05.
    deltime -= RunFreq;
    OnRun();
}

void TimerState::ExitingTimer() {
    // Must come first: CanChangeState refuses to leave AS_SHEEP or AS_FEAR while iState is not 0.
    PreExiting();
    if (IsEntered()) m_actor->Holds().EnterNextHoldOrStand();  // else he does something else by now
}

void TimerState::PreExiting() {
    MarkHoldEnded();
    if (Param) Param->iState = 0;
}

void TimerState::EndOpenControl() {
    if (m_actor && m_actor->GetActorState(m_actor->curActorState()) == this &&
        !IsScheduled<&TimerState::ExitingTimer>())
        ExitingTimer();
}

void TimerState::Exit(const StateParameter&) { PreExiting(); }

void TimerState::OnNextRefused(const StateParameter& next) {
    if (next.state == AS_BEHIT) OnBeHit();
}

void TimerState::OnBeHit() { m_actor->PlayAction("hit002", true); }

}  // namespace QEND
