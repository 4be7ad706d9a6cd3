#include "data/ExpFuBenDataMgr.h"

#include <cmath>

#include "core/Clock.h"
#include "core/EventNames.h"

namespace QEND {

void WaterDungeonInfo::Describe(engine::Type<WaterDungeonInfo>& type) {
    type.Constructor<>()
        .Field("wave", &WaterDungeonInfo::wave)
        .Field("exp", &WaterDungeonInfo::exp)
        .Field("time", &WaterDungeonInfo::time)
        .Field("monster", &WaterDungeonInfo::monster)
        .Field("buyCount", &WaterDungeonInfo::buyCount)
        .Field("moreExp", &WaterDungeonInfo::moreExp)
        .Field("moreReward", &WaterDungeonInfo::moreReward)
        .Field("mRightTime", &WaterDungeonInfo::mRightTime)
        .Field("Elapsed", &WaterDungeonInfo::Elapsed)
        .Property("rightTime", &WaterDungeonInfo::rightTime, &WaterDungeonInfo::SetRightTime);
}

int32_t WaterDungeonInfo::rightTime() const {
    const double passed = GameTime() - Elapsed;
    return std::max(0, engine::ToInt(mRightTime - std::floor(passed)));
}

void WaterDungeonInfo::SetRightTime(int32_t seconds) {
    mRightTime = seconds;
    Elapsed = static_cast<float>(GameTime());
}

void ExpFuBenDataMgr::Describe(engine::Type<ExpFuBenDataMgr>& type) {
    type.StaticProperty("Instance", &ExpFuBenDataMgr::Instance)
        .State("mInfo", &ExpFuBenDataMgr::mInfo)
        .State("Info", &ExpFuBenDataMgr::mInfo)
        .State("wave", &ExpFuBenDataMgr::wave)
        .State("monster", &ExpFuBenDataMgr::monster)
        .State("exp", &ExpFuBenDataMgr::exp)
        .Method("ResisterMsg", &ExpFuBenDataMgr::ResisterMsg)
        .Method("OnWaterDungeonEnterResult", Heard<&ExpFuBenDataMgr::OnWaterDungeonEnterResult>)
        .Method("OnWaterDungeonInfo", Heard<&ExpFuBenDataMgr::OnWaterDungeonInfo>)
        .Method("OnWaterDungeonProgress", Heard<&ExpFuBenDataMgr::OnWaterDungeonProgress>);
    DescribeIdle(type, {"OnWaterDungeonExitResult", "OnWaterDungeonResult"});
}

void ExpFuBenDataMgr::ResisterMsg() {
    Hear<&ExpFuBenDataMgr::OnWaterDungeonEnterResult>(GE_WaterDungeonEnterResult);
    Hear<&ExpFuBenDataMgr::OnWaterDungeonInfo>(GE_WaterDungeonInfo);
    Hear<&ExpFuBenDataMgr::OnWaterDungeonProgress>(GE_WaterDungeonProgress);
    Hear<&ExpFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void ExpFuBenDataMgr::OnWaterDungeonEnterResult(MsgData_sWaterDungeonEnterResult& msg) {
    if (msg.result != 0) return;
    mInfo->SetRightTime(msg.rightTime);
    wave = 1;
    monster = 0;
    exp = 0;
}

void ExpFuBenDataMgr::OnWaterDungeonInfo(MsgData_sWaterDungeonInfo& msg) {
    mInfo->wave = msg.wave;
    mInfo->exp = msg.exp;
    mInfo->time = msg.time;
    mInfo->buyCount = msg.buyCount;
    mInfo->monster = msg.monster;
    mInfo->moreExp = msg.moreExp;
    mInfo->moreReward = msg.moreReward;
}

void ExpFuBenDataMgr::OnWaterDungeonProgress(MsgData_sWaterDungeonProgress& msg) {
    wave = msg.wave;
    monster = msg.monster;
    exp = msg.exp;
}

}  // namespace QEND
