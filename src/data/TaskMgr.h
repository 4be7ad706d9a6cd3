// The main player's quests as the server reports them, and those that he runs by himself. Each change raises
// GE_CC_TaskUpdate. The scripts decide which goal comes next: "Common.AutoTaskContinue" is called when a quest begins
// and the player is running quests of its kind.
#pragma once

#include <map>
#include <vector>

#include "config/ConfigTables.h"
#include "data/DataMgr.h"
#include "data/TaskTypes.h"
#include "engine/math/Vector.h"
#include "net/msg/Activity.h"
#include "net/msg/Player.h"
#include "net/msg/Quest.h"

namespace QEND {

class TaskMgr : public DataMgr<TaskMgr> {
public:
    // The changes that GE_CC_TaskUpdate tells.
    enum TaskEnum : int32_t { normal = 1, update, add, accept, giveup, finish, del };
    // `Done` means that the quest has not been handed in yet.
    enum QuestState : int32_t { Taken = 1, Done = 2 };

    static void Describe(engine::Type<TaskMgr>& type);

    void RegisterNetMsg();
    void ResetData() {
        DataMgr::ResetData<&TaskMgr::m_lastClickedQuestId, &TaskMgr::m_usesNewAutoAI, &TaskMgr::m_isWildTask,
                           &TaskMgr::m_isSceneLoaded>();
    }

    // --- The quests

    std::map<int32_t, engine::Ptr<MsgData_sQuestInfo>> questList;
    std::map<int32_t, int32_t> curTypeTaskIds;  // the present quest of each kind (OtherTaskType)
    int32_t curTaskMainId = 0;
    // The states of the main quests: by the NPC with whom they end (a row in t_npc), then by quest.
    std::map<int32_t, std::map<int32_t, int32_t>> npcList;
    std::map<int32_t, engine::Ptr<OtherTaskData>> otherQuestList;  // by kind; only the quest of the wanted man is here
    // the daily activities that are shown among the quests
    std::map<int32_t, engine::Ptr<DailyActivyTaskData>> dailyActivyList;
    std::map<int32_t, bool> TaskRewardList;                            // by kind: whether its reward may be taken
    std::map<int32_t, engine::Ptr<MsgData_sQuestReward>> sweepReward;  // the last rewards, by item
    bool bFinishFbQuest = false;  // a quest that led into a dungeon has been handed in; scripts clear it

    engine::Ptr<MsgData_sQuestInfo> GetCurTaskMsg(int32_t id) const;
    // Returns 0 without a quest of this kind.
    int32_t GetCurTypeTaskId(int32_t type) const;
    // Returns which round of a repeated quest this is, counted from 1.
    static int32_t GetLayer(int32_t flag) { return flag >> 16; }
    bool bTaskRewardOpen(int32_t type) const;
    void SetTaskRewardFalse(int32_t type);
    // Returns the highest state of the NPC's quests; 2 when one is done.
    int32_t CheckNpcWithTaskState(int32_t npcId) const;
    // Returns the NPC's first quest in this state, or 0.
    int32_t CheckNpcWithTaskId(int32_t npcId, int32_t state) const;

    // Scripts call this to tell where the player gathers for a quest: `collectId` is the place's row in t_collection.
    void LuaToCSharpWithCollectId(int64_t collectId, int32_t taskId);
    // Returns the place where a quest gathers, or 0 when it is not in sight.
    int64_t CheckCollectMsg(int32_t taskId) const;
    bool CheckCollectInScene(int64_t collectId) const;

    // --- Requests

