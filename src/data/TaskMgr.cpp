/*
 * Stores the quests in questList and derives the lookups by kind, NPC and goal from it. A message
 * about a new or changed quest is turned into a MsgData_sQuestInfo, stored and indexed before
 * listeners are told, so they can query the manager from inside the event. Removal runs the same
 * way: the quest leaves the list, the indexes are rebuilt, then the event goes out. Code that
 * changes questList or a quest's state has to call RebuildQuestIndexes, or npcList and taskingList
 * go stale. Gathering places are not derived; scripts supply them.
 */
#include "data/TaskMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/AutoLeaves.h"
#include "config/ConfigManager.h"
#include "config/TaskConfig.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/base/Find.h"
#include "scene/PortalObj.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

const TaskConfig& Tables() { return ConfigManager::Instance().Task(); }

}  // namespace

void OtherTaskType::Describe(engine::Type<OtherTaskType>& type) {
    type.Constant("none", int32_t{none})
        .Constant("Quest", int32_t{Quest})
        .Constant("Daily", int32_t{Daily})
        .Constant("Against", int32_t{Against})
        .Constant("TongJi", int32_t{TongJi})
        .Constant("Guild", int32_t{Guild})
        .Constant("DailyActivyTask", int32_t{DailyActivyTask})
        .Constant("Branch", int32_t{Branch});
}

void OtherTaskState::Describe(engine::Type<OtherTaskState>& type) {
    type.Constant("add", int32_t{add}).Constant("remove", int32_t{remove});
}

void OtherTaskData::Describe(engine::Type<OtherTaskData>& type) {
    type.Constructor<int32_t, int32_t, int32_t>()
        .Fields<&OtherTaskData::type, &OtherTaskData::id, &OtherTaskData::state>();
}

void DailyActivyTaskData::Describe(engine::Type<DailyActivyTaskData>& type) {
    type.Constructor<int32_t, int32_t, engine::Ptr<MsgData_sDailyActivyItem>, int32_t>()
        .Fields<&DailyActivyTaskData::type, &DailyActivyTaskData::id, &DailyActivyTaskData::info,
                &DailyActivyTaskData::index>();
}

