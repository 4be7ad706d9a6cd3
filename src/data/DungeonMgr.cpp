/*
 * Keeps what the server tells about two layered dungeons and the dungeon quest, and collects
 * monsters that arrive before a dungeon has started. Messages come in as GE_SC events; the
 * handlers set the members first and then, where others need to know, raise a GE_CC event, so
 * listeners find the new state. A reset changes the stored info record in place. Several paths
 * write m_EnterTime, and the latest one counts. A dungeon quest runs from
 * Send_CS_EnterDungeonQuest to an update whose state says that it is over.
 */
#include "data/DungeonMgr.h"

#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "data/TaskMgr.h"
#include "engine/base/Find.h"
#include "net/msg/Activity.h"
#include "scene/DungeonMono.h"
#include "ui/UiUtil.h"

namespace QEND {

void DungeonMgr::Describe(engine::Type<DungeonMgr>& type) {
    using Self = DungeonMgr;
    type.StaticProperties<&Self::Instance>()
        .StaticProperty("instance", &Self::Instance)
        .StaticField<&Self::MemberOfInstance<&Self::bLoadFirstUI>>("bLoadFirstUI")
        .ScriptOnlyFields<&Self::FbType, &Self::m_EnterTime>()
        .Properties<&Self::EnterTime>()
        .ScriptOnlyFields<&Self::rideInfo, &Self::fabaoInfo, &Self::monsterList, &Self::curFbId, &Self::curTime,
                          &Self::questRsp, &Self::resultDateTime>()
        .Methods<&Self::GetFabaoTopInfo, &Self::AddMonster, &Self::Send_CS_EnterDungeonQuest,
                 &Self::Send_CS_QuitDungeonQuest, &Self::Send_CS_HunLingXianYuInfo, &Self::Send_CS_ResetHunLingXianYu,
                 &Self::Send_CS_ChallHunLingXianYu, &Self::Send_CS_ScanHunLingXianYu, &Self::Send_CS_HunLingXianYuQuit,
                 &Self::Send_CS_HunLingXianYuGetAward, &Self::Send_CS_LingShouMuDiInfo,
                 &Self::Send_CS_ResetLingShouMuDi, &Self::Send_CS_ChallLingShouMuDi, &Self::Send_CS_ScanLingShouMuDi,
                 &Self::Send_CS_LingShouMuDiQuit>();
    DescribeHandlers<&Self::OnLingShouMuDiInfo, &Self::OnChallLingShouMuDi, &Self::OnHunlingXianYuInfo,
                     &Self::OnChallHunLingXianYu, &Self::OnEnterDungeonResult, &Self::OnDungeonQuestUpdate,
                     &Self::OnResetHunLingXianYu, &Self::OnResetLingShouMuDi>(type);
    DescribeNoOps(type, {"OnChallLingShouMuDiResult", "OnLingShouMuDiQuit", "OnLingShouMuDiGetAward",
                         "OnChallHunLingXianYuResult", "OnHunLingXianYuQuit", "OnHunLingXianYuGetAward",
                         "OnHunLingXianYuMonsterInfo", "OnScanHunLingXianYuResult", "OnScanLingShouMuDiResult"});
}

void DungeonMgr::RegisterNetMsg() {
    RegisterHandler<&DungeonMgr::OnLingShouMuDiInfo>(GE_SC_LingShouMuDiInfo);
    RegisterHandler<&DungeonMgr::OnChallLingShouMuDi>(GE_SC_ChallLingShouMuDi);
    RegisterHandler<&DungeonMgr::OnHunlingXianYuInfo>(GE_SC_HunlingXianYuInfo);
    RegisterHandler<&DungeonMgr::OnChallHunLingXianYu>(GE_SC_ChallHunlingXianYu);
    RegisterHandler<&DungeonMgr::OnEnterDungeonResult>(GE_SC_EnterDungeonResult);
    RegisterHandler<&DungeonMgr::OnDungeonQuestUpdate>(GE_SC_DungeonQuestUpdate);
    RegisterHandler<&DungeonMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- Dungeons with many layers

void DungeonMgr::OnHunlingXianYuInfo(MsgData_sHunLingXianYuInfo& msg) {
    rideInfo = engine::Ptr(&msg);
    RaiseEvent(GE_CC_HunlingXianYuInfo, msg);
}

void DungeonMgr::OnLingShouMuDiInfo(MsgData_sLingShouMuDiInfo& msg) {
    // Holds the message itself, not a copy. DailyMgr reads resetNum from this record for the tries
    // of its row 93.
    fabaoInfo = engine::Ptr(&msg);
    RaiseEvent(GE_CC_LingShouMuDiInfo, msg);
}

void DungeonMgr::OnChallHunLingXianYu(MsgData_sChallHunLingXianYu& msg) {
    // FbType tells which of the two layered dungeons was entered last, 1 for this one and 2 for
    // the other. A refusal leaves it unchanged.
    if (msg.result == 0) FbType = 1;
}

void DungeonMgr::OnChallLingShouMuDi(MsgData_sChallLingShouMuDi& msg) {
    if (msg.result != 0) return;
    FbType = 2;
    m_EnterTime = UiUtil::GetNowTimeStamp();
}

void DungeonMgr::OnResetHunLingXianYu(MsgData_sResetHunLingXianYu& msg) {
    // Without a stored record there is nothing to correct; the next info message brings the
    // numbers.
    if (msg.result != 0 || !rideInfo) return;
    rideInfo->resetNum = msg.resetNum;
    rideInfo->finishLayer = msg.finishLayer;
}

void DungeonMgr::OnResetLingShouMuDi(MsgData_sResetLingShouMuDi& msg) {
    if (msg.result != 0) return;
    // The record has to be changed before the event below, since listeners that ask DailyMgr for
    // the tries left get them from it. The event and the call to TaskMgr don't need the record, so
    // they follow even without one.
    if (fabaoInfo) {
        fabaoInfo->resetNum = msg.resetNum;
        fabaoInfo->finishLayer = msg.finishLayer;
    }
    // The list is empty and serves only as a signal. As it goes out as GE_CC_DailyActivy, it
    // doesn't pass through DailyMgr::OnDailyActivy, which handles GE_SC_DailyActivy, and the
    // stored activities stay as they are.
    RaiseEvent(GE_CC_DailyActivy, *engine::New<MsgData_sDailyActivyList>());
    // TaskMgr answers the event above by making its list of daily work anew, so this entry is corrected afterwards.
    TaskMgr::Instance().OnDungeonActivyChange(msg.resetNum);
}

engine::Ptr<MsgData_sLingShouMuDiInfoTop> DungeonMgr::GetFabaoTopInfo(int32_t index) const {
    // `index` counts from 1, as scripts do: 1 gives the first entry, while 0 or a number past the
    // end gives null. The check has to come before the cast, which would turn a negative index
    // into a huge one.
    if (!fabaoInfo || index < 1 || index > std::ssize(fabaoInfo->topList)) return nullptr;
    return fabaoInfo->topList[static_cast<size_t>(index) - 1];
}

// --- Inside a dungeon

void DungeonMgr::AddMonster(const engine::Ptr<MsgData_sSceneObjectEnterMonster>& monster) {
    if (!monster) return;
    // Once the dungeon's countdown is over, monsters appear at once.
    if (const auto& dungeon = DungeonMono::instance(); dungeon && dungeon->bStart) return dungeon->LoadModel(monster);
    if (monster->Guid != 0) RemoveMonster(monster->Guid);  // it is announced anew
    // Monsters with Guid 0 can't be told apart by number, so for them only this check keeps the
    // same record from being listed twice.
    if (!engine::Contains(monsterList, monster)) monsterList.push_back(monster);
}

// Scripts that let monsters in by themselves may leave gaps in the list.
void DungeonMgr::RemoveMonster(int64_t id) {
    std::erase_if(monsterList, [id](const auto& monster) { return monster && monster->Guid == id; });
}

void DungeonMgr::OnEnterDungeonResult(MsgData_sEnterDungeonResult& msg) {
    if (msg.result == 0) m_EnterTime = UiUtil::GetNowTimeStamp();
}

// --- The dungeon quest

void DungeonMgr::Send_CS_EnterDungeonQuest(int32_t fbId) {
    curFbId = fbId;
    // The device's local time, which is the kind of start that SecondsLeft takes; m_EnterTime is a
    // time stamp instead.
    curTime = engine::DateTime::LocalNow();
    Send<MsgData_cDungeonQuestEnter>();
    // Drops the state of the former quest, so that it isn't taken for that of the new one before
    // the first update.
    questRsp = nullptr;
    // Set at once, without waiting for the server; OnEnterDungeonResult sets it again when the
    // player is let in.
    m_EnterTime = UiUtil::GetNowTimeStamp();
}

void DungeonMgr::OnDungeonQuestUpdate(MsgData_sDungeonQuestStateUpdate& msg) {
    questRsp = engine::Ptr(&msg);
    // Higher states mean that the quest goes on, and are only stored and passed on. At the end,
    // automatic fighting stops and the running task goes back to the quest type before listeners
    // hear of it.
    if (msg.state <= 1) {  // the dungeon is over
        resultDateTime = UiUtil::GetNowTimeStamp();
        CoreEntry::gAutoAIMgr()->SetAutoFight(false);
        TaskMgr::SetRunTaskType(OtherTaskType::Quest);
    }
    RaiseEvent(GE_CC_DungeonQuestUpdate, msg);
}

}  // namespace QEND
