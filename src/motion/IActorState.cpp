/*
 * Wraps the entering and leaving of a state, so that Enter and Exit of the derived state run in
 * pairs. OnEnter stores the character and sets the flag that OnExit checks and clears.
 */
#include "motion/IActorState.h"

#include "actor/ActorObj.h"
#include "motion/ActorState.h"

namespace QEND {

void IActorState::Describe(engine::Type<IActorState>& type) {
    using Self = IActorState;
    type.Base<engine::Component>()
        .Property("m_state", &Self::State)
        .ScriptOnlyFields<&Self::m_actor, &Self::CurParam, &Self::m_isNonControl>()
        .ScriptOnlyField("isNonControl", &Self::m_isNonControl)
        .ScriptOnlyField("isNonControlProtect", &Self::m_isNonControlProtect)
        .ScriptOnlyFields<&Self::m_isNonControlProtect, &Self::m_isEndure, &Self::m_isDeathEnd>()
        .Properties<&Self::IsNonControl>()
        .Methods<&Self::IsEndure, &Self::IsDeathEnd, &Self::Reset, &Self::OnEnter, &Self::FrameUpdate, &Self::OnExit,
                 &Self::CanMove, &Self::CanShowSelf, &Self::CanChangeState>();
}

void IActorState::OnEnter(ActorObj* actor) {
    if (!actor) return;
    m_actor = actor;
    m_isEntered = true;
    Enter();
}

void IActorState::OnExit(const StateParameter& next) {
    // The flag falls before Exit runs, so a nested call from there does nothing.
    if (!std::exchange(m_isEntered, false)) return;
    CancelAllScheduled();
    Exit(next);
}

// Exit is not called here: only the scheduled calls and the flags are reset.
void IActorState::OnDisabled() {
    CancelAllScheduled();
    m_isEntered = false;
    Reset();
    m_isNonControlProtect = false;
    m_isDeathEnd = true;
}

}  // namespace QEND
