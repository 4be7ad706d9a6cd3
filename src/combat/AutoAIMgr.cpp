#include "combat/AutoAIMgr.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

void AutoAIMgr::Describe(engine::Type<AutoAIMgr>& type) {
    type.Base<engine::Component>()
        .Property("AutoFight", &AutoAIMgr::AutoFight, &AutoAIMgr::SetAutoFight)
        .Property("IsSuspend", &AutoAIMgr::IsSuspend, &AutoAIMgr::SetIsSuspend);
}

void AutoAIMgr::SetAutoFight(bool fight) {
    if (fight == m_autoFight) return;
    m_autoFight = fight;
    CoreEntry::gEventMgr()->TriggerEvent(GE_AUTO_FIGHT, EventParameter::Get(fight ? 1 : 0));
}

void AutoAIMgr::SetIsSuspend(bool suspend) {
    m_IsSuspend = suspend;
    if (!suspend || !m_autoFight) return;
    SetAutoFight(false);
    SetAutoFight(true);
}

}  // namespace QEND
