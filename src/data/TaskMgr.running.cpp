// The quests that the main player runs by himself: their state, the monster and the place that he looks for, and the
// walk there.
#include "data/TaskMgr.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/ConfigManager.h"
#include "config/TaskConfig.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "data/DailyMgr.h"
#include "engine/base/Find.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/MoveDispatcher.h"
#include "motion/MulScenesPathFinder.h"

namespace QEND {
namespace {

const TaskConfig& QuestTables() { return ConfigManager::Instance().Task(); }

// Returns the first number of a quest's goals: "2001,10", or a single number.
int32_t FirstGoal(const ConfigRow& row) {
    // The column is read as a general value, and a missing one becomes an empty text, which ends
    // as 0 below.
    const auto value = Column<engine::Value>(row, "questGoals");
    const std::string goals = value.IsNone() ? std::string() : value.ToText();
    // Without a comma, find returns npos and substr takes the whole text. "2001,10" is cut to
    // "2001" and gives 2001; text that isn't a number gives 0.
    return engine::ParseOr(engine::Trim(std::string_view(goals).substr(0, goals.find(','))), 0);
}

}  // namespace

// --- The state

void TaskMgr::SetAutoTaskType(const engine::Ptr<MsgData_sQuestInfo>& msg, int32_t type) {
    m_isRunningQuest = true;
    m_runQuest = msg;
    m_runType = type;
    // A type of 0 or less leaves lastRunTaskType at the previous kind, so it can still tell what
    // ran last until ResetAutoTaskType clears it.
    if (type > 0) lastRunTaskType = type;
}

// m_runQuest and goPos stay as they are. ResetTaskPos clears those, and in turn leaves
// lastRunTaskType alone.
void TaskMgr::ResetAutoTaskType() {
    m_isRunningQuest = false;
    m_runType = lastRunTaskType = 0;
}

void TaskMgr::ChangeToTaskPos(const engine::Vec3& newPos, const engine::Ptr<MsgData_sQuestInfo>& cur,
                              int32_t enumType) {
    goPos = newPos;
    m_isRunningQuest = true;
    m_shownType = m_runType = enumType;
    m_runQuest = cur;
}

// Sets a goal without a quest: m_runQuest and m_shownType keep their former values, so the shown
// type can differ from the running one.
void TaskMgr::ChangeToUnTaskPos(const engine::Vec3& newPos, int32_t mapId, int32_t enumType) {
    goPos = newPos;
    goMapId = mapId;
    m_isRunningQuest = true;
    m_runType = enumType;
}

void TaskMgr::ResetTaskPos() {
    goPos = {};
    goMapId = m_runType = m_shownType = 0;
    m_isRunningQuest = false;
    // An empty record takes the place of the old quest, so m_runQuest isn't null after a reset.
    m_runQuest = engine::New<MsgData_sQuestInfo>();
}

void TaskMgr::OnJoystickDown(GameEvent, EventParameter*) {
    // The run ends even when there is no player to stop, so the state is reset before the player
    // is looked up.
    ResetAutoTaskType();
    if (engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer) player->StopMove(true);
}

// --- The goal

int32_t TaskMgr::GetCurAutoTaskState() const {
    // A result of 0 covers both no running kind and a kind without a quest message.
    auto quest = m_runType > 0 ? GetCurTaskMsg(GetCurTypeTaskId(m_runType)) : nullptr;
    return quest ? quest->state : 0;
}

int32_t TaskMgr::GetCurTargetMonsterId() const {
    if (m_runType == OtherTaskType::TongJi) {
        // This kind is found in otherQuestList under its type, not through GetCurTaskMsg, and its
        // monster has a column of its own instead of being the first goal.
        auto wanted = otherQuestList.find(m_runType);
        if (wanted == otherQuestList.end() || wanted->second->state != Taken) return 0;
        return Column<int32_t>(QuestTables().GetTongjiConfig(wanted->second->id), "monster_id");
    }
    const auto quest = GetCurTaskMsg(GetCurTypeTaskId(m_runType));
    if (!quest) return 0;
    const ConfigRow* row = nullptr;
    switch (m_runType) {
        case OtherTaskType::Quest:
            row = &QuestTables().GetMainConfig(quest->id);
            // A main quest has a target monster only while it is taken and of a fighting kind. In
            // other kinds the first goal can mean something else, as GetCurTaskFbId shows for
            // dungeons.
            if (quest->state != Taken || !engine::Contains(fightQuestKinds, Column<int32_t>(*row, "kind"))) return 0;
            break;
        case OtherTaskType::Daily:
            row = &QuestTables().GetDailyConfig(quest->id);
            break;
        case OtherTaskType::Against:
            row = &QuestTables().GetAgainstConfig(quest->id);
            break;
        case OtherTaskType::Guild:
            row = &QuestTables().GetGuildConfig(quest->id);
            break;
        default:
            return 0;
    }
    // The default case has returned already, so row is set here.
    return FirstGoal(*row);
}

int32_t TaskMgr::GetCurTargetState() const {
    if (m_runType != OtherTaskType::Quest) return 0;
    const auto quest = GetCurTaskMsg(GetCurTypeTaskId(m_runType));
    if (!quest) return 0;
    // The truth value is returned as 1 or 0. Done is tested first, so a finished quest gives 1
    // without a look at its row.
    return quest->state == Done || Column<int32_t>(QuestTables().GetMainConfig(quest->id), "kind") == TalkQuest;
}

int32_t TaskMgr::GetCurTaskFbId() const {
    // This goes by curTaskMainId and not by m_runType, so the answer is about the main quest
    // whatever kind is running.
    const ConfigRow& row = QuestTables().GetMainConfig(curTaskMainId);
    return Column<int32_t>(row, "kind") == DungeonQuest ? FirstGoal(row) : 0;
}

// --- The path

engine::Vec3 TaskMgr::MyPlayPos() const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? player->GetPosition() : engine::Vec3();
}

