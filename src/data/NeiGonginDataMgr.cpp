/*
 * Keeps the lines of inner power in mInfo, by their ids. A full message replaces whole records
 * through UpdateInfo, while an opened node changes the stored record in place. Both handlers work
 * only after ResisterMsg.
 */
#include "data/NeiGonginDataMgr.h"

#include "core/EventNames.h"

namespace QEND {

void NeiGonginDataMgr::Describe(engine::Type<NeiGonginDataMgr>& type) {
    using Mgr = NeiGonginDataMgr;
    type.StaticProperties<&Mgr::Instance>()
        .ScriptOnlyField("Info", &Mgr::mInfo)
        .ScriptOnlyFields<&Mgr::Power>()
        .Methods<&Mgr::GetInfo, &Mgr::GetID, &Mgr::UpdateInfo, &Mgr::ResisterMsg>()
        .Method("OnCleanUpUserData", &Mgr::OnCleanupUserData);
    DescribeHandlers<&Mgr::OnNeiGongInfo, &Mgr::OnOpenNode>(type);
}

void NeiGonginDataMgr::ResisterMsg() {
    RegisterHandler<&NeiGonginDataMgr::OnNeiGongInfo>(GE_NeiGongInfo);
    RegisterHandler<&NeiGonginDataMgr::OnOpenNode>(GE_OpenNode);
    RegisterHandler<&NeiGonginDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void NeiGonginDataMgr::UpdateInfo(const engine::Ptr<MsgData_sNeiGonginset>& item) {
    if (!item) return;
    auto line = engine::New<NeiGonginset>();
    // Copies just the part that comes from the message; the other fields of the new record keep
    // their initial values.
    static_cast<MsgData_sNeiGonginset&>(*line) = *item;
    // Whoever still holds the earlier record keeps its old values.
    mInfo[item->id] = line;
}

void NeiGonginDataMgr::OnNeiGongInfo(MsgData_sNeiGongInfo& msg) {
    for (const auto& item : msg.Items) UpdateInfo(item);
}

void NeiGonginDataMgr::OnOpenNode(MsgData_sOpenNode& msg) {
    // Any result but 0 leaves the line as it was.
    if (msg.result != 0) return;
    // For a line that is not there yet this adds a null entry, which the next step fills.
    Line& line = mInfo[msg.id];
    if (!line) line = engine::New<NeiGonginset>();
    line->id = msg.id;
    line->NodeId = msg.NodeId;
    line->Level = msg.Level;
}

}  // namespace QEND
