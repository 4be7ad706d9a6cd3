/*
 * Keeps the last report on the player's cloak and looks up cloak models in their table.
 * OnPiFengInfo is the handler that changes the state and tells the rest of the client; the answer
 * to a change of model is merely logged.
 */
#include "data/ShieldMgr.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "data/TableOf.h"

namespace QEND {
namespace {

using Cloaks = TableOf<"t_pifeng">;

}  // namespace

void ShieldMgr::Describe(engine::Type<ShieldMgr>& type) {
    using Mgr = ShieldMgr;
    type.StaticProperties<&Mgr::Instance>()
        .StaticProperty("CacheShieldConfig", &Cloaks::Rows, &Cloaks::SetRows)
        .ScriptOnlyFields<&Mgr::info, &Mgr::curId, &Mgr::Power>()
        .Methods<&Mgr::ReSet, &Mgr::GetShieldModelId, &Mgr::Send_CS_PiFengLevelUp, &Mgr::Send_CS_PiFengChangeModel>();
    DescribeHandlers<&Mgr::OnPiFengInfo, &Mgr::OnPiFengChangeModel>(type);
    DescribeNoOps(type, {"OnPiFengLevelUp"});
}

void ShieldMgr::RegisterNetMsg() {
    RegisterHandler<&ShieldMgr::OnPiFengInfo>(GE_SC_PiFengUpdateInfo);
    RegisterHandler<&ShieldMgr::OnPiFengChangeModel>(GE_SC_PiFengChangeModel);
    RegisterHandler<&ShieldMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// Takes the cloak's row id as it is, and reads the model from that row.
int32_t ShieldMgr::GetShieldModelId(int32_t shieldId) const { return Column<int32_t>(Cloaks::Row(shieldId), "model"); }

void ShieldMgr::Send_CS_PiFengLevelUp(int32_t buyType, int32_t upType) {
    Send<MsgData_cPiFengLevelUp>(buyType, upType);
}
void ShieldMgr::Send_CS_PiFengChangeModel(int32_t id) { Send<MsgData_cPiFengChangeModel>(id); }

void ShieldMgr::OnPiFengInfo(MsgData_sPiFengInfo& msg) {
    // Holds on to the message that the event below also carries, so info and the listeners share
    // one object.
    info = engine::Ptr<MsgData_sPiFengInfo>(&msg);
    // Must precede the event, or a listener that reads curId would get the previous level.
    curId = msg.level;
    RaiseEvent(GE_CC_PiFengInfo, msg);
}

void ShieldMgr::OnPiFengChangeModel(MsgData_sPiFengChangeModel& msg) {
    // Result 0 means that the change succeeded. Neither outcome touches curId, which follows the
    // level in OnPiFengInfo.
    if (msg.result == 0)
        log::DebugError("更换成功 {0}", msg.result);
    else
        log::Error("更换失败 {0}", msg.result);
}

}  // namespace QEND