void TaskMgr::Describe(engine::Type<TaskMgr>& type) {
    using Self = TaskMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::questList, &Self::curTypeTaskIds, &Self::curTaskMainId, &Self::npcList,
                          &Self::otherQuestList, &Self::dailyActivyList, &Self::TaskRewardList, &Self::sweepReward,
                          &Self::bFinishFbQuest>()
        .Methods<&Self::GetCurTaskMsg, &Self::GetCurTypeTaskId>()
        .Statics<&Self::GetLayer>()
        .Methods<&Self::bTaskRewardOpen, &Self::SetTaskRewardFalse, &Self::CheckNpcWithTaskState,
                 &Self::CheckNpcWithTaskId, &Self::LuaToCSharpWithCollectId, &Self::CheckCollectMsg,
                 &Self::CheckCollectInScene>();
    // Send_CS_DailyGetReward and Send_CS_AgainstGetReward lead to DoNothing, so scripts can still
    // call these names, but no request goes out.
    type.Methods<&Self::Send_CS_QueryQuest, &Self::Send_CS_AcceptQuest, &Self::Send_CS_GiveUpQuest,
                 &Self::Send_CS_FinishQuest, &Self::Send_CS_CollectData, &Self::Send_CS_DailyQuestStar,
                 &Self::Send_CS_DailySweepFinish, &Self::Send_CS_DailyDraw, &Self::Send_CS_DailyDrawConfirm,
                 &Self::Send_CS_AgainstQuestResult, &Self::Send_CS_AgainstSweepFinish,
                 &Self::Send_CS_GuildQuestSweepFinish>()
        .Method("Send_CS_DailyGetReward", &Self::DoNothing)
        .Method("Send_CS_AgainstGetReward", &Self::DoNothing);
    // Quests that the player runs by himself.
    type.StaticProperty<&Self::bRunAndTasking, &Self::SetbRunAndTasking>()
        .StaticProperty<&Self::RunTaskType, &Self::SetRunTaskType>()
        .StaticField<&MemberOfInstance<&Self::m_shownType>>("bMainUITasking")
        .StaticField<&MemberOfInstance<&Self::m_isRunningPart>>("bRunAndTaskingPart")
        .StaticField<&MemberOfInstance<&Self::m_runQuest>>("curMsgData")
        .StaticField<&MemberOfInstance<&Self::m_lastClickedQuestId>>("LastClickTaskID")
        .StaticField<&MemberOfInstance<&Self::m_usesNewAutoAI>>("UseNewAutoAI")
        .StaticField<&MemberOfInstance<&Self::m_isWildTask>>("IsWildTask")
        .StaticField<&MemberOfInstance<&Self::m_isSceneLoaded>>("bLoadSceneFinish")
        .StaticProperties<&Self::IsNoneOpen, &Self::IsStandState>()
        .Methods<&Self::SetAutoTaskType, &Self::ResetAutoTaskType, &Self::ChangeToTaskPos, &Self::ChangeToUnTaskPos,
                 &Self::ResetTaskPos>()
        .ScriptOnlyFields<&Self::lastRunTaskType, &Self::goPos, &Self::goMapId>()
        .Methods<&Self::GetLastRunTaskType, &Self::GetTaskToPos, &Self::GetTaskToMapID, &Self::MyPlayPos>();
    type.Methods<&Self::GetCurAutoTaskState, &Self::GetCurTargetMonsterId, &Self::GetCurTargetPos,
                 &Self::GetCurTargetState, &Self::GetCurTaskFbId, &Self::MoveToPos, &Self::GetNearPoint,
                 &Self::GetFinishLinkStr, &Self::GetFinishLinkId, &Self::GetUnFinishLink, &Self::GetFinishLinkStrs,
                 &Self::OnDailyActivyTaskChange, &Self::OnDungeonActivyChange, &Self::OpenDungeon,
                 &Self::CheckOutWithLua>()
        .Statics<&Self::PlayCollectAnimation>()
        .Methods<&Self::SendMsg, &Self::SendCrownMainTaskMsg, &Self::OnAcceptQuestResult>()
        .Methods<&Self::OnOtherQuestIdChange, &Self::OnEmbaDeadSum>();
    DescribeHandlers<&Self::OnQueryQuestResult, &Self::OnQuestAdd, &Self::OnQuestUpdate, &Self::OnGiveupQuestResult,
                     &Self::OnFinishQuestResult, &Self::OnQuestDel, &Self::OnStructResult, &Self::OnQuestRewardResult>(
        type);
    DescribeNoOps(type, {"OnGuildQuestFinish"});
}

void TaskMgr::RegisterNetMsg() {
    RegisterHandler<&TaskMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&TaskMgr::OnJoystickDown>(GE_JOYSTICK_DOWN);
    RegisterHandler<&TaskMgr::QueryQuestsOnRoleKnown>(GE_MEINFO);
    RegisterHandler<&TaskMgr::OnQueryQuestResult>(GE_SC_QueryQuestResult);
    RegisterHandler<&TaskMgr::OnQuestAdd>(GE_SC_QuestAdd);
    RegisterHandler<&TaskMgr::OnQuestUpdate>(GE_SC_QuestUpdate);
    RegisterHandler<&TaskMgr::OnAcceptQuestResult>(GE_CS_AcceptQuest);
    RegisterHandler<&TaskMgr::OnGiveupQuestResult>(GE_SC_GiveupQuestResult);
    RegisterHandler<&TaskMgr::OnFinishQuestResult>(GE_SC_FinishQuestResult);
    RegisterHandler<&TaskMgr::OnQuestDel>(GE_SC_QuestDel);
    RegisterHandler<&TaskMgr::OnStructResult>(GE_SC_STRUCT_DEFResult);
    RegisterHandler<&TaskMgr::OnQuestRewardResult>(GE_SC_QuestRewardResult);
    RegisterHandler<&TaskMgr::OnOtherQuestIdChange>(GE_CC_OtherQuestIdChange);
    // These events come from different activities but share one handler, which rebuilds the whole
    // list of daily activities instead of patching one entry.
    for (GameEvent change : {GE_CC_DailyActivy, GE_WaterDungeonInfo, GE_ResSimpleSecrectDuplInfo, GE_RESLEVEL_SWEEP})
        RegisterHandler<&TaskMgr::OnDailyActivyTaskChange>(change);
    RegisterHandler<&TaskMgr::MarkSceneUnloaded>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&TaskMgr::MarkSceneLoaded>(GE_FRIST_UI_LOADED);
}

// --- The quests

