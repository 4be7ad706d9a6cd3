#include "actor/MorphMgr.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

void MorphMgr::OnChangeBegin(const MsgData_sChangeBegin& msg) {
    auto parameter = EventParameter::Get();
    parameter->longParameter = msg.EndTime;
    CoreEntry::gEventMgr()->TriggerEvent(GE_EU_MOSHENCHANGE_CD, parameter);
}

void MorphMgr::OnChangeEnd(const MsgData_sChangeEnd&) {}

}  // namespace QEND
