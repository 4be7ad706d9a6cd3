#include "motion/IMove.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

void IMove::Describe(engine::Type<IMove>& type) {
    type.Base<engine::Component>()
        .State("m_curTouchDir", &IMove::m_curTouchDir)
        .State("m_agent", &IMove::m_agent)
        .State("m_bPaused", &IMove::m_bPaused)
        .Method("Init", &IMove::Init)
        .Method("CanArrived", &IMove::CanArrived)
        .Method("SetAgentEnable", &IMove::SetAgentEnable)
        .Method("SetMoveSpeed", &IMove::SetMoveSpeed)
        .Method("MovePos", &IMove::MovePos)
        .Method("MoveDir", &IMove::MoveDir)
        .Method("Stop", &IMove::Stop)
        .Method("IsMoveDir", &IMove::IsMoveDir)
        .Method("LookAtDir", &IMove::LookAtDir)
        .Method("SetSpeed", &IMove::SetSpeed)
        .Method("GetSpeed", &IMove::GetSpeed)
        .Method("RotateToDir", &IMove::RotateToDir)
        .Method("GetNavMeshAgent", &IMove::GetNavMeshAgent)
        .Method("SetPaused", &IMove::SetPaused);
}

void IMove::SetAgentEnable(bool bAgent) {
    if (m_agent) m_agent->SetEnabled(bAgent);
}

void IMove::TakeAgent(float speed, float acceleration) {
    m_agent = Owner().GetOrAddComponent<engine::NavigationAgent>();
    m_agent->speed = speed;
    m_agent->acceleration = acceleration;
}

void IMove::Tell(GameEvent event) const {
    auto parameter = EventParameter::Get();
    parameter->goParameter = &Owner();
    CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
}

}  // namespace QEND