engine::Ptr<MsgData_sQuestInfo> TaskMgr::GetCurTaskMsg(int32_t id) const { return Lookup(questList, id); }

int32_t TaskMgr::GetCurTypeTaskId(int32_t type) const {
    // Quests that no table knows have the kind none too, so the search below could otherwise
    // return one of them.
    if (type == OtherTaskType::none) return 0;
    auto current = curTypeTaskIds.find(type);
    // RemoveQuest leaves curTypeTaskIds alone, so a stored id may belong to a quest that has
    // ended. It counts only while questList still has it.
    if (current != curTypeTaskIds.end() && questList.contains(current->second)) return current->second;
    // The current quest of this kind is over, so the next one of its kind counts.
    auto next = std::ranges::find_if(questList, [&](const auto& quest) { return GetQuestKind(quest.first) == type; });
    // The map is sorted by id, so the lowest id of the kind wins: with quests 205 and 203 of one
    // kind, 203 is returned.
    return next == questList.end() ? 0 : next->first;
}

// A kind without an entry counts as open; the entry appears with the first update, or when a quest
// of the kind is handed in.
bool TaskMgr::bTaskRewardOpen(int32_t type) const { return Lookup(TaskRewardList, type, true); }

void TaskMgr::SetTaskRewardFalse(int32_t type) {
    if (auto reward = TaskRewardList.find(type); reward != TaskRewardList.end()) reward->second = false;
}

int32_t TaskMgr::CheckNpcWithTaskState(int32_t npcId) const {
    int32_t highest = 0;
    // An NPC without quests gives 0. With quests in the states 1 and 2 the result is 2, so a quest
    // that can be handed in outweighs one still under way.
    for (auto [id, state] : Lookup(npcList, npcId)) highest = std::max(highest, state);
    return highest;
}

int32_t TaskMgr::CheckNpcWithTaskId(int32_t npcId, int32_t state) const {
    for (auto [id, questState] : Lookup(npcList, npcId)) {
        if (questState == state) return id;
    }
    return 0;
}

// Finds the kind by asking the tables in turn, so an id that stood in two of them would take the
// earlier kind. It doesn't need the quest in questList and therefore also works after RemoveQuest.
int32_t TaskMgr::GetQuestKind(int32_t id) {
    const TaskConfig& tables = Tables();
    if (tables.GetMainConfig(id)) return OtherTaskType::Quest;
    if (tables.GetDailyConfig(id)) return OtherTaskType::Daily;
    if (tables.GetAgainstConfig(id)) return OtherTaskType::Against;
    if (tables.GetGuildConfig(id)) return OtherTaskType::Guild;
    if (tables.GetBranchConfig(id)) return OtherTaskType::Branch;
    return OtherTaskType::none;
}

// The latest quest stored this way becomes the current one of its kind, even if the previous one
// is still in questList. A quest without a kind is stored but never becomes current.
void TaskMgr::StoreAsCurrentOfKind(const engine::Ptr<MsgData_sQuestInfo>& quest) {
    questList[quest->id] = quest;
    const int32_t kind = GetQuestKind(quest->id);
    if (kind == OtherTaskType::none) return;
    curTypeTaskIds[kind] = quest->id;
    if (kind == OtherTaskType::Quest) curTaskMainId = quest->id;
}

void TaskMgr::RebuildQuestIndexes() {
    npcList.clear();
    taskingList.clear();
    for (const auto& [id, quest] : questList) {
        // Only main quests have a row in this table, so quests of other kinds don't reach npcList.
        // A finishNpc of 0 means that no NPC ends the quest.
        if (auto npc = Column<int32_t>(Tables().GetMainConfig(id), "finishNpc"); npc > 0)
            npcList[npc][id] = quest->state;
        // Goals are counted only while the quest is under way; a done quest must not be found by
        // OnEmbaDeadSum.
        if (quest->state != Taken) continue;
        for (const auto& goal : quest->goalsList) {
            // Quests from OnQueryQuestResult are stored as they came, so a slot may be null here.
            // MakeQuestInfo fills such slots for quests that come through it.
            if (!goal || goal->goalId == 0) continue;
            auto& quests = taskingList[goal->goalId];
            // A quest may have two goals with the same id. Listed twice, it would be visited twice
            // by OnEmbaDeadSum, which raises all matching goals per visit, so one kill would count
            // as two.
            if (!engine::Contains(quests, id)) quests.push_back(id);
        }
    }
}

