/*
 * Stores the activities that the server lists for the day, and tells how many tries are left for
 * them. The records come in through OnDailyActivy, which passes them on as an event once they are
 * stored. The tries aren't kept here: GetLessDailyNum finds a small function by the activity's ID,
 * and this asks the manager of that feature at the time of the call. The two config tables lie in
 * one shared object, apart from the player's data, so a reset of the manager doesn't touch them.
 */
#include "data/DailyMgr.h"

#include "combat/ArenaMgr.h"
#include "core/EventNames.h"
#include "data/DungeonMgr.h"
#include "data/ExpFuBenDataMgr.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/PlayerData.h"
#include "data/ResLevelData.h"
#include "data/SecretDuplDataMgr.h"
#include "data/Sum.h"
#include "data/TaskMgr.h"
#include "data/TongJiMgr.h"
#include "engine/text/Format.h"

namespace QEND {
namespace {

struct DailyTables {
    ConfigRows activities = ReadRows("t_dailyActivy");
    ConfigRows levels = ReadRows("t_lvup");
};

// Returns how many rounds of a repeated quest are left today.
int32_t QuestRoundsLeft(int32_t kind, int32_t max) {
    const TaskMgr& tasks = TaskMgr::Instance();
    auto quest = tasks.GetCurTaskMsg(tasks.GetCurTypeTaskId(kind));
    // The present round still counts as left: with a maximum of 20 and layer 3, 20 + 1 - 3 gives
    // 18. Without such a quest nothing is left.
    return quest ? max + 1 - TaskMgr::GetLayer(quest->flag) : 0;
}

// The functions that count the tries, by rows of t_dailyActivy.
constexpr struct {
    int32_t id;
    // `max` is openMaxNum of the row; some functions ignore it because their manager has the
    // number itself. Lambdas without captures turn into plain function pointers, which lets the
    // table be constexpr.
    int32_t (*count)(int32_t max);
} triesLeft[] = {
    {14,
     [](int32_t max) {
         const auto& wanted = *TongJiMgr::Instance().info;
         // Bought tries are added and finished ones taken off: 10 + 2 - 5 leaves 7.
         return Sum(max, wanted.buyCount, -int64_t{wanted.finishCount});
     }},
    {15, [](int32_t) { return 1; }},
    {17,
     [](int32_t max) {
         const auto& own = ArenaMgr::Instance().mMeArenaInfo;
         // Until the arena's record has come, no try counts as used.
         return own ? Sum(max, -int64_t{own->ChallengeTimes}) : max;
     }},
    {39,
     [](int32_t max) {
         const auto& dungeon = *ExpFuBenDataMgr::Instance().mInfo;
         return Sum(max, dungeon.buyCount, -int64_t{dungeon.time});
     }},
    {44, [](int32_t) { return LevelFuBenDataMgr::Instance().enterNum; }},
    {88, [](int32_t) { return SecretDuplDataMgr::Instance().counts; }},
    {93,
     [](int32_t) {
         const auto& dungeon = DungeonMgr::Instance().fabaoInfo;
         return dungeon ? dungeon->resetNum : 0;
     }},
    {108, [](int32_t max) { return QuestRoundsLeft(OtherTaskType::Daily, max); }},
    {119, [](int32_t max) { return QuestRoundsLeft(OtherTaskType::Against, max); }},
    {131, [](int32_t) { return ResLevelData::Instance().GetCfgAllNum() - ResLevelData::Instance().GetAllNum(); }},
    {215, [](int32_t) { return SecretDuplDataMgr::Instance().tili; }},
};

}  // namespace

void DailyMgr::Describe(engine::Type<DailyMgr>& type) {
    using Self = DailyMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::list, &Self::dailyTaskList>()
        .StaticProperties<&Self::activyExcelConfig, &Self::levelExcelConfig>()
        .Methods<&Self::GetActivyData, &Self::GetDailyConfig, &Self::GetExpConfig, &Self::GetLessDailyNum,
                 &Self::GetLevelUpValue>();
    DescribeHandlers<&Self::OnDailyActivy>(type);
}

void DailyMgr::RegisterNetMsg() {
    RegisterHandler<&DailyMgr::OnDailyActivy>(GE_SC_DailyActivy);
    RegisterHandler<&DailyMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

const ConfigRows& DailyMgr::activyExcelConfig() { return engine::Shared<DailyTables>().activities; }
const ConfigRows& DailyMgr::levelExcelConfig() { return engine::Shared<DailyTables>().levels; }

void DailyMgr::OnDailyActivy(MsgData_sDailyActivyList& msg) {
    for (const auto& item : WithoutGaps(msg.list, msg.count)) {
        if (item->id <= 0) continue;
        // Entries are added or replaced, and those that the message leaves out stay. Both maps
        // share one record, so a change to it shows in both.
        list[item->id] = item;
        if (Column<int32_t>(GetDailyConfig(item->id), "ShowInMission") > 0) dailyTaskList[item->id] = item;
    }
    RaiseEvent(GE_CC_DailyActivy, msg);
}

engine::Ptr<MsgData_sDailyActivyItem> DailyMgr::GetActivyData(int32_t cfgId) const { return Lookup(list, cfgId); }

int32_t DailyMgr::GetLessDailyNum(int32_t id) const {
    auto row = std::ranges::find(triesLeft, id, [](const auto& each) { return each.id; });
    return row == std::end(triesLeft) ? 0 : row->count(Column<int32_t>(GetDailyConfig(id), "openMaxNum"));
}

std::string DailyMgr::GetLevelUpValue(float exp) const {
    const auto need = Column<float>(GetExpConfig(PlayerData::Instance().BaseAttr->Level()), "exp");
    // An `exp` of 50 with a need of 200 gives "0.25". The checks also prevent a division by zero;
    // the result is then "0.00".
    return engine::Format("{0:0.00}", exp > 0 && need > 0 ? exp / need : 0.0f);
}

}  // namespace QEND
