// The treasure dungeon: a stay of limited time, its boss, and the way to its monsters.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "engine/math/Vector.h"
#include "net/msg/Boss.h"

namespace QEND {

// The state of the dungeon's boss, and how long it lasts.
class TreasurebossInfo : public engine::Record {
public:
    static void Describe(engine::Type<TreasurebossInfo>& type);

    int32_t bossState = 0;
    int32_t id = 0;

    int32_t remainTimer() const { return mremainTimer; }
    void SetRemainTimer(int32_t secondsLeft);
    int32_t GetRemainTime() const { return SecondsLeft(mremainTimer, date); }
    int32_t mremainTimer = 0;  // seconds that were left at `date`
    engine::DateTime date = engine::DateTime::LocalNow();
};

class TreasureFuBenDataMgr : public DataMgr<TreasureFuBenDataMgr> {
public:
    static void Describe(engine::Type<TreasureFuBenDataMgr>& type);

    void ResisterMsg();
    void ResetData() { DataMgr::ResetData<&TreasureFuBenDataMgr::BossInfo>(); }

    int32_t EnterId = 0;
    int32_t addedTimer = 0;
    int32_t remainTime = 0;
    engine::DateTime date = engine::DateTime::LocalNow();
    int32_t GetRemainTime() const { return std::max(0, remainTime); }
    engine::Ptr<TreasurebossInfo> BossInfo = engine::New<TreasurebossInfo>();

    // Sends the player to where the map's file places a monster; of several, to the last one.
    void MoveToMonster(int32_t monsterID);
    std::map<int32_t, engine::Vec3> monsterPostion;  // where MoveToMonster has sent the player, by monster

private:
    void onEnterTreasureDupl(MsgData_sEnterTreasureDupl& msg);
    void onTreasureTodayAddedTimer(MsgData_sTreasureTodayAddedTimer& msg);
    void onTreasureRemainTime(MsgData_sTreasureRemainTime& msg);
    void onTreasureUpdateBoss(MsgData_sTreasureUpdateBoss& msg);
};

}  // namespace QEND