void TaskMgr::RemoveQuest(int32_t id) {
    questList.erase(id);
    // The quest is taken from the lists of its gathering places too; otherwise CheckCollectMsg
    // would still find a place for it.
    for (auto& [collectId, quests] : collectIds) std::erase(quests, id);
    RebuildQuestIndexes();
}

void TaskMgr::StopAutoFightOutsideDungeon() {
    if (!AutoAI::AutoAIFindTarget::IsInDungeon()) CoreEntry::gAutoAIMgr()->SetAutoFight(false);
}

void TaskMgr::SendMsg(int32_t enumType, const engine::Ptr<MsgData>& msg, int32_t id) {
    // The parameter carries the kind of change and the quest's id as numbers, and the message
    // itself as an object. Id 0 is used where no single quest is meant.
    auto parameter = IntParameter(enumType, id);
    parameter->msgParameter = msg;
    RaiseEvent(GE_CC_TaskUpdate, parameter);
}

// --- Messages of the server

void TaskMgr::SendCrownMainTaskMsg(int32_t id) { RaiseEvent(GE_CC_CROWN_MAINTASKMSG, id); }

template <class M>
engine::Ptr<MsgData_sQuestInfo> TaskMgr::MakeQuestInfo(const M& msg) {
    // Adds and updates arrive as different message types with the same fields; both are turned
    // into the type that questList holds.
    auto quest = engine::New<MsgData_sQuestInfo>();
    quest->id = static_cast<int32_t>(msg.id);
    quest->state = msg.state;
    quest->flag = msg.flag;
    // Copies no more goals than both lists have room for.
    std::copy_n(msg.goalsList.begin(), std::min(msg.goalsList.size(), quest->goalsList.size()),
                quest->goalsList.begin());
    // Slots that the message left empty get an object of their own, so a reader of the quest finds
    // one in each slot.
    for (auto& goal : quest->goalsList) {
        if (!goal) goal = engine::New<MsgData_sQuestGoalInfo>();
    }
    return quest;
}

void TaskMgr::OnQueryQuestResult(MsgData_sQueryQuestResult& msg) {
    // With a count of 0 the stored quests stay. The gathering places are cleared and the indexes
    // rebuilt in both cases.
    if (msg.questListCount != 0) {
        // The list is complete: quests may have ended while the connection was lost.
        questList.clear();
        for (const auto& quest : WithoutGaps(msg.questList, msg.questListCount)) {
            StoreAsCurrentOfKind(quest);
            if (GetQuestKind(quest->id) == OtherTaskType::Quest) SendCrownMainTaskMsg(quest->id);
        }
    }
    // Scripts have to name the places again through LuaToCSharpWithCollectId; until then
    // CheckCollectMsg returns 0.
    collectIds.clear();
    RebuildQuestIndexes();
    SendMsg(normal, engine::Ptr<MsgData>(&msg), 0);
}

void TaskMgr::OnQuestAdd(MsgData_sQueryAdd& msg) {
    auto quest = MakeQuestInfo(msg);
    // A quest can arrive already done, and then there is nothing left to fight for.
    if (quest->state == Done) StopAutoFightOutsideDungeon();
    StoreAsCurrentOfKind(quest);
    RebuildQuestIndexes();
    if (GetQuestKind(quest->id) == OtherTaskType::Quest) SendCrownMainTaskMsg(quest->id);
    SendMsg(add, quest, quest->id);
}

