#include "data/PerfusionMgr.h"

namespace QEND {

void PerfusionMgr::Describe(engine::Type<PerfusionMgr>& type) {
    using Mgr = PerfusionMgr;
    type.StaticProperty("Instance", &Mgr::Instance)
        .State("typeValues", &Mgr::typeValues)
        .Method("GetEnumTypeValue", &Mgr::GetEnumTypeValue)
        .Method("SendUseAttrDanRequest", &Mgr::SendUseAttrDanRequest)
        .Method("OnUSE_ATTR_DAN", &Mgr::OnUSE_ATTR_DAN);
}

void PerfusionMgr::RegisterNetMsg() {
    Hear<&PerfusionMgr::OnUSE_ATTR_DAN>(GE_SC_USE_ATTR_DAN);
    Hear<&PerfusionMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void PerfusionMgr::SendUseAttrDanRequest(int32_t type) { Send<MsgData_cUseAttrDan>(type); }

void PerfusionMgr::OnUSE_ATTR_DAN(GameEvent, EventParameter* parameter) {
    auto msg = MessageOf<MsgData_sUseAttrDan>(parameter);
    if (!msg || msg->Result != 0) return;
    typeValues[AttrDanEnumType{msg->Type}] = msg->PillNumber;
    Tell(GE_CC_USE_ATTR_DAN, engine::Ptr<EventParameter>(parameter));
}

}  // namespace QEND