    void Send_CS_QueryQuest() { Send<MsgData_cQueryQuest>(); }
    void Send_CS_AcceptQuest(int32_t id) { Send<MsgData_cAcceptQuest>(id); }
    void Send_CS_GiveUpQuest(int32_t id) { Send<MsgData_cGiveUpQuest>(id); }
    void Send_CS_FinishQuest(int32_t id, int32_t multipIndex, int32_t taskType);
    // Gathers at a place. Nothing happens when it is not in sight.
    void Send_CS_CollectData(int64_t collectId);
    void Send_CS_DailyQuestStar(int32_t taskId) { Send<MsgData_cDailyQuestStar>(taskId); }
    void Send_CS_DailySweepFinish(int32_t type) { Send<MsgData_cDailyQuestFinish>(type); }
    void Send_CS_DailyDraw() { Send<MsgData_cDailyDraw>(); }
    void Send_CS_DailyDrawConfirm() { Send<MsgData_cDailyDrawConfirm>(); }
    void Send_CS_AgainstQuestResult() { Send<MsgData_cAgainstQuestResult>(); }
    void Send_CS_AgainstSweepFinish(int32_t) { Send<MsgData_cAgainstQuestFinish>(); }
    void Send_CS_GuildQuestSweepFinish(int32_t) { Send<MsgData_cUnionQuestFinish>(); }

    // --- Quests that the player runs by himself

    // Whether the player is on his way for a quest.
    static bool bRunAndTasking() { return Instance().m_isRunningQuest; }
    static void SetbRunAndTasking(bool runs) { Instance().m_isRunningQuest = runs; }
    // The kind of the quest that the player runs (OtherTaskType), 0 for none.
    static int32_t RunTaskType() { return Instance().m_runType; }
    static void SetRunTaskType(int32_t type) { Instance().m_runType = type; }

    void SetAutoTaskType(const engine::Ptr<MsgData_sQuestInfo>& msg, int32_t type);
    void ResetAutoTaskType();
    void ChangeToTaskPos(const engine::Vec3& newPos, const engine::Ptr<MsgData_sQuestInfo>& cur, int32_t enumType);
    void ChangeToUnTaskPos(const engine::Vec3& newPos, int32_t mapId, int32_t enumType);
    void ResetTaskPos();
    int32_t lastRunTaskType = 0;
    engine::Vec3 goPos;
    int32_t goMapId = 0;
    int32_t GetLastRunTaskType() const { return lastRunTaskType; }
    engine::Vec3 GetTaskToPos() const { return goPos; }
    int32_t GetTaskToMapID() const { return goMapId; }

    // Returns the state of the quest that the player runs: 1 while it isn't done, 2 when it can be handed in, 0 without
    // a quest.
    int32_t GetCurAutoTaskState() const;
    // Returns the monster that the player has to fight for the quest that he runs, a row in t_monster; 0 for none.
    int32_t GetCurTargetMonsterId() const;
    // Returns where the player has to fight for the quest that he runs; (0, 0, 0) if he doesn't have to.
    engine::Vec3 GetCurTargetPos() const { return GetCurTargetMonsterId() != 0 ? goPos : engine::Vec3(); }
    // Returns 1 when the player only has to talk to somebody.
    int32_t GetCurTargetState() const;
    // Returns the dungeon that the main quest leads into, or 0.
    int32_t GetCurTaskFbId() const;

    // Returns where the main player stands; (0, 0, 0) without him.
    engine::Vec3 MyPlayPos() const;
    // Sends the main player to a place, on his mount when it is far. Map 0 is the present one.
    void MoveToPos(const engine::Vec3& end, int32_t mapId, bool autoFight);
    // Returns a place right before `pos`, for somebody who comes from `from`.
    engine::Vec3 GetNearPoint(const engine::Vec3& from, const engine::Vec3& pos, float distance) const;

    // --- Texts of the quest tables: "defeat %s#12" is a text with a place for a name, and the number of a link

