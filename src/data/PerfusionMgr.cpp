/*
 * Counts the pills eaten, by kind, as the server reports them. A request changes nothing here; the
 * count changes when a successful answer arrives, and GE_CC_USE_ATTR_DAN then tells listeners with
 * the same parameter.
 */
#include "data/PerfusionMgr.h"

#include "core/EventNames.h"

namespace QEND {

void AttrDanEnumType::Describe(engine::Type<AttrDanEnumType>& type) {
    // Takes the names from the enum itself, so a new kind needs no further line here.
    for (const auto& [name, kind] : engine::TypeOf<decltype(Ride)>().EnumNames()) type.Constant(name, kind);
}

void PerfusionMgr::Describe(engine::Type<PerfusionMgr>& type) {
    using Mgr = PerfusionMgr;
    type.StaticProperties<&Mgr::Instance>()
        .ScriptOnlyFields<&Mgr::typeValues>()
        .Methods<&Mgr::GetEnumTypeValue, &Mgr::SendUseAttrDanRequest, &Mgr::OnUSE_ATTR_DAN>();
}

void PerfusionMgr::RegisterNetMsg() {
    RegisterHandler<&PerfusionMgr::OnUSE_ATTR_DAN>(GE_SC_USE_ATTR_DAN);
    RegisterHandler<&PerfusionMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void PerfusionMgr::SendUseAttrDanRequest(int32_t type) { Send<MsgData_cUseAttrDan>(type); }

void PerfusionMgr::OnUSE_ATTR_DAN(GameEvent, EventParameter* parameter) {
    auto msg = MessageOf<MsgData_sUseAttrDan>(parameter);
    if (!msg || msg->Result != 0) return;
    // The server sends the total, which replaces the old count instead of being added to it.
    typeValues[msg->Type] = msg->PillNumber;
    // The first event has other listeners, which still need the parameter.
    const bool autoRecycle = std::exchange(parameter->autoRecycle, false);
    RaiseEvent(GE_CC_USE_ATTR_DAN, engine::Ptr<EventParameter>(parameter));
    // Restores the flag, so that the outer event treats its parameter as it would have without the
    // second event.
    parameter->autoRecycle = autoRecycle;
}

}  // namespace QEND
