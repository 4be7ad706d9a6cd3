/*
 * Follows the player's wanted man through the server's answers. The handlers write into the one
 * record `info`, then RaiseChangeEvents has SendMsg pass that record to the panels and, for most
 * changes, a summary to the list of other tasks. `info->state` goes from 0 to 1 when a man is
 * accepted, to 2 when he is beaten, and back to 0 with the reward or when the player gives up. The
 * countdown needs both `leftTime` and `NowTime`, the moment from which it runs.
 */
#include "data/TongJiMgr.h"

#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/Sum.h"
#include "data/TaskTypes.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

constexpr int32_t wantedMenPerDay = 5;  // wanted men in a day, without the bought ones

}  // namespace

void TongJiMgr::Describe(engine::Type<TongJiMgr>& type) {
    using Self = TongJiMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::info, &Self::boxIds, &Self::IsOpenNpcTask, &Self::NowTime>()
        .Methods<&Self::GetCurLeftTime, &Self::IsHaveBoxId, &Self::Send_CS_AcceptTongJi, &Self::Send_CS_TongJiRefresh,
                 &Self::Send_CS_GetTongJiReward, &Self::Send_CS_GetTongJiBox, &Self::Send_CS_GiveUpTongJi,
                 &Self::Send_CS_RefreshState, &Self::SendMsg>();
    DescribeHandlers<&Self::OnTongJiInfo, &Self::OnTongJiLvlRefreshResult, &Self::OnAcceptTongJiResult,
                     &Self::OnFinishTongJi, &Self::OnGetTongJiReward, &Self::OnGiveupTongJiResult,
                     &Self::OnRefreshTongJiList, &Self::OnGetTongJiBoxResult, &Self::OnTongJiRefreshState,
                     &Self::OnTongJiSubTaskRefresh>(type);
}

