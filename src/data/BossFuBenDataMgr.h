// The dungeons with a boss for one player: how often he may enter each, and which items have dropped there.
#pragma once

#include <map>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Boss.h"

namespace QEND {

// The player's entries and results at one of these bosses.
struct PersonalBossVO : engine::Record {
    static void Describe(engine::Type<PersonalBossVO>& type);

    int32_t GetRemainTime() const { return SecondsLeft(remainTime, date); }

    int32_t id = 0;
    int32_t num = 0;
    int32_t isfirst = 0;
    int32_t remainTime = 0;  // seconds that were left at `date`
    int32_t passFlag = 0;
    int32_t leftNum = 0;
    int32_t m_nBuyNum = 0;
    int64_t m_i8NextTimeStamp = 0;
    engine::DateTime date = engine::DateTime::LocalNow();  // when the server told of remainTime
};

// Items of one kind that a boss has dropped.
struct BossDropItem : engine::Record {
    static void Describe(engine::Type<BossDropItem>& type);

    int32_t ItemID = 0;
    int32_t Count = 0;
};

class BossFuBenDataMgr : public DataMgr<BossFuBenDataMgr> {
public:
    static void Describe(engine::Type<BossFuBenDataMgr>& type);

    void ResisterMsg();

    std::map<int32_t, engine::Ptr<PersonalBossVO>> mStage;
    int32_t EnterId = 0;  // the boss that the player fights; 0 outside of these dungeons
    std::vector<engine::Ptr<BossDropItem>> DropItem;

    // Returns a boss. For one that the server has not told of, returns a new record with -1 entries left, which is not
    // kept.
    engine::Ptr<PersonalBossVO> GetStagevo(int32_t id) const;
    void UpdateStagevo(const MsgData_sPersonalBossVO& item);
    void Reset() { mStage.clear(); }
    // Returns the dropped items with their numbers: "2001,4#2002,2".
    std::string DropItemToString() const;
    // Called by scripts for each drop, with the item in `intParameter` and the number in `intParameter1`.
    void OnDropItem(GameEvent ge, EventParameter* parameter);

private:
    void OnPersonalBossList(MsgData_sPersonalBossList& msg);
    void OnBackEnterResultPersonalBoss(MsgData_sBackEnterResultPersonalBoss& msg);
    void OnBackQuitPersonalBoss(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