    // Returns the text with a name in its place and without the link: "defeat %s#12" and "Wolf" give "defeat Wolf".
    std::string GetFinishLinkStr(const std::string& finishStr, const std::string& name) const;
    // Returns the number of the text's link: 12 for "defeat %s#12". -1 without a link.
    int32_t GetFinishLinkId(const std::string& finishStr) const;
    // Returns the text with a name and a count put in, which `questGoals` has: "defeat %s#12" and "Wolf,5" give "defeat
    // Wolf x5".
    std::string GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) const;
    // Returns the parts of the text that end with "#", and for each place for a name its number, counted from 0. The
    // words right before such a place are left out.
    std::vector<std::string> GetFinishLinkStrs(const std::string& str) const;

    // --- Daily activities

    // Makes dailyActivyList anew.
    void OnDailyActivyTaskChange(GameEvent = {}, EventParameter* = nullptr);
    // Sets how many entries of the dungeon LingShouMuDi are left.
    void OnDungeonActivyChange(int32_t lessNum);

private:
    template <class M>
    static engine::Ptr<MsgData_sQuestInfo> MakeQuestInfo(const M& msg);
    static int32_t GetQuestKind(int32_t id);
    void StoreAsCurrentOfKind(const engine::Ptr<MsgData_sQuestInfo>& quest);
    void RemoveQuest(int32_t id);
    // Makes npcList and taskingList anew.
    void RebuildQuestIndexes();
    static void StopAutoFightOutsideDungeon();

    // Raises GE_CC_TaskUpdate; nothing goes to the server.
    void SendMsg(int32_t enumType, const engine::Ptr<MsgData>& msg, int32_t id);
    void SendCrownMainTaskMsg(int32_t id);           // raises GE_CC_CROWN_MAINTASKMSG
    void OpenDungeon();                              // for scripts: opens "DungeonPanel"
    void CheckOutWithLua(const engine::Value& obj);  // for scripts: writes `obj` into the log
    void DoNothing() {}                              // nothing happens when scripts call it
    static void PlayCollectAnimation() {}            // for scripts: does nothing
    static bool IsNoneOpen();                        // for scripts: no panel but the main one
    static int32_t IsStandState();                   // for scripts: the number of the player's state

    void OnQueryQuestResult(MsgData_sQueryQuestResult& msg);
    void OnQuestAdd(MsgData_sQueryAdd& msg);
    void OnQuestUpdate(MsgData_sQueryUpdate& msg);
    void OnAcceptQuestResult(GameEvent ge, EventParameter* parameter);
    void OnGiveupQuestResult(MsgData_sGiveupQuestResult& msg);
    void OnFinishQuestResult(MsgData_sFinishQuestResult& msg);
    void OnQuestDel(MsgData_sQuestDele& msg);
    void OnStructResult(MsgData_sStructDefResult& msg);
    void OnQuestRewardResult(MsgData_sQuestRewardResult& msg);
    void OnOtherQuestIdChange(GameEvent ge, EventParameter* parameter);
    // For scripts: counts one more for the goal whose id is the parameter's intParameter.
    void OnEmbaDeadSum(GameEvent ge, EventParameter* parameter);
    void OnJoystickDown(GameEvent ge, EventParameter* parameter);
    void QueryQuestsOnRoleKnown(GameEvent, EventParameter*) { Send_CS_QueryQuest(); }
    void MarkSceneUnloaded(GameEvent, EventParameter*) { m_isSceneLoaded = false; }
    void MarkSceneLoaded(GameEvent, EventParameter*) { m_isSceneLoaded = true; }

    std::map<int64_t, std::vector<int32_t>> taskingList;  // by goal: the quests that count it
    std::map<int64_t, std::vector<int32_t>> collectIds;   // by place: the quests that gather there

    bool m_isRunningQuest = false;
    int32_t m_runType = 0;
    int32_t m_shownType = 0;
    bool m_isRunningPart = false;
    engine::Ptr<MsgData_sQuestInfo> m_runQuest;

    // Kept for scripts.
    int32_t m_lastClickedQuestId = -1;
    bool m_usesNewAutoAI = true;
    bool m_isWildTask = false;
    bool m_isSceneLoaded = true;
};

}  // namespace QEND