// Shifts x and z separately towards `from` and keeps the height. From (0, 0, 0) to (10, 5, -4)
// with distance 1 the result is (9, 5, -3). On an axis where both are equal, the distance is
// added.
engine::Vec3 TaskMgr::GetNearPoint(const engine::Vec3& from, const engine::Vec3& pos, float distance) const {
    return {pos.x - (pos.x - from.x > 0 ? distance : -distance), pos.y,
            pos.z - (pos.z - from.z > 0 ? distance : -distance)};
}

void TaskMgr::MoveToPos(const engine::Vec3& end, int32_t mapId, bool autoFight) {
    const CurrentMap& maps = CurrentMap::Instance();
    // Until the next map is loaded, the player's body is in the one before.
    engine::Ref<PlayerObj> player = maps.IsChangingMap() ? nullptr : CoreEntry::gActorMgr()->MainPlayer;
    // A missing player is expected during a map change, and the path is still started then. At
    // other times there is nobody to move.
    if (!player && !maps.IsChangingMap()) return;
    if (player && MoveDispatcher::Instance().IsTeleporting()) return player->StopMove(true);
    // The zero vector stands for no goal. The test comes before SetAutoFight, so such a call
    // leaves that setting as it was.
    if (end == engine::Vec3()) return;
    CoreEntry::gAutoAIMgr()->SetAutoFight(autoFight);
    if (player) player->StopMove(true);
    // Map 0 means the one in EnterMapId. During a map change there is no position to approach
    // from, so the exact end is used instead of a point just short of it.
    MulScenesPathFinder::Instance().StartPathFinder(mapId == 0 ? maps.EnterMapId : mapId,
                                                    player ? GetNearPoint(player->GetPosition(), end, 1) : end);
}

// --- Texts

std::string TaskMgr::GetFinishLinkStr(const std::string& finishStr, const std::string& name) const {
    // Only the text before the first '#' is kept, or all of it without one: "Kill %s#12#" with
    // "Wolf" gives "Kill Wolf".
    return engine::ReplaceAll(std::string_view(finishStr).substr(0, finishStr.find('#')), "%s", name);
}

int32_t TaskMgr::GetFinishLinkId(const std::string& finishStr) const {
    const size_t link = finishStr.find('#');
    if (link == std::string::npos) return -1;
    // Once the '#' signs are gone, GetFinishLinkStr keeps the whole rest and only takes out "%s".
    // So "Kill %s#12#" becomes "#12#", then "12", and gives 12.
    const std::string number = engine::ReplaceAll(std::string_view(finishStr).substr(link), "#", "");
    return engine::ParseOr(engine::Trim(GetFinishLinkStr(number, "")), -1);
}

std::string TaskMgr::GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) const {
    const auto parts = engine::Split(std::string_view(questGoals), ',');
    std::string text = GetFinishLinkStr(unfinishStr, std::string(parts.empty() ? "" : parts[0]));
    // The second goal is the count: "Kill %s#12#" with goals "2001,10" gives "Kill 2001 x10". With
    // a single goal no count is added.
    if (parts.size() > 1) text.append(" x").append(parts[1]);
    return text;
}

std::vector<std::string> TaskMgr::GetFinishLinkStrs(const std::string& str) const {
    std::vector<std::string> parts;
    std::string part;
    int32_t placeholderCount = 0;
    for (size_t i = 0; i < str.size(); ++i) {
        // At the last character compare sees just that one, so it stays in range and finds no
        // placeholder.
        const bool isPlaceholder = str.compare(i, 2, "%s") == 0;
        if (!isPlaceholder && str[i] != '#') {
            part += str[i];
            continue;
        }
        if (isPlaceholder) {
            part = std::to_string(placeholderCount++);
            // Steps over the '%'; the loop's own step then passes the 's'.
            ++i;
        }
        // Empty parts are left out, so two '#' in a row add nothing. The exchange also empties
        // `part` for the next piece.
        if (!part.empty()) parts.push_back(std::exchange(part, {}));
    }
    return parts;
}

// --- Daily activities

void TaskMgr::OnDailyActivyTaskChange(GameEvent, EventParameter*) {
    const DailyMgr& daily = DailyMgr::Instance();
    // The list is rebuilt from nothing, so activities that DailyMgr no longer has disappear from
    // it.
    dailyActivyList.clear();
    for (const auto& [id, item] : daily.dailyTaskList) {
        dailyActivyList[id] = engine::New<DailyActivyTaskData>(
            OtherTaskType::DailyActivyTask, id, item, Column<int32_t>(daily.GetDailyConfig(id), "MissionShortId"));
    }
    RaiseEvent(GE_CC_DailyActivyTaskUpdate);
}

void TaskMgr::OnDungeonActivyChange(int32_t lessNum) {
    constexpr int32_t lingShouMuDi = 93;
    auto entry = dailyActivyList.find(lingShouMuDi);
    if (entry == dailyActivyList.end()) return;
    // The count is written before the erase below, which makes `entry` invalid. A lessNum of 3
    // stores 3 and keeps the entry; -1 stores 0 and removes it.
    if (entry->second->info) entry->second->info->count = std::max(0, lessNum);
    if (lessNum <= 0) dailyActivyList.erase(entry);
    RaiseEvent(GE_CC_DailyActivyTaskUpdate);
}

}  // namespace QEND
