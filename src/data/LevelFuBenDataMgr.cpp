/*
 * Holds one record per stage and keeps it in step with the server. A full message replaces the
 * records of the stages it lists, while an update changes single fields of one record and recounts
 * the total. A successful entry stores the stage in EnterId, and the message at the end of the run
 * relies on it to find the stage to grade.
 */
#include "data/LevelFuBenDataMgr.h"

#include "core/EventNames.h"
#include "data/Sum.h"

namespace QEND {

void Stagevo::Describe(engine::Type<Stagevo>& type) {
    type.Constructor<>()
        .Fields<&Stagevo::Num, &Stagevo::ID, &Stagevo::State, &Stagevo::TimeNum, &Stagevo::MaxNum, &Stagevo::Evaluate,
                &Stagevo::RewardType>();
}

void LevelFuBenDataMgr::Describe(engine::Type<LevelFuBenDataMgr>& type) {
    using Self = LevelFuBenDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::mStage>()
        .ScriptOnlyField("Stage", &Self::mStage)
        .ScriptOnlyFields<&Self::EnterId, &Self::enterNum>()
        .Methods<&Self::GetStagevo, &Self::UpdateStagevo, &Self::ResisterMsg>();
    DescribeHandlers<&Self::OnDominateRouteData, &Self::OnDominateRouteUpDate, &Self::OnBackDominateRouteChallenge,
                     &Self::OnBackDominateRouteEnd>(type);
    DescribeNoOps(type, {"OnBackDominateRouteQuit", "OnBackDominateRouteInfo", "OnBackDominateRouteWipe",
                         "OnBackDominateRouteVigor", "OnBackDominateRouteBoxReward", "OnBackDominateRouteMopupEnd"});
}

void LevelFuBenDataMgr::ResisterMsg() {
    RegisterHandler<&LevelFuBenDataMgr::OnDominateRouteData>(GE_SC_DominateRouteData);
    RegisterHandler<&LevelFuBenDataMgr::OnDominateRouteUpDate>(GE_SC_DominateRouteUpDate);
    RegisterHandler<&LevelFuBenDataMgr::OnBackDominateRouteChallenge>(GE_SC_BackDominateRouteChallenge);
    RegisterHandler<&LevelFuBenDataMgr::OnBackDominateRouteEnd>(GE_SC_BackDominateRouteEnd);
    RegisterHandler<&LevelFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

const engine::Ptr<Stagevo>& LevelFuBenDataMgr::GetStagevo(int32_t id) {
    // The index operator adds an empty entry for an unknown id, which is filled at once below. The
    // returned reference points into the map and is good until that entry is erased.
    auto& stage = mStage[id];
    if (!stage) {
        stage = engine::New<Stagevo>();
        stage->ID = id;
    }
    return stage;
}

void LevelFuBenDataMgr::UpdateStagevo(const MsgData_sStagevo& item) {
    // A new record takes the place of the old one, so code that still holds the earlier pointer
    // keeps the earlier values.
    auto stage = engine::New<Stagevo>();
    stage->Num = item.Num;
    stage->ID = item.ID;
    stage->State = item.State;
    stage->TimeNum = item.TimeNum;
    stage->MaxNum = item.MaxNum;
    stage->Evaluate = item.Evaluate;
    stage->RewardType = item.RewardType;
    mStage[item.ID] = stage;
}

void LevelFuBenDataMgr::OnDominateRouteData(MsgData_sDominateRouteData& msg) {
    enterNum = msg.enterNum;
    for (const auto& item : WithoutGaps(msg.items)) UpdateStagevo(*item);
}

void LevelFuBenDataMgr::OnDominateRouteUpDate(MsgData_sDominateRouteUpDate& msg) {
    // MaxNum and Evaluate are not set here and keep what they had.
    const auto& stage = GetStagevo(msg.id);
    stage->Num = msg.num;
    stage->State = msg.state;
    stage->TimeNum = msg.time;
    stage->RewardType = msg.rewardType;
    // The total is counted afresh over all known stages. With 2 and 3 entries, an update of the
    // first to 3 gives 6.
    enterNum = 0;
    for (const auto& [id, each] : mStage) enterNum = Sum(enterNum, each->Num);
}

void LevelFuBenDataMgr::OnBackDominateRouteChallenge(MsgData_sBackDominateRouteChallenge& msg) {
    // A refused entry leaves EnterId at the stage entered before.
    if (msg.result == 0) EnterId = msg.id;
}

void LevelFuBenDataMgr::OnBackDominateRouteEnd(MsgData_sBackDominateRouteEnd& msg) {
    if (EnterId == 0) return;  // the message is about the role that played before
    const auto& stage = GetStagevo(EnterId);
    // A run graded 2 after one graded 3 leaves 3.
    stage->Evaluate = std::max(stage->Evaluate, msg.level);  // of the best run
}

}  // namespace QEND