void TaskMgr::OnQuestUpdate(MsgData_sQueryUpdate& msg) {
    auto quest = MakeQuestInfo(msg);
    // The old entry must be read before the new one replaces it, as the step from state 0 to a
    // higher one shows that the quest begins. From 0 to 1 begins is true; from 1 to 2, or for an
    // unknown quest, it is false.
    const auto known = GetCurTaskMsg(quest->id);
    const bool begins = known && known->state == 0 && quest->state > 0;
    const int32_t kind = GetQuestKind(quest->id);
    // An unknown quest becomes current only if its kind has no current quest. If main quest 100 is
    // current and an update for an unknown main quest 101 comes, 101 is stored but 100 stays
    // current.
    if (!known && GetCurTypeTaskId(kind) == 0)
        StoreAsCurrentOfKind(quest);  // the server tells of it for the first time
    else
        questList[quest->id] = quest;
    RebuildQuestIndexes();
    if (kind == OtherTaskType::Quest) {
        // The row can be read without a check, because GetQuestKind gives Quest only when it
        // exists. A done quest that no NPC ends doesn't stop the fight.
        if (quest->state == Done && Tables().GetMainConfig(quest->id)->Get<int32_t>("finishNpc") > 0)
            StopAutoFightOutsideDungeon();
    } else if (kind != OtherTaskType::none) {
        TaskRewardList[kind] = true;
    }
    SendMsg(update, quest, quest->id);
    // The script continues only a quest that has just begun and is of the kind being run. It is
    // called after the event, when quest and indexes are already stored.
    if (!begins || kind == OtherTaskType::none || kind != RunTaskType()) return;
    engine::RunAndLogFailure("Common.AutoTaskContinue", [] {
        // The function is looked up at each call, so scripts may replace it, and nothing happens
        // while they don't define it.
        auto continueQuest =
            CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Callback<void()>>("Common.AutoTaskContinue");
        if (continueQuest) continueQuest();
    });
}

// Passes the answer on without looking at its result, so listeners must check for a refusal.
// questList doesn't change here.
void TaskMgr::OnAcceptQuestResult(GameEvent, EventParameter* parameter) {
    SendMsg(accept, MessageOf<MsgData_sAcceptQuestResult>(parameter), 0);
}

void TaskMgr::OnGiveupQuestResult(MsgData_sGiveupQuestResult& msg) {
    // A refusal raises no event, and the quest stays.
    if (msg.result != 0) return;
    const auto id = static_cast<int32_t>(msg.id);
    RemoveQuest(id);
    // The quest has already left questList, so listeners get its id and the answer but can't look
    // it up any more.
    SendMsg(giveup, engine::Ptr<MsgData>(&msg), id);
}

void TaskMgr::OnFinishQuestResult(MsgData_sFinishQuestResult& msg) {
    const auto id = static_cast<int32_t>(msg.id);
    if (msg.result != 0) {
        // Send_CS_FinishQuest has closed the reward, which opens again. When the quest is gone, the player has asked
        // twice, and the first request has paid.
        auto reward = TaskRewardList.find(GetQuestKind(id));
        if (reward != TaskRewardList.end() && GetCurTaskMsg(id)) reward->second = true;
        return;
    }
    // Handing in a quest of any kind ends the run, not only one of the kind in RunTaskType.
    m_isRunningQuest = false;
    RemoveQuest(id);
    // The flag is combined with its old value, so a later quest without a dungeon doesn't clear it
    // before scripts have seen it. Main quests don't touch TaskRewardList; for other known kinds
    // the reward closes.
    if (const ConfigRow& row = Tables().GetMainConfig(id))
        bFinishFbQuest |= row->Get<int32_t>("kind") == DungeonQuest;
    else if (const int32_t kind = GetQuestKind(id); kind != OtherTaskType::none)
        TaskRewardList[kind] = false;
    SendMsg(finish, engine::Ptr<MsgData>(&msg), id);
}

void TaskMgr::OnQuestDel(MsgData_sQuestDele& msg) {
    const auto id = static_cast<int32_t>(msg.id);
    RemoveQuest(id);
    SendMsg(del, engine::Ptr<MsgData>(&msg), id);
}

void TaskMgr::OnQuestRewardResult(MsgData_sQuestRewardResult& msg) {
    // Keeps just the latest answer. Entries are stored by item, so a second entry with the same
    // itemId replaces the first.
    sweepReward.clear();
    for (const auto& item : WithoutGaps(msg.itemList)) sweepReward[static_cast<int32_t>(item->itemId)] = item;
    RaiseEvent(GE_CC_QuestRewardResult, msg);
}

void TaskMgr::OnOtherQuestIdChange(GameEvent, EventParameter* parameter) {
    // A missing parameter, or one that holds no OtherTaskData, ends in null and is ignored.
    auto quest = parameter ? engine::FromValue<engine::Ptr<OtherTaskData>>(parameter->objParameter) : nullptr;
    if (!quest) return;
    const int32_t state = parameter->intParameter;
    // Any state but add removes the entry. Removal goes by kind, so it drops whichever quest is
    // stored there, whatever its id.
    if (state == OtherTaskState::add)
        otherQuestList[quest->type] = quest;
    else
        otherQuestList.erase(quest->type);
    RaiseEvent(GE_CC_OtherQuestUpdate, quest->type, state);
}