void TongJiMgr::RegisterNetMsg() {
    RegisterHandler<&TongJiMgr::OnTongJiInfo>(GE_SC_TongJiInfo);
    RegisterHandler<&TongJiMgr::OnTongJiLvlRefreshResult>(GE_SC_TongJiLvlRefreshResult);
    RegisterHandler<&TongJiMgr::OnAcceptTongJiResult>(GE_SC_AcceptTongJiResult);
    RegisterHandler<&TongJiMgr::OnFinishTongJi>(GE_SC_FinishTongJi);
    RegisterHandler<&TongJiMgr::OnGetTongJiReward>(GE_SC_GetTongJiReward);
    RegisterHandler<&TongJiMgr::OnGiveupTongJiResult>(GE_SC_GiveupTongJiResult);
    RegisterHandler<&TongJiMgr::OnRefreshTongJiList>(GE_SC_RefreshTongJiList);
    RegisterHandler<&TongJiMgr::OnGetTongJiBoxResult>(GE_SC_GetTongJiBoxResult);
    RegisterHandler<&TongJiMgr::OnTongJiRefreshState>(GE_SC_TongJiRefreshState);
    RegisterHandler<&TongJiMgr::OnTongJiSubTaskRefresh>(GE_SC_TongJiSubTaskRefresh);
    RegisterHandler<&TongJiMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void TongJiMgr::Send_CS_TongJiRefresh(int32_t type) {
    log::Info("请求通缉");
    Send<MsgData_cTongJiLvlRefresh>(type);
}

void TongJiMgr::Send_CS_GetTongJiBox(int32_t level) {
    // Kept for OnGetTongJiBoxResult, whose answer may come with a box id of 0.
    curGetBoxId = level;
    Send<MsgData_cGetTongJiBox>(level);
}

// The message and the last number are ignored: listeners get `info`, so a handler has to update it
// before it raises a change.
void TongJiMgr::SendMsg(int32_t enumType, const engine::Ptr<MsgData>&, int32_t) {
    auto parameter = IntParameter(enumType, info->id);
    parameter->msgParameter = info;
    RaiseEvent(GE_CC_TongJiUpdate, parameter);
    // A box changes neither the man nor his state, so the task list needs no news.
    if (static_cast<TongJiEnum>(enumType) == TongJiEnum::getBoxReward) return;
    // Bought men raise the limit: with 2 bought it is 7, so the task is added at 6 finished and
    // removed at 7.
    const bool isAvailable = info->finishCount < Sum(info->buyCount, wantedMenPerDay);
    parameter = IntParameter(isAvailable ? OtherTaskState::add : OtherTaskState::remove);
    parameter->objParameter = engine::ToValue(engine::New<OtherTaskData>(OtherTaskType::TongJi, info->id, info->state));
    RaiseEvent(GE_CC_OtherQuestIdChange, parameter);
}

void TongJiMgr::OnTongJiInfo(MsgData_sTongJiInfo& msg) {
    info = engine::Ptr(&msg);
    NowTime = engine::DateTime::LocalNow();
    // Set together with `NowTime`; a new number with an old start would make GetCurLeftTime wrong.
    leftTime = info->coolTime;
    boxIds.clear();
    // `boxIds` is rebuilt from the server's list, and a box that is listed twice goes in once.
    for (const auto& box : WithoutGaps(info->boxList)) {
        if (!IsHaveBoxId(box->boxId)) boxIds.push_back(box->boxId);
    }
    RaiseChangeEvents(TongJiEnum::info);
}

void TongJiMgr::OnTongJiLvlRefreshResult(MsgData_sTongJiLvlRefreshResult& msg) {
    std::string text;
    if (msg.result != 0) {
        text = MyLoc::Get("CS.TongJiMgr.203.0");
    } else {
        // The ids have to be compared before the next line overwrites the old one; the text
        // depends on whether the draw brought another man.
        text = MyLoc::Get(msg.id == info->id ? "CS.TongJiMgr.195.0" : "CS.TongJiMgr.191.0");
        info->id = msg.id;
        info->Group = msg.Group;
        RaiseChangeEvents(TongJiEnum::diffRefresh);
    }
    // The tip is held back unless the player is looking at the panel, but the change above has
    // been raised in either case.
    if (!text.empty() && CoreEntry::gMainPanelMgr()->CurPanelName() == "TongJiPanel") UITips::ShowTips(text);
}

void TongJiMgr::OnAcceptTongJiResult(MsgData_sAcceptTongJiResult& msg) {
    info->state = 1;
    info->childId = msg.childId;
    // A new man starts at 0; OnTongJiSubTaskRefresh brings later values.
    info->nParam = 0;
    RaiseChangeEvents(TongJiEnum::accept);
}

void TongJiMgr::OnFinishTongJi(MsgData_sFinishTongJi& msg) {
    info->id = msg.id;
    info->state = 2;
    // Automatic fighting stops before the events go out, so listeners already find it off.
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    RaiseChangeEvents(TongJiEnum::noticeReward);
}

void TongJiMgr::OnGetTongJiReward(MsgData_sGetTongJiReward& msg) {
    if (msg.result != 0) return;
    info->state = 0;
    RaiseChangeEvents(TongJiEnum::getReward);
}

void TongJiMgr::OnGiveupTongJiResult(MsgData_sGiveupTongJiResult& msg) {
    if (msg.result != 0) return;
    // Only an accepted man is dropped. One at state 2 keeps it until OnGetTongJiReward clears it.
    if (info->state == 1) info->state = 0;
    RaiseChangeEvents(TongJiEnum::giveup);
}

void TongJiMgr::OnRefreshTongJiList(MsgData_sRefreshTongJiList& msg) {
    info->Group = msg.Group;
    info->id = msg.id;
    // Only the start moves, so the countdown begins again from the same `leftTime`: 900 seconds
    // that had run down to 600 are 900 again.
    NowTime = engine::DateTime::LocalNow();
    RaiseChangeEvents(TongJiEnum::listRefresh);
}

void TongJiMgr::OnGetTongJiBoxResult(MsgData_sGetTongJiBoxResult& msg) {
    if (msg.result != 0) return;
    const int32_t boxId = msg.boxId != 0 ? msg.boxId : curGetBoxId;
    // `boxIds`, `info->boxList` and `info->count` have to change together, as listeners receive
    // `info` while IsHaveBoxId looks in `boxIds`. A box that is already known adds nothing, but
    // the change is still raised.
    if (!IsHaveBoxId(boxId)) {
        boxIds.push_back(boxId);
        info->boxList.push_back(engine::New<MsgData_sScoreBoxVO>());
        info->boxList.back()->boxId = boxId;
        info->count = static_cast<uint32_t>(info->boxList.size());
    }
    RaiseChangeEvents(TongJiEnum::getBoxReward);
}

void TongJiMgr::OnTongJiRefreshState(MsgData_sTongJiRefreshState& msg) {
    if (msg.result != 0) return;
    // Both copies of the time are cleared: `leftTime` for GetCurLeftTime, `coolTime` for those who
    // read `info`.
    info->coolTime = leftTime = 0;
    NowTime = engine::DateTime::LocalNow();
    RaiseChangeEvents(TongJiEnum::timeReset);
    UITips::ShowTips(MyLoc::Get("CS.TongJiMgr.191.0"));
}

void TongJiMgr::OnTongJiSubTaskRefresh(MsgData_sTongJiSubTaskRefresh& msg) {
    info->childId = msg.childId;
    info->nParam = msg.nParam;
    RaiseChangeEvents(TongJiEnum::subTask);
}

}  // namespace QEND
