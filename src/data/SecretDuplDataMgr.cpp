#include "data/SecretDuplDataMgr.h"

#include "core/EventNames.h"
#include "session/NetLogicGame.h"
#include "ui/UiUtil.h"

namespace QEND {

void SecretDuplDataMgr::Describe(engine::Type<SecretDuplDataMgr>& type) {
    type.StaticProperty("Instance", &SecretDuplDataMgr::Instance)
        .State("tili", &SecretDuplDataMgr::tili)
        .State("counts", &SecretDuplDataMgr::counts)
        .State("vlaTag", &SecretDuplDataMgr::vlaTag)
        .State("vlaTagTeam", &SecretDuplDataMgr::vlaTagTeam)
        .State("simpleMaxLayerCount", &SecretDuplDataMgr::simpleMaxLayerCount)
        .State("EnterID", &SecretDuplDataMgr::EnterID)
        .State("EnterTeamID", &SecretDuplDataMgr::EnterTeamID)
        .State("EnterLayer", &SecretDuplDataMgr::EnterLayer)
        .State("EnterTime", &SecretDuplDataMgr::EnterTime)
        .State("num", &SecretDuplDataMgr::num)
        .State("value", &SecretDuplDataMgr::value)
        .State("id", &SecretDuplDataMgr::id)
        .State("second", &SecretDuplDataMgr::second)
        .State("date", &SecretDuplDataMgr::date)
        .State("bSend", &SecretDuplDataMgr::bSend)
        .Method("GetRemainTime", &SecretDuplDataMgr::GetRemainTime)
        .Method("SendInitDataInfo", &SecretDuplDataMgr::SendInitDataInfo)
        .Method("Release", &SecretDuplDataMgr::Release)
        .Method("ResisterMsg", &SecretDuplDataMgr::ResisterMsg)
        .Method("onClearData", &SecretDuplDataMgr::OnCleanupUserData)
        .Method("OnResSimpleSecrectDuplInfo", Heard<&SecretDuplDataMgr::OnResSimpleSecrectDuplInfo>)
        .Method("onSecretDungeonSweep", Heard<&SecretDuplDataMgr::onSecretDungeonSweep>)
        .Method("onSimpleSecrectDuplTrace", Heard<&SecretDuplDataMgr::onSimpleSecrectDuplTrace>)
        .Method("onResEnterSimpleSecrectDupl", Heard<&SecretDuplDataMgr::onResEnterSimpleSecrectDupl>)
        .Method("onUpdateSecrectDuplTili", &SecretDuplDataMgr::onUpdateSecrectDuplTili)
        .Method("onSecretDungeonSweepInfo", Heard<&SecretDuplDataMgr::onSecretDungeonSweepInfo>);
}

void SecretDuplDataMgr::ResisterMsg() {
    Hear<&SecretDuplDataMgr::OnResSimpleSecrectDuplInfo>(GE_ResSimpleSecrectDuplInfo);
    Hear<&SecretDuplDataMgr::onSecretDungeonSweep>(GE_SecretDungeonSweep);
    Hear<&SecretDuplDataMgr::onSimpleSecrectDuplTrace>(GE_SimpleSecrectDuplTrace);
    Hear<&SecretDuplDataMgr::onResEnterSimpleSecrectDupl>(GE_ResEnterSimpleSecrectDupl);
    Hear<&SecretDuplDataMgr::onUpdateSecrectDuplTili>(GE_UpdateSecrectDuplTili);
    Hear<&SecretDuplDataMgr::onSecretDungeonSweepInfo>(GE_SecretDungeonSweepInfo);
    Hear<&SecretDuplDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void SecretDuplDataMgr::SendInitDataInfo() {
    if (std::exchange(bSend, false)) NetLogicGame::Instance().SendReqSimpleSecrectDuplInfo();
}

void SecretDuplDataMgr::OnResSimpleSecrectDuplInfo(MsgData_sResSimpleSecrectDuplInfo& msg) {
    tili = msg.tili;
    counts = msg.counts;
    vlaTag = msg.vlaTag;
    vlaTagTeam = msg.vlaTagTeam;
    simpleMaxLayerCount = msg.simpleMaxLayerCount;
}

void SecretDuplDataMgr::onSecretDungeonSweep(MsgData_sSecretDungeonSweep& msg) {
    if (msg.result != 0) return;
    date = engine::DateTime::LocalNow();
    second = msg.second;
    EnterLayer = simpleMaxLayerCount;
}

void SecretDuplDataMgr::onSecretDungeonSweepInfo(MsgData_sSecretDungeonSweepInfo& msg) {
    date = engine::DateTime::LocalNow();
    second = msg.second;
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
    num = value = id = 0;
}

void SecretDuplDataMgr::onUpdateSecrectDuplTili(GameEvent, EventParameter*) {
    NetLogicGame::Instance().SendReqSimpleSecrectDuplInfo();
}

}  // namespace QEND