void TaskMgr::OnEmbaDeadSum(GameEvent, EventParameter* parameter) {
    auto quests = parameter ? taskingList.find(parameter->intParameter) : taskingList.end();
    if (quests == taskingList.end()) return;
    const int32_t goalId = parameter->intParameter;
    // Walks a copy, because a listener of SendMsg may end a quest, and RebuildQuestIndexes then
    // clears taskingList, and with it the original vector.
    for (int32_t id : std::vector(quests->second)) {
        auto quest = GetCurTaskMsg(id);
        if (!quest) continue;  // a listener has ended it
        for (const auto& goal : quest->goalsList) {
            // Counts on the stored quest itself, so a goal at 2 reads 3 for listeners at once. The
            // next OnQuestUpdate replaces the quest and with it this count.
            if (goal && goal->goalId == goalId) ++goal->curCount;
        }
        SendMsg(update, quest, id);
    }
}

// --- Gathering and portals

void TaskMgr::LuaToCSharpWithCollectId(int64_t collectId, int32_t taskId) {
    auto& quests = collectIds[collectId];
    // Scripts may report the same pair again; the quest is still listed once.
    if (!engine::Contains(quests, taskId)) quests.push_back(taskId);
}

int64_t TaskMgr::CheckCollectMsg(int32_t taskId) const {
    for (const auto& [collectId, quests] : collectIds) {
        // Places are walked by ascending id, and the first that lists the quest decides the
        // result.
        if (engine::Contains(quests, taskId)) return CheckCollectInScene(collectId) ? collectId : 0;
    }
    return 0;
}

bool TaskMgr::CheckCollectInScene(int64_t collectId) const {
    return CoreEntry::gEntityMgr()->GetCollectionByConfigID(static_cast<int32_t>(collectId));
}

void TaskMgr::Send_CS_FinishQuest(int32_t id, int32_t multipIndex, int32_t taskType) {
    // Closes the reward before the request leaves, so the panels don't offer it while the answer
    // is pending. OnFinishQuestResult opens it again after a refusal.
    SetTaskRewardFalse(taskType);
    Send<MsgData_cFinishQuest>(id, multipIndex);
}

void TaskMgr::Send_CS_CollectData(int64_t collectId) {
    const Entity* collection = CoreEntry::gEntityMgr()->GetCollectionByConfigID(static_cast<int32_t>(collectId));
    // The caller gives a table row, but the server wants the id of the object in the scene. An
    // object with an id below 1 is not sent.
    if (!collection || collection->ServerID < 1) return;
    log::Info("发送采集请求rsp.cID   {0}", collection->ServerID);
    Send<MsgData_cStructDef>(collection->ServerID);
}

void TaskMgr::OnStructResult(MsgData_sStructDefResult& msg) {
    if (msg.result == USE_THING_OK) return log::Info("采集完成...");
    // The refusals handled below concern portals; the cast gives null for another kind of object,
    // and the method ends without a tip.
    auto* portal = dynamic_cast<PortalObj*>(CoreEntry::gEntityMgr()->GetPortalByServerID(msg.cID));
    if (!portal) return;
    std::string text;
    // The tip names the portal's own requirement: a limitLv of 50 puts 50 into the text. Results
    // other than level and realm show nothing.
    if (msg.result == USE_THING_LEVEL)
        text = MyLoc::Format("CS.TaskMgr.1319.0", Column<int32_t>(portal->PortalCfg(), "limitLv"));
    else if (msg.result == USE_THING_REALM)
        text = MyLoc::Format("CS.TaskMgr.1326.0", Column<int32_t>(portal->PortalCfg(), "dianfengLv"));
    else
        return;
    UITips::ShowTips(text);
    log::DebugWarning("{0}(服务器8070协议下发结果)", text);
}

// --- For scripts

void TaskMgr::OpenDungeon() { CoreEntry::gMainPanelMgr()->ShowPanel("DungeonPanel", true, nullptr); }

void TaskMgr::CheckOutWithLua(const engine::Value& obj) { log::Info("{0}", obj.ToText()); }

bool TaskMgr::IsNoneOpen() { return CoreEntry::gMainPanelMgr()->CurPanelName() == "UIMain"; }

int32_t TaskMgr::IsStandState() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // Without a main player the state is 0, so scripts can ask before he has been created.
    return player ? player->GetCurStateToNumber() : 0;
}

}  // namespace QEND
