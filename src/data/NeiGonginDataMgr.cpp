#include "data/NeiGonginDataMgr.h"

#include "core/EventNames.h"

namespace QEND {

void NeiGonginDataMgr::Describe(engine::Type<NeiGonginDataMgr>& type) {
    using Mgr = NeiGonginDataMgr;
    type.StaticProperty("Instance", &Mgr::Instance)
        .State("Info", &Mgr::mInfo)
        .State("Power", &Mgr::Power)
        .Method("GetInfo", &Mgr::GetInfo)
        .Method("GetID", &Mgr::GetID)
        .Method("UpdateInfo", &Mgr::UpdateInfo)
        .Method("ResisterMsg", &Mgr::ResisterMsg)
        .Method("OnNeiGongInfo", Heard<&Mgr::OnNeiGongInfo>)
        .Method("OnOpenNode", Heard<&Mgr::OnOpenNode>)
        .Method("OnCleanUpUserData", &Mgr::OnCleanupUserData);
}

void NeiGonginDataMgr::ResisterMsg() {
    Hear<&NeiGonginDataMgr::OnNeiGongInfo>(GE_NeiGongInfo);
    Hear<&NeiGonginDataMgr::OnOpenNode>(GE_OpenNode);
    Hear<&NeiGonginDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void NeiGonginDataMgr::UpdateInfo(const engine::Ptr<MsgData_sNeiGonginset>& item) {
    if (!item) return;
    auto line = engine::New<NeiGonginset>();
    static_cast<MsgData_sNeiGonginset&>(*line) = *item;
    mInfo[item->id] = line;
}

void NeiGonginDataMgr::OnNeiGongInfo(MsgData_sNeiGongInfo& msg) {
    for (const auto& item : msg.Items) UpdateInfo(item);
}

void NeiGonginDataMgr::OnOpenNode(MsgData_sOpenNode& msg) {
    if (msg.result != 0) return;
    Line& line = mInfo[msg.id];
    if (!line) line = engine::New<NeiGonginset>();
    line->id = msg.id;
    line->NodeId = msg.NodeId;
    line->Level = msg.Level;
}

}  // namespace QEND
