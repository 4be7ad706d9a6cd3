// The day's activities: which of them the server offers today, and how many tries are left for each.
#pragma once

#include <map>

#include "config/ConfigTables.h"
#include "data/DataMgr.h"
#include "net/msg/Activity.h"

namespace QEND {

class DailyMgr : public DataMgr<DailyMgr> {
public:
    static void Describe(engine::Type<DailyMgr>& type);

    void RegisterNetMsg();

    using Items = std::map<int32_t, engine::Ptr<MsgData_sDailyActivyItem>>;
    Items list;
    Items dailyTaskList;  // those that are also shown among the quests

    engine::Ptr<MsgData_sDailyActivyItem> GetActivyData(int32_t cfgId) const;
    const ConfigRow& GetDailyConfig(int32_t id) const { return FindRow(activyExcelConfig(), id); }
    const ConfigRow& GetExpConfig(int32_t level) const { return FindRow(levelExcelConfig(), level); }
    // Returns how many tries of this row of t_dailyActivy are left today; 0 for rows without a count. Two rows give
    // something else, and scripts may rely on it: 44 the entries used, 215 the stamina for secret dungeons.
    int32_t GetLessDailyNum(int32_t id) const;
    // Returns `exp` as a share of what the player's next level takes: "0.25".
    std::string GetLevelUpValue(float exp) const;

private:
    static const ConfigRows& activyExcelConfig();
    static const ConfigRows& levelExcelConfig();
    void OnDailyActivy(MsgData_sDailyActivyList& msg);
};

}  // namespace QEND
