// The experience dungeon: waves of monsters, for as long as it lasts.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Dungeon.h"

namespace QEND {

// The player's state in the dungeon today.
class WaterDungeonInfo : public engine::Record {
public:
    static void Describe(engine::Type<WaterDungeonInfo>& type);

    int32_t wave = 0;
    double exp = 0;
    int8_t time = 0;  // entries used
    int32_t monster = 0;
    int32_t buyCount = 0;  // entries bought
    double moreExp = 0;
    int8_t moreReward = 0;

    // Returns the seconds that are left of the run.
    int32_t rightTime() const;
    void SetTimeLeft(int32_t secondsLeft);
    int32_t mRightTime = 0;
    float Elapsed = 0;  // when mRightTime was set, in seconds of game time
};

class ExpFuBenDataMgr : public DataMgr<ExpFuBenDataMgr> {
public:
    static void Describe(engine::Type<ExpFuBenDataMgr>& type);

    void ResisterMsg();
    void ResetData() { DataMgr::ResetData<&ExpFuBenDataMgr::mInfo>(); }

    engine::Ptr<WaterDungeonInfo> mInfo = engine::New<WaterDungeonInfo>();

    // The present run.
    int32_t wave = 1;
    int32_t monster = 0;
    double exp = 0;

private:
    void OnWaterDungeonEnterResult(MsgData_sWaterDungeonEnterResult& msg);
    void OnWaterDungeonInfo(MsgData_sWaterDungeonInfo& msg);
    void OnWaterDungeonProgress(MsgData_sWaterDungeonProgress& msg);
};

}  // namespace QEND
