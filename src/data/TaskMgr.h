// The main player's quests as the server reports them: with whom each ends, what it counts and where it gathers. Also
// what he does for them by himself. Each change is told by GE_CC_TaskUpdate. Which goal comes next is the scripts'
// matter: "Common.AutoTaskContinue" is called when a quest begins that he is running.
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
    // What GE_CC_TaskUpdate tells.
    enum TaskEnum : int32_t { normal = 1, update, add, accept, giveup, finish, del };
    // A quest that is done has not been handed in yet.
    enum QuestState : int32_t { Taken = 1, Done = 2 };

    static void Describe(engine::Type<TaskMgr>& type);

    void RegisterNetMsg();
    void Forget() {
        DataMgr::Forget<&TaskMgr::m_lastClicked, &TaskMgr::m_newAutoAI, &TaskMgr::m_wild, &TaskMgr::m_loaded>();
    }

    // --- The quests

    std::map<int32_t, engine::Ptr<MsgData_sQuestInfo>> questList;
    std::map<int32_t, int32_t> curTypeTaskIds;  // the present one of each kind (OtherTaskType)
    int32_t curTaskMainId = 0;
    // The states of the main quests: by the row in t_npc of whom they end with, then by quest.
    std::map<int32_t, std::map<int32_t, int32_t>> npcList;
    std::map<int32_t, engine::Ptr<OtherTaskData>> otherQuestList;         // the wanted man, under his kind
    std::map<int32_t, engine::Ptr<DailyActivyTaskData>> dailyActivyList;  // the day's work that stands among them
    std::map<int32_t, bool> TaskRewardList;                               // by kind: its reward may be taken
    std::map<int32_t, engine::Ptr<MsgData_sQuestReward>> sweepReward;     // the last rewards, by item
    bool bFinishFbQuest = false;  // one that led into a dungeon has been handed in; scripts clear it

    engine::Ptr<MsgData_sQuestInfo> GetCurTaskMsg(int32_t id) const;
    // 0 without one.
    int32_t GetCurTypeTaskId(int32_t type) const;
    // How often one that comes again has come.
    static int32_t GetLayer(int32_t flag) { return flag >> 16; }
    bool bTaskRewardOpen(int32_t type) const;
    void SetTaskRewardFalse(int32_t type);
    // The highest state of his quests; 2 when one is done.
    int32_t CheckNpcWithTaskState(int32_t npcId) const;
    // His first quest in this state, or 0.
    int32_t CheckNpcWithTaskId(int32_t npcId, int32_t state) const;

    // Scripts tell where a quest gathers: the row of the place in t_collection.
    void LuaToCSharpWithCollectId(int64_t collectId, int32_t taskId);
    // Where this one does, or 0 when that place is not in sight.
    int64_t CheckCollectMsg(int32_t taskId) const;
    bool CheckCollectInScene(int64_t collectId) const;

    // --- Requests

    void Send_CS_QueryQuest() { Send<MsgData_cQueryQuest>(); }
    void Send_CS_AcceptQuest(int32_t id) { Send<MsgData_cAcceptQuest>(id); }
    void Send_CS_GiveUpQuest(int32_t id) { Send<MsgData_cGiveUpQuest>(id); }
    void Send_CS_FinishQuest(int32_t id, int32_t multipIndex, int32_t taskType);
    // Nothing happens when that place is not in sight.
    void Send_CS_CollectData(int64_t collectId);
    void Send_CS_DailyQuestStar(int32_t taskId) { Send<MsgData_cDailyQuestStar>(taskId); }
    void Send_CS_DailySweepFinish(int32_t type) { Send<MsgData_cDailyQuestFinish>(type); }
    void Send_CS_DailyDraw() { Send<MsgData_cDailyDraw>(); }
    void Send_CS_DailyDrawConfirm() { Send<MsgData_cDailyDrawConfirm>(); }
    void Send_CS_AgainstQuestResult() { Send<MsgData_cAgainstQuestResult>(); }
    void Send_CS_AgainstSweepFinish(int32_t) { Send<MsgData_cAgainstQuestFinish>(); }
    void Send_CS_GuildQuestSweepFinish(int32_t) { Send<MsgData_cUnionQuestFinish>(); }

    // --- By himself

    // He is on his way for one.
    static bool bRunAndTasking() { return Instance().m_runs; }
    static void SetbRunAndTasking(bool runs) { Instance().m_runs = runs; }
    // Of which kind, 0 for none.
    static int32_t RunTaskType() { return Instance().m_runType; }
    static void SetRunTaskType(int32_t type) { Instance().m_runType = type; }

    void SetAutoTaskType(const engine::Ptr<MsgData_sQuestInfo>& msg, int32_t type);
    void ResetAutoTaskType();
    void ChangeToTaskPos(const engine::Vec3& newPos, const engine::Ptr<MsgData_sQuestInfo>& cur, int32_t enumType);
    void ChangeToUnTaskPos(const engine::Vec3& newPos, int32_t _goMapId, int32_t enumType);
    void ResetTaskPos();
    int32_t lastRunTaskType = 0;
    engine::Vec3 goPos;
    int32_t goMapId = 0;
    int32_t GetLastRunTaskType() const { return lastRunTaskType; }
    engine::Vec3 GetTaskToPos() const { return goPos; }
    int32_t GetTaskToMapID() const { return goMapId; }

    // How the quest stands that he runs, whom he fights for it (a row in t_monster), and where. 0 for none.
    int32_t GetCurAutoTaskState() const;
    int32_t GetCurTargetMonsterId() const;
    engine::Vec3 GetCurTargetPos() const { return GetCurTargetMonsterId() != 0 ? goPos : engine::Vec3(); }
    // 1 when he only has to talk to somebody.
    int32_t GetCurTargetState() const;
    // The dungeon that the main quest leads into.
    int32_t GetCurTaskFbId() const;

    // Where the main player stands; (0, 0, 0) without him.
    engine::Vec3 MyPlayPos() const;
    // Sends him there, on his mount when it is far; map 0 is the one that he is in.
    void MoveToPos(const engine::Vec3& end, int32_t mapId, bool autoFight);
    // Right before `pos` for one who comes from `from`.
    engine::Vec3 GetNearPoint(const engine::Vec3& from, const engine::Vec3& pos, float r) const;

    // --- Texts of the quest tables: "defeat %s#12" is a text with a place for a name, and the number of a link

    std::string GetFinishLinkStr(const std::string& finishStr, const std::string& name) const;
    // -1 without one.
    int32_t GetFinishLinkId(const std::string& finishStr) const;
    // With the goal's own text "3001,5" as the name and the count.
    std::string GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) const;
    // The parts of the text, each place for a name as its number.
    std::vector<std::string> GetFinishLinkStrs(const std::string& str) const;

    // --- The day's work

    // Lists it anew.
    void OnDailyActivyTaskChange(GameEvent = {}, EventParameter* = nullptr);
    // What is left of the dungeon LingShouMuDi.
    void OnDungeonActivyChange(int32_t lessNum);

