/*
 * Keeps the player's progress in the resource stages as the server reports it. OnInitData replaces
 * the chapter counters, the veil list and the stage map, and the later messages adjust them one
 * stage at a time. Handlers change the fields first and raise their event last, so a listener that
 * reads this object sees the new values. The chapter counters get their length from OnInitData, so
 * a change to a chapter that it did not name is dropped. Daily limits come from a configuration
 * table that is read on first use.
 */
#include "data/ResLevelData.h"

#include <numeric>

#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/Sum.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/NetMsgDef.h"
#include "ui/MainPanelMgr.h"
#include "ui/UiUtil.h"

namespace QEND {

void ResLevelData::Describe(engine::Type<ResLevelData>& type) {
    using Self = ResLevelData;
    type.ScriptOnlyField("IsInit", &Self::mIsInit)
        .ScriptOnlyField("InitShowUI", &Self::mInitShowUI)
        .ScriptOnlyField("VeilList", &Self::mVeilList)
        .ScriptOnlyField("StageInfo", &Self::mStageInfo)
        .ScriptOnlyField("CurID", &Self::mCurID)
        .ScriptOnlyField("EnterTime", &Self::m_EnterTime)
        .Methods<&Self::GetChapterNumber, &Self::GetChapterBuyNumber, &Self::SubChapterNumber,
                 &Self::AddChapterBuyNumber, &Self::GetAllNum, &Self::GetCfgAllNum, &Self::GetStateNumber,
                 &Self::GetStageInfo, &Self::GetMainConfig, &Self::InitConfig, &Self::SendInitRequest,
                 &Self::SendFightRequest, &Self::SendSweepRequest, &Self::SendQuitRequest, &Self::SendBuyNumberRequest,
                 &Self::RegisterNetMsg, &Self::OnInitData, &Self::OnFight, &Self::OnLevelEnd, &Self::OnLevelRefresh,
                 &Self::OnLevelSweep, &Self::OnLevelSweepEnd, &Self::OnBuyNumber>();
}

void ResLevelData::RegisterNetMsg() {
    RegisterHandler<&ResLevelData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&ResLevelData::OnInitData>(NetMsgDef::S_RESLEVEL_INIT);
    RegisterHandler<&ResLevelData::OnFight>(NetMsgDef::S_RESLEVEL_CHALLENGE);
    RegisterHandler<&ResLevelData::OnLevelEnd>(NetMsgDef::S_RESLEVEL_END);
    RegisterHandler<&ResLevelData::OnLevelRefresh>(NetMsgDef::S_RESLEVEL_REFRESH);
    RegisterHandler<&ResLevelData::OnLevelSweep>(NetMsgDef::S_RESLEVEL_SWEEP);
    RegisterHandler<&ResLevelData::OnLevelSweepEnd>(NetMsgDef::S_RESLEVEL_SWEEP_END);
    RegisterHandler<&ResLevelData::OnBuyNumber>(NetMsgDef::S_RESLEVEL_BUY_);
}

// --- Chapters and stages

void ResLevelData::SubChapterNumber(int32_t stageId, int32_t count) {
    // Integer division drops the stage's place in its chapter: 20003 gives chapter 2, which is
    // index 1. A chapter outside the vector is ignored, as is every chapter before OnInitData has
    // filled it.
    const int32_t chapter = stageId / 10000;
    if (chapter < 1 || chapter > std::ssize(mEnterNum)) return;
    int32_t& entered = mEnterNum[static_cast<size_t>(chapter) - 1];
    entered = Sum(entered, count);
}

void ResLevelData::AddChapterBuyNumber(int32_t chapter, int32_t count) {
    // Takes the chapter itself, not a stage id as SubChapterNumber does.
    if (chapter < 1 || chapter > std::ssize(mBuyNum)) return;
    int32_t& bought = mBuyNum[static_cast<size_t>(chapter) - 1];
    bought = Sum(bought, count);
}

int32_t ResLevelData::GetAllNum() const {
    // Adds up in 64 bits, so that many counters cannot overflow before Sum joins the two totals.
    // With 3 and 2 entries used and 1 bought, the result is 5 - 1 = 4.
    const auto sum = [](const auto& numbers) { return std::accumulate(numbers.begin(), numbers.end(), int64_t{0}); };
    return Sum(sum(mEnterNum), -sum(mBuyNum));
}

int32_t ResLevelData::GetCfgAllNum() {
    int32_t total = 0;
    // Runs over the stages in mStageInfo, so the total grows when GetStageOrAdd puts in a new one.
    for (const auto& [id, stage] : mStageInfo) total += Column<int32_t>(GetMainConfig(id), "daliyNum");
    return total;
}

int32_t ResLevelData::GetStateNumber(int32_t id) {
    auto stage = GetStageInfo(id);
    // With a limit of 3 and Num at 1, 2 are left; with Num at 5, the result is 0 and not -2. A
    // stage that is not in mStageInfo also gives 0, not its full limit.
    return stage ? std::max(0, Column<int32_t>(GetMainConfig(id), "daliyNum") - stage->Num) : 0;
}

engine::Ptr<MsgData_sStagevo> ResLevelData::GetStageInfo(int32_t id) const { return Lookup(mStageInfo, id); }

engine::Ptr<MsgData_sStagevo>& ResLevelData::GetStageOrAdd(int32_t id) {
    // The index operator puts in a null pointer for an unknown id, which is filled at once so that
    // callers can use the stage without a check. The reference points into the map and ends when
    // OnInitData clears it.
    auto& stage = mStageInfo[id];
    if (!stage) {
        stage = engine::New<MsgData_sStagevo>();
        stage->ID = id;
    }
    return stage;
}

void ResLevelData::InitConfig() { m_CacheConfig = ReadRows("t_zhiyuanfb"); }

const ConfigRow& ResLevelData::GetMainConfig(int32_t id) {
    // Reads the table on the first call and keeps it. Don't hold the returned reference across a
    // call of InitConfig, which replaces the cached rows.
    if (!m_CacheConfig) InitConfig();
    return FindRow(*m_CacheConfig, id);
}

// --- Messages of the server

void ResLevelData::OnInitData(MsgData_sZhiYuanFbData& msg) {
    mIsInit = true;
    mEnterNum.clear();
    mBuyNum.clear();
    const std::string numbers = UiUtil::GetNetString(msg.EnterNumList);
    for (std::string_view part : engine::Split(numbers, ',')) {
        // Both numbers of a chapter in one: entries bought above the lowest four bits, entries used in them.
        auto packed = engine::TryParse<int32_t>(engine::Trim(part));
        // A part that does not parse adds to neither vector, so both keep the same length and one
        // index fits both.
        if (!packed) continue;
        // For 35, the chapter has 35 % 16 = 3 entries used and 35 / 16 = 2 bought.
        mEnterNum.push_back(*packed % 16);
        mBuyNum.push_back(*packed / 16);
    }
    mVeilList.assign(msg.VeilList.begin(), msg.VeilList.end());
    // Cleared first, so that stages missing from the new list do not stay behind.
    mStageInfo.clear();
    for (const auto& stage : WithoutGaps(msg.StageList)) mStageInfo[stage->ID] = stage;
    RaiseEvent(GE_RESLEVEL_INIT);
    // The exchange takes the wish back, so a later init message does not open the panel again. It
    // comes after the filling, so the panel finds the data.
    if (std::exchange(mInitShowUI, false)) CoreEntry::gMainPanelMgr()->ShowPanel("UIResLevel", true, nullptr);
}

void ResLevelData::OnFight(MsgData_sBackZhiYuanFbChallenge& msg) {
    // A refused fight leaves the current stage and its time as they were, but the event still goes
    // out with the result.
    if (msg.Result == 0) {
        mCurID = msg.ID;
        m_EnterTime = UiUtil::GetNowTimeStamp();
    }
    RaiseEvent(GE_RESLEVEL_FIGHT, msg.Result, msg.ID);
}

void ResLevelData::OnLevelEnd(MsgData_sBackZhiYuanFbEnd& msg) {
    log::DebugWarning("OnLevelEnd result:{0} level:{1} mCurID:{2}", msg.Result, msg.Level, mCurID);
    // Without a stage under way there is nothing to settle. This also stops a repeated end message
    // from counting twice, since the first one sets mCurID to 0.
    if (mCurID == 0) return;
    const int32_t id = std::exchange(mCurID, 0);
    if (msg.Result == 1) SubChapterNumber(id, 1);
    int32_t& best = GetStageOrAdd(id)->Evaluate;
    // The rating never falls: with a best of 2, a level of 3 makes it 3, while a level of 1 leaves
    // it at 2. The old value is kept for the event, whose last argument is true if there was no
    // rating of at least 1 before.
    const int32_t previousBest = std::exchange(best, std::max(best, msg.Level));
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    RaiseEvent(GE_RESLEVEL_END, msg.Result, id, previousBest < 1);
}

void ResLevelData::OnLevelRefresh(MsgData_sZhiYuanFbUpDate& msg) {
    // A stage that the server names for the first time is added here; its Evaluate is left to
    // OnLevelEnd.
    auto& stage = GetStageOrAdd(msg.ID);
    stage->Num = msg.Num;
    stage->State = msg.State;
    stage->TimeNum = msg.TimeNum;
    stage->RewardType = msg.RewardType;
    RaiseEvent(GE_RESLEVEL_REFRESH, msg.ID);
}

void ResLevelData::OnLevelSweep(MsgData_sBackZhiYuanFbWipe& msg) {
    log::Info("扫荡回复 result:{0} id:{1} num:{2}", msg.Result, msg.ID, msg.Num);
    // Counts all swept entries as soon as the sweep is accepted, which is why OnLevelSweepEnd only
    // passes its message on.
    if (msg.Result == 0) SubChapterNumber(msg.ID, msg.Num);
    RaiseEvent(GE_RESLEVEL_SWEEP, msg.Result, msg.ID, msg.Num);
}

void ResLevelData::OnLevelSweepEnd(MsgData_sBackZhiYuanFbMopupEnd& msg) {
    log::Info("扫荡完成 result:{0} id:{1} num:{2}", msg.Result, msg.ID, msg.Num);
    RaiseEvent(GE_RESLEVEL_SWEEP_END, msg.Result, msg.ID, msg.Num);
}

void ResLevelData::OnBuyNumber(MsgData_sBackZhiYuanFbVigor& msg) {
    // Tells the listeners the result and leaves mBuyNum alone; between init messages
    // AddChapterBuyNumber is what changes it.
    RaiseEvent(GE_RESLEVEL_BUY_NUMBER, msg.Result, msg.CID);
}

}  // namespace QEND
