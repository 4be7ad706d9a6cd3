// The dungeons with a boss for one player: how often he may enter each, and what has fallen there.
#pragma once

#include <map>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Boss.h"

namespace QEND {

// How the player stands with one of these bosses.
struct PersonalBossVO : engine::Record {
    static void Describe(engine::Type<PersonalBossVO>& type);

    int32_t GetRemainTime() const { return SecondsLeft(remainTime, date); }

    int32_t id = 0;
    int32_t num = 0;
    int32_t isfirst = 0;
    int32_t remainTime = 0;  // in seconds, when the server told it
    int32_t passFlag = 0;
    int32_t leftNum = 0;
    int32_t m_nBuyNum = 0;
    int64_t m_i8NextTimeStamp = 0;
    engine::DateTime date = engine::DateTime::LocalNow();  // that moment
};

// What such a boss has let fall.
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
    int32_t EnterId = 0;  // the one that he fights, 0 outside
    std::vector<engine::Ptr<BossDropItem>> DropItem;

    // For one that the server has not told of: a new one with -1 entries left, which is not kept.
    engine::Ptr<PersonalBossVO> GetStagevo(int32_t id) const;
    void UpdateStagevo(const MsgData_sPersonalBossVO& item);
    void Reset() { mStage.clear(); }
    // "2001,4#2002,2"
    std::string DropItemToString() const;
    // Scripts tell of what falls: the item in `intParameter`, how many in `intParameter1`.
    void OnDropItem(GameEvent ge, EventParameter* parameter);

private:
    void OnPersonalBossList(MsgData_sPersonalBossList& msg);
    void OnBackEnterResultPersonalBoss(MsgData_sBackEnterResultPersonalBoss& msg);
    void OnBackQuitPersonalBoss(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
