// The day's work: what the server offers today, and how often each of it is left.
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
    Items dailyTaskList;  // those that stand among the quests

    engine::Ptr<MsgData_sDailyActivyItem> GetActivyData(int32_t cfgId) const;
    const ConfigRow& GetDailyConfig(int32_t id) const { return FindRow(activyExcelConfig(), id); }
    const ConfigRow& GetExpConfig(int32_t level) const { return FindRow(levelExcelConfig(), level); }
    // How often it is left today. The features that count it know.
    int32_t GetLessDailyNum(int32_t id) const;
    // Which part of his level these are: "0.25".
    std::string GetLevelUpValue(float exp) const;

private:
    static const ConfigRows& activyExcelConfig();
    static const ConfigRows& levelExcelConfig();
    void OnDailyActivy(MsgData_sDailyActivyList& msg);
};

}  // namespace QEND
