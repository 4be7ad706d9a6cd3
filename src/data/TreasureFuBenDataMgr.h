// The treasure dungeon: a stay of limited time, its boss, and the way to its monsters.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "engine/math/Vector.h"
#include "net/msg/Boss.h"

namespace QEND {

// How it stands with the boss of the dungeon, and for how long.
class TreasurebossInfo : public engine::Record {
public:
    static void Describe(engine::Type<TreasurebossInfo>& type);

    int32_t bossState = 0;
    int32_t id = 0;

    int32_t remainTimer() const { return mremainTimer; }
    void SetRemainTimer(int32_t seconds);
    int32_t GetRemainTime() const { return SecondsLeft(mremainTimer, date); }
    int32_t mremainTimer = 0;  // seconds at this moment
    engine::DateTime date = engine::DateTime::LocalNow();
};

class TreasureFuBenDataMgr : public DataMgr<TreasureFuBenDataMgr> {
public:
    static void Describe(engine::Type<TreasureFuBenDataMgr>& type);

    void ResisterMsg();
    void Forget() { DataMgr::Forget<&TreasureFuBenDataMgr::BossInfo>(); }

    int32_t EnterId = 0;
    int32_t addedTimer = 0;
    int32_t remainTime = 0;
    engine::DateTime date = engine::DateTime::LocalNow();
    int32_t GetRemainTime() const { return std::max(0, remainTime); }
    engine::Ptr<TreasurebossInfo> BossInfo = engine::New<TreasurebossInfo>();

    // To where the map's file places it; of several the last.
    void MoveToMonster(int32_t monsterID);
    std::map<int32_t, engine::Vec3> monsterPostion;  // where he was sent

private:
    void onEnterTreasureDupl(MsgData_sEnterTreasureDupl& msg);
    void onTreasureTodayAddedTimer(MsgData_sTreasureTodayAddedTimer& msg);
    void onTreasureRemainTime(MsgData_sTreasureRemainTime& msg);
    void onTreasureUpdateBoss(MsgData_sTreasureUpdateBoss& msg);
};

}  // namespace QEND
