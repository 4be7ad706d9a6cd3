/*
 * Holds the state of the secret dungeons and of a running sweep. SendInitDataInfo asks for the
 * general data once, until Release allows it again, and a stamina event asks anew each time. The
 * answers fill the fields, which others read from here, as these handlers raise no events of their
 * own.
 */
#include "data/SecretDuplDataMgr.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "net/NetMsgDef.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

void SendInfoRequest() {
    log::Info("SendReqReqSimpleSecrectDuplInfo");
    Send(NetMsgDef::C_ReqSimpleSecrectDuplInfo);
}

}  // namespace

void SecretDuplDataMgr::Describe(engine::Type<SecretDuplDataMgr>& type) {
    using Self = SecretDuplDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::tili, &Self::counts, &Self::vlaTag, &Self::vlaTagTeam, &Self::simpleMaxLayerCount,
                          &Self::EnterID, &Self::EnterTeamID, &Self::EnterLayer, &Self::EnterTime, &Self::num,
                          &Self::value, &Self::id, &Self::second, &Self::date, &Self::bSend>()
        .Methods<&Self::GetRemainTime, &Self::SendInitDataInfo, &Self::Release, &Self::ResisterMsg>()
        .Method("onClearData", &Self::OnCleanupUserData)
        .Methods<&Self::onUpdateSecrectDuplTili>();
    DescribeHandlers<&Self::OnResSimpleSecrectDuplInfo, &Self::onSecretDungeonSweep, &Self::onSimpleSecrectDuplTrace,
                     &Self::onResEnterSimpleSecrectDupl, &Self::onSecretDungeonSweepInfo>(type);
}

void SecretDuplDataMgr::ResisterMsg() {
    RegisterHandler<&SecretDuplDataMgr::OnResSimpleSecrectDuplInfo>(GE_ResSimpleSecrectDuplInfo);
    RegisterHandler<&SecretDuplDataMgr::onSecretDungeonSweep>(GE_SecretDungeonSweep);
    RegisterHandler<&SecretDuplDataMgr::onSimpleSecrectDuplTrace>(GE_SimpleSecrectDuplTrace);
    RegisterHandler<&SecretDuplDataMgr::onResEnterSimpleSecrectDupl>(GE_ResEnterSimpleSecrectDupl);
    RegisterHandler<&SecretDuplDataMgr::onUpdateSecrectDuplTili>(GE_UpdateSecrectDuplTili);
    RegisterHandler<&SecretDuplDataMgr::onSecretDungeonSweepInfo>(GE_SecretDungeonSweepInfo);
    RegisterHandler<&SecretDuplDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void SecretDuplDataMgr::SendInitDataInfo() {
    // The flag is cleared as it is read, so further calls send nothing while the answer is on its
    // way.
    if (std::exchange(bSend, false)) SendInfoRequest();
}

void SecretDuplDataMgr::OnResSimpleSecrectDuplInfo(MsgData_sResSimpleSecrectDuplInfo& msg) {
    tili = msg.tili;
    counts = msg.counts;
    vlaTag = msg.vlaTag;
    vlaTagTeam = msg.vlaTagTeam;
    simpleMaxLayerCount = msg.simpleMaxLayerCount;
}

void SecretDuplDataMgr::onSecretDungeonSweep(MsgData_sSecretDungeonSweep& msg) {
    // A refused sweep must not disturb the time and layer already noted.
    if (msg.result != 0) return;
    // The moment and the seconds belong together: GetRemainTime works from both, so setting one
    // alone would give a wrong rest.
    date = engine::DateTime::LocalNow();
    second = msg.second;
    // The layer is the deepest one known from the last info message, so that message should have
    // come first.
    EnterLayer = simpleMaxLayerCount;
}

void SecretDuplDataMgr::onSecretDungeonSweepInfo(MsgData_sSecretDungeonSweepInfo& msg) {
    date = engine::DateTime::LocalNow();
    second = msg.second;
    // Here the server names the layer itself, in the field id.
    EnterLayer = msg.id;
}

void SecretDuplDataMgr::onSimpleSecrectDuplTrace(MsgData_sSimpleSecrectDuplTrace& msg) {
    num = msg.num;
    value = msg.value;
    id = msg.id;
}

void SecretDuplDataMgr::onResEnterSimpleSecrectDupl(MsgData_sResEnterSimpleSecrectDupl& msg) {
    if (msg.result != 0) return;
    EnterID = msg.id;
    EnterTime = UiUtil::GetNowTimeStamp();
    EnterLayer = simpleMaxLayerCount;
    // Clears the goal of the previous dungeon, which would otherwise show until the next trace
    // message.
    num = value = id = 0;
}

// Ignores bSend on purpose of freshness: each such event fetches the current values.
void SecretDuplDataMgr::onUpdateSecrectDuplTili(GameEvent, EventParameter*) { SendInfoRequest(); }

}  // namespace QEND