private:
    template <class M>
    static engine::Ptr<MsgData_sQuestInfo> InfoOf(const M& msg);
    static int32_t KindOf(int32_t id);
    void Store(const engine::Ptr<MsgData_sQuestInfo>& quest);
    void Remove(int32_t id);
    // Brings what stands by NPC and by goal up to date.
    void Sort();
    void StopFighting(int32_t state);

    // Raises GE_CC_TaskUpdate; nothing goes to the server.
    void SendMsg(int32_t enumType, const engine::Ptr<MsgData>& msg, int32_t id);
    void SendCrownMainTaskMsg(int32_t id);           // an event, too
    void OpenDungeon();                              // for scripts
    void CheckOutWithLua(const engine::Value& obj);  // for scripts: it comes into the log
    void DoNothing() {}                              // for scripts
    static void PlayCollectAnimation() {}            // for scripts
    static bool IsNoneOpen();                        // for scripts: no panel but the main one
    static int32_t IsStandState();                   // for scripts: the number of his state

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
    void OnEmbaDeadSum(GameEvent ge, EventParameter* parameter);  // for scripts: one more of a goal
    void OnJoystickDown(GameEvent ge, EventParameter* parameter);
    void OnRoleKnown(GameEvent, EventParameter*) { Send_CS_QueryQuest(); }
    void OnBeginLoadScene(GameEvent, EventParameter*) { m_loaded = false; }
    void OnUILoaded(GameEvent, EventParameter*) { m_loaded = true; }

    std::map<int64_t, std::vector<int32_t>> taskingList;  // the quests that count a goal
    std::map<int64_t, std::vector<int32_t>> collectIds;   // those that gather at a place

    bool m_runs = false;
    int32_t m_runType = 0;
    int32_t m_shownType = 0;
    bool m_runsPart = false;
    engine::Ptr<MsgData_sQuestInfo> m_runQuest;

    // Kept for scripts.
    int32_t m_lastClicked = -1;
    bool m_newAutoAI = true;
    bool m_wild = false;
    bool m_loaded = true;
};

}  // namespace QEND
