#include "motion/IActorState.h"

#include "actor/ActorObj.h"
#include "motion/ActorState.h"

namespace QEND {

void IActorState::Describe(engine::Type<IActorState>& type) {
    type.Base<engine::Component>()
        .Property("m_state", &IActorState::State)
        .State("m_actor", &IActorState::m_actor)
        .State("CurParam", &IActorState::CurParam)
        .State("m_isNonControl", &IActorState::m_isNonControl)
        .State("isNonControl", &IActorState::m_isNonControl)
        .State("isNonControlProtect", &IActorState::m_isNonControlProtect)
        .State("m_isNonControlProtect", &IActorState::m_isNonControlProtect)
        .State("m_isEndure", &IActorState::m_isEndure)
        .State("m_isDeathEnd", &IActorState::m_isDeathEnd)
        .Property("IsNonControl", &IActorState::IsNonControl)
        .Method("IsEndure", &IActorState::IsEndure)
        .Method("IsDeathEnd", &IActorState::IsDeathEnd)
        .Method("Reset", &IActorState::Reset)
        .Method("OnEnter", &IActorState::OnEnter)
        .Method("FrameUpdate", &IActorState::FrameUpdate)
        .Method("OnExit", &IActorState::OnExit)
        .Method("CanMove", &IActorState::CanMove)
        .Method("CanShowSelf", &IActorState::CanShowSelf)
        .Method("CanChangeState", &IActorState::CanChangeState);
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
