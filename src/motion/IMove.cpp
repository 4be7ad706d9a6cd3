/*
 * Supplies what movers share: access to the navigation agent and the raising of events about the
 * moved object. SetUpAgent fills m_agent; until then SetAgentEnable may find none and does
 * nothing.
 */
#include "motion/IMove.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

void IMove::Describe(engine::Type<IMove>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&IMove::m_curTouchDir, &IMove::m_agent, &IMove::m_bPaused>()
        .Methods<&IMove::Init, &IMove::CanArrived, &IMove::SetAgentEnable, &IMove::SetMoveSpeed, &IMove::MovePos,
                 &IMove::MoveDir, &IMove::Stop, &IMove::IsMoveDir, &IMove::LookAtDir, &IMove::SetSpeed,
                 &IMove::GetSpeed, &IMove::RotateToDir, &IMove::GetNavMeshAgent, &IMove::SetPaused>();
}

void IMove::SetAgentEnable(bool bAgent) {
    if (m_agent) m_agent->SetEnabled(bAgent);
}

void IMove::SetUpAgent(float speed, float acceleration) {
    // An agent that the object already has is reused, but its speed and acceleration are
    // overwritten.
    m_agent = Owner().GetOrAddComponent<engine::NavigationAgent>();
    m_agent->speed = speed;
    m_agent->acceleration = acceleration;
}

void IMove::RaiseMoveEvent(GameEvent event) const {
    auto parameter = EventParameter::Get();
    // The event carries the object itself, so listeners can tell whose move it concerns.
    parameter->goParameter = &Owner();
    CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
}

}  // namespace QEND
