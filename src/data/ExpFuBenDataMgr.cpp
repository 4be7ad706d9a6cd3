/*
 * Keeps what the server tells of the experience dungeon. Info messages fill mInfo, progress
 * messages fill the manager's own fields, and a successful entry starts the countdown and resets
 * the run. Nothing ticks the countdown: SetTimeLeft stores the seconds with the game time, and
 * rightTime works out the rest at each call.
 */
#include "data/ExpFuBenDataMgr.h"

#include <cmath>

#include "core/Clock.h"
#include "core/EventNames.h"

namespace QEND {

void WaterDungeonInfo::Describe(engine::Type<WaterDungeonInfo>& type) {
    using Self = WaterDungeonInfo;
    type.Constructor<>()
        .Fields<&Self::wave, &Self::exp, &Self::time, &Self::monster, &Self::buyCount, &Self::moreExp,
                &Self::moreReward, &Self::mRightTime, &Self::Elapsed>()
        .Property<&Self::rightTime, &Self::SetTimeLeft>();
}

// With 60 seconds set at game time 100, a call at 112.7 rounds the 12.7 passed down to 12 and
// returns 48; from 160 on it returns 0.
int32_t WaterDungeonInfo::rightTime() const {
    const float passed = static_cast<float>(GameTime()) - Elapsed;  // a float, as Elapsed was kept
    return std::max(0, engine::ToInt(mRightTime - double{std::floor(passed)}));
}

void WaterDungeonInfo::SetTimeLeft(int32_t secondsLeft) {
    mRightTime = secondsLeft;
    Elapsed = static_cast<float>(GameTime());
}

void ExpFuBenDataMgr::Describe(engine::Type<ExpFuBenDataMgr>& type) {
    using Self = ExpFuBenDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::mInfo>()
        .ScriptOnlyField("Info", &Self::mInfo)
        .ScriptOnlyFields<&Self::wave, &Self::monster, &Self::exp>()
        .Methods<&Self::ResisterMsg>();
    DescribeHandlers<&Self::OnWaterDungeonEnterResult, &Self::OnWaterDungeonInfo, &Self::OnWaterDungeonProgress>(type);
    DescribeNoOps(type, {"OnWaterDungeonExitResult", "OnWaterDungeonResult"});
}

void ExpFuBenDataMgr::ResisterMsg() {
    RegisterHandler<&ExpFuBenDataMgr::OnWaterDungeonEnterResult>(GE_WaterDungeonEnterResult);
    RegisterHandler<&ExpFuBenDataMgr::OnWaterDungeonInfo>(GE_WaterDungeonInfo);
    RegisterHandler<&ExpFuBenDataMgr::OnWaterDungeonProgress>(GE_WaterDungeonProgress);
    RegisterHandler<&ExpFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void ExpFuBenDataMgr::OnWaterDungeonEnterResult(MsgData_sWaterDungeonEnterResult& msg) {
    // A refused entry leaves the countdown and the values of the last run as they are.
    if (msg.result != 0) return;
    mInfo->SetTimeLeft(msg.rightTime);
    wave = 1;
    monster = 0;
    exp = 0;
}

// Leaves mRightTime and Elapsed alone, so this message does not disturb a running countdown.
void ExpFuBenDataMgr::OnWaterDungeonInfo(MsgData_sWaterDungeonInfo& msg) {
    mInfo->wave = msg.wave;
    mInfo->exp = msg.exp;
    mInfo->time = msg.time;
    mInfo->buyCount = msg.buyCount;
    mInfo->monster = msg.monster;
    mInfo->moreExp = msg.moreExp;
    mInfo->moreReward = msg.moreReward;
}

// Goes to the manager's own fields; those of the same names in mInfo change with
// OnWaterDungeonInfo.
void ExpFuBenDataMgr::OnWaterDungeonProgress(MsgData_sWaterDungeonProgress& msg) {
    wave = msg.wave;
    monster = msg.monster;
    exp = msg.exp;
}

}  // namespace QEND
