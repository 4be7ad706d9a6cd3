#include "motion/IActorState.h"

#include "actor/ActorObj.h"
#include "motion/ActorState.h"

namespace QEND {

void IActorState::Describe(engine::Type<IActorState>& type) {
    using Self = IActorState;
    type.Base<engine::Component>()
        .Property("m_state", &Self::State)
        .States<&Self::m_actor, &Self::CurParam, &Self::m_isNonControl>()
        .State("isNonControl", &Self::m_isNonControl)
        .State("isNonControlProtect", &Self::m_isNonControlProtect)
        .States<&Self::m_isNonControlProtect, &Self::m_isEndure, &Self::m_isDeathEnd>()
        .Properties<&Self::IsNonControl>()
        .Methods<&Self::IsEndure, &Self::IsDeathEnd, &Self::Reset, &Self::OnEnter, &Self::FrameUpdate, &Self::OnExit,
                 &Self::CanMove, &Self::CanShowSelf, &Self::CanChangeState>();
}

void IActorState::OnEnter(ActorObj* actor) {
    if (!actor) return;
    m_actor = actor;
    m_isPresent = true;
    Enter();
}

void IActorState::OnExit(const StateParameter& next) {
    if (!std::exchange(m_isPresent, false)) return;
    CancelAllScheduled();
    Exit(next);
}

void IActorState::OnDisabled() {
    CancelAllScheduled();
    m_isPresent = false;
    Reset();
    m_isNonControlProtect = false;
    m_isDeathEnd = true;
}

}  // namespace QEND
