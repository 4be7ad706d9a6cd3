// The player's quests, wanted men, daily work and activities: they follow the server's messages in whatever order these
// come.
#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "data/ActivityMgr.h"
#include "data/DailyMgr.h"
#include "data/DungeonMgr.h"
#include "data/Hub.h"
#include "data/TaskMgr.h"
#include "data/TongJiMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Plays the server to the client's data managers: a test builds a message, passes it to Tell,
// directly or through ServerSends, and then reads what TaskMgr, TongJiMgr, DailyMgr or ActivityMgr
// have made of it. The constructor fills the script tables that give the ids in the messages their
// meaning. The managers are singletons that feed each other, so within a test a step often relies
// on counts and quests that earlier messages left behind.
class Quests : public Hub {
protected:
    Quests() {
        // The id of a quest decides its kind here, as each table has its own range: 1 to 3, 20,
        // 30, 50 and 70. In questGoals the monster comes before the number, so "2001,10" asks for
        // ten of 2001. Map 1002 gets a type that DungeonType lists, which makes it a dungeon for
        // the auto fight test. The replaced AutoTaskContinue only counts its calls.
        Run(R"(
            t_map[1002].type = 5
            ConfigData = {MapConfig = {DungeonType = {5}}}
            t_quest = {
                [1] = {id = 1, kind = 1, finishNpc = 7, questGoals = ""},
                [2] = {id = 2, kind = 3, finishNpc = 7, questGoals = "2001,10"},
                [3] = {id = 3, kind = 14, finishNpc = 0, questGoals = "41001"},
            }
            t_dailyquest = {[20] = {questGoals = "2002,5"}}
            t_againstquest = {[30] = {questGoals = "2003,5"}}
            t_guildquest = {[50] = {questGoals = "2005,5"}}
            t_questlevel = {[70] = {questGoals = "2007,5"}}
            t_fengyao = {[40] = {monster_id = 2004}}
            t_dailyActivy = {[14] = {openMaxNum = 10, ShowInMission = 1, MissionShortId = 3},
                             [93] = {openMaxNum = 2, ShowInMission = 1}, [108] = {openMaxNum = 10}}
            t_lvup = {[1] = {exp = 1000}}
            t_activity = {[1] = {show = true}, [2] = {show = false}, [3] = {show = true}}
            continued = 0
            Common.AutoTaskContinue = function() continued = continued + 1 end
        )");
    }

    template <class M>
    static M Quest(int32_t id, int32_t state, int32_t goal = 0, int32_t count = 0) {
        M quest;
        quest.id = static_cast<uint32_t>(id);
        quest.state = state;
        // Goal 0 means no goal at all: the list stays empty and goalListCount keeps its default.
        if (goal == 0) return quest;
        quest.goalsList.push_back(engine::New<MsgData_sQuestGoalInfo>());
        quest.goalsList.front()->goalId = goal;
        quest.goalsList.front()->curCount = count;
        quest.goalListCount = 1;
        return quest;
    }
    void Add(int32_t id, int32_t state, int32_t goal = 0) {
        ServerSends(NetMsgDef::S_QuestAdd, Quest<MsgData_sQueryAdd>(id, state, goal));
    }
    void Update(int32_t id, int32_t state, int32_t goal = 0) {
        ServerSends(NetMsgDef::S_QuestUpdate, Quest<MsgData_sQueryUpdate>(id, state, goal));
    }
    template <class M>
    void SendQuestEnd(MsgId<M> cmd, int32_t id) {
        // Only the id is filled in. The result of S_FinishQuestResult keeps its default, which
        // counts as success; a refusal has to set 1.
        M msg;
        msg.id = static_cast<uint32_t>(id);
        ServerSends(cmd, msg);
    }
    void Finish(int32_t id) { SendQuestEnd<MsgData_sFinishQuestResult>(NetMsgDef::S_FinishQuestResult, id); }
    void Delete(int32_t id) { SendQuestEnd<MsgData_sQuestDele>(NetMsgDef::S_QuestDel, id); }
    void SendQuestList(std::vector<std::pair<int32_t, int32_t>> states) {
        MsgData_sQueryQuestResult list;
        for (auto [id, state] : states) {
            list.questList.push_back(engine::New<MsgData_sQuestInfo>());
            list.questList.back()->id = id;
            list.questList.back()->state = state;
            // The slots of goalsList exist already but hold nothing, so each gets an empty goal
            // for whoever reads them.
            for (auto& goal : list.questList.back()->goalsList) goal = engine::New<MsgData_sQuestGoalInfo>();
        }
        list.questListCount = static_cast<uint32_t>(states.size());
        ServerSends(NetMsgDef::S_QueryQuestResult, list);
    }

    // Sends a message of the server, and notes in `taskUpdates` the two numbers of each GE_CC_TaskUpdate that follows.
    template <class M>
    void ServerSends(MsgId<M> cmd, const M& msg) {
        // Without this, the events of earlier messages would mix with those of the present one.
        // After several sends in a row, a test sees just what the last one caused.
        taskUpdates.clear();
        for (const auto& heardEvent : Tell(cmd, msg)) {
            if (heardEvent.event == GE_CC_TaskUpdate) taskUpdates.emplace_back(heardEvent.number, heardEvent.number1);
        }
    }
    std::vector<int32_t> QuestIds() const {
        std::vector<int32_t> ids;
        for (const auto& [id, quest] : tasks.questList) ids.push_back(id);
        return ids;
    }

    TaskMgr& tasks = TaskMgr::Instance();
    // The first number tells what happened, the second which quest it was: 1 with 0 for a whole
    // list, 2 for an update, 6 for a finished quest and 7 for a deleted one.
    std::vector<std::pair<int32_t, int32_t>> taskUpdates;
};

TEST_F(Quests, ListAndNpcMarksFollowServer) {
    Begin();
    Tell(NetMsgDef::S_MEINFO, MsgData_sMeInfo());
    auto asks = [](const std::string& request) { return request.starts_with("C_QueryQuest"); };
    EXPECT_TRUE(Until([&] { return std::ranges::any_of(requests, asks); }));

    // Quests 1 and 2 both end at NPC 7, in states 2 and 1. His mark shows the higher state, 2,
    // while asking for state 1 finds quest 2. Id 99 has no row in the tables above and must do no
    // harm.
    SendQuestList({{1, 2}, {2, 1}, {20, 1}, {99, 1}});
    EXPECT_THAT(taskUpdates, ElementsAre(std::pair(1, 0)));
    EXPECT_EQ(tasks.CheckNpcWithTaskState(7), 2);
    EXPECT_EQ(tasks.CheckNpcWithTaskId(7, 1), 2);
    EXPECT_EQ(tasks.GetCurTypeTaskId(OtherTaskType::Daily), 20);

    Finish(1);
    EXPECT_THAT(taskUpdates, ElementsAre(std::pair(6, 1)));
    EXPECT_EQ(tasks.CheckNpcWithTaskState(7), 1) << "his mark goes with the quest";
    Finish(1);  // the server says it twice
    Delete(1);
    Delete(2);
    EXPECT_THAT(taskUpdates, ElementsAre(std::pair(7, 2)));
    // With his last quest gone, the entry of the NPC is removed and not merely set to 0.
    EXPECT_FALSE(tasks.npcList.contains(7));

    Finish(2);  // the quest has ended before its update comes
    Update(2, 2, 2001);
    EXPECT_EQ(tasks.CheckNpcWithTaskState(7), 2);
    EXPECT_EQ(tasks.GetCurTypeTaskId(OtherTaskType::Quest), 2);
    // Adding a known quest replaces it: its state falls from 2 back to 1, and the mark of the NPC
    // follows.
    Add(2, 1, 2001);
    EXPECT_EQ(tasks.CheckNpcWithTaskState(7), 1);

    // The server's list replaces the known quests, as after a reconnect. An empty list changes nothing.
    SendQuestList({{3, 0}});
    EXPECT_THAT(QuestIds(), ElementsAre(3));
    SendQuestList({});
    EXPECT_THAT(QuestIds(), ElementsAre(3));
    // 41001 comes from the questGoals of quest 3 in t_quest, for the goals in the list message are
    // empty.
    EXPECT_EQ(tasks.GetCurTaskFbId(), 41001);

    MsgData_sGiveupQuestResult refused;
    refused.id = 3;
    // A result other than 0 leaves the quest in place and raises no update. The same message with
    // 0 then removes it.
    refused.result = 1;
    ServerSends(NetMsgDef::S_GiveupQuestResult, refused);
    EXPECT_THAT(taskUpdates, IsEmpty());
    refused.result = 0;
    ServerSends(NetMsgDef::S_GiveupQuestResult, refused);
    EXPECT_THAT(QuestIds(), IsEmpty());

    Add(1, 1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    // The sum covers the mark of the NPC, the current quest and the main quest, each of which has
    // to be back at 0.
    EXPECT_EQ(tasks.CheckNpcWithTaskState(7) + tasks.GetCurTypeTaskId(OtherTaskType::Quest) + tasks.curTaskMainId, 0);
}

TEST_F(Quests, StartedQuestContinuesAutomatically) {
    Begin();
    Add(2, 0, 2001);
    TaskMgr::SetRunTaskType(OtherTaskType::Quest);
    // Only this step counts: a quest of the running kind goes from state 0 to 1. The next update
    // takes it to 2, and quest 20 is not of the running kind, so the counter stays at 1.
    Update(2, 1, 2001);
    Update(2, 2, 2001);
    Update(20, 1);  // a quest of another kind, unknown before
    EXPECT_EQ(Global<int32_t>("continued"), 1);
    // Puts quest 20 at state 0, so that the update below is again a start and calls the script,
    // which now fails.
    Add(20, 0);
    Run("Common.AutoTaskContinue = function() error('in the script') end");
    TaskMgr::SetRunTaskType(OtherTaskType::Daily);
    Update(20, 1);
    EXPECT_THAT(taskUpdates, ElementsAre(std::pair(2, 20))) << "told all the same";
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("in the script")));
}

TEST_F(Quests, FinishedQuestEndsAutoFightOutsideDungeons) {
    Begin();
    auto fights = CoreEntry::gAutoAIMgr();
    for (auto [map, goesOn] : {std::pair(1001, false), std::pair(1002, true)}) {
        MapMgr::Instance().EnterMapId = map;
        for (bool comes : {true, false}) {
            // The round before may have ended the fight, so it is switched on anew each time. Both
            // ways for a quest to arrive in state 2 are tried, as a new quest and as an update.
            fights->SetAutoFight(true);
            comes ? Add(2, 2) : Update(2, 2);
            EXPECT_EQ(fights->AutoFight(), goesOn) << map << " " << comes;
        }
    }
    MapMgr::Instance().EnterMapId = 1001;
    fights->SetAutoFight(true);
    // Quest 3 has finishNpc 0, so the fight goes on though the map is no dungeon.
    Update(3, 2);
    EXPECT_TRUE(fights->AutoFight()) << "nobody waits for him with the reward";
}

TEST_F(Quests, RewardStaysOpenUntilTaken) {
    Begin();
    for (int round = 0; round < 2; ++round) {
        SendQuestList({{20, 2}});
        // In the second round the same list comes after the quest was finished, and must not open
        // the reward again.
        EXPECT_EQ(tasks.bTaskRewardOpen(OtherTaskType::Daily), round == 0);
        Finish(20);
        EXPECT_FALSE(tasks.bTaskRewardOpen(OtherTaskType::Daily));
    }
    Add(20, 1);
    Update(20, 2);
    EXPECT_TRUE(tasks.bTaskRewardOpen(OtherTaskType::Daily));

    // Asking for the reward closes it at once, before the server answers. A refusal opens it
    // again, but not if a success has come in between, as the last lines check.
    tasks.Send_CS_FinishQuest(20, 1, OtherTaskType::Daily);
    EXPECT_FALSE(tasks.bTaskRewardOpen(OtherTaskType::Daily));
    MsgData_sFinishQuestResult refusal;
    refusal.id = 20;
    refusal.result = 1;
    ServerSends(NetMsgDef::S_FinishQuestResult, refusal);
    EXPECT_TRUE(tasks.bTaskRewardOpen(OtherTaskType::Daily));
    Finish(20);
    ServerSends(NetMsgDef::S_FinishQuestResult, refusal);
    EXPECT_FALSE(tasks.bTaskRewardOpen(OtherTaskType::Daily)) << "he has asked twice";
}

TEST_F(Quests, RunningQuestSelectsTargetMonster) {
    Begin();
    SendQuestList({{1, 1}, {2, 1}, {20, 1}, {30, 1}, {50, 1}, {70, 1}});
    MsgData_sTongJiInfo wanted;
    wanted.id = 40;
    wanted.state = 1;
    // The wanted man does not come with the quest list; his own message makes him known to
    // TaskMgr.
    Tell(NetMsgDef::S_TongJiInfo, wanted);
    // The index is the kind that is passed to ChangeToTaskPos. Kind 1 gives 2001 from quest 2,
    // since quest 1 has no goals. Kinds 6 and 7 give no monster, even though quest 70 is running
    // and names 2007.
    const int32_t monsters[] = {0, 2001, 2002, 2003, 2004, 2005, 0, 0};
    for (int32_t kind = 0; kind < 8; ++kind) {
        tasks.ChangeToTaskPos({1, 2, 3}, nullptr, kind);
        EXPECT_EQ(tasks.GetCurTargetMonsterId(), monsters[kind]) << kind;
        EXPECT_EQ(tasks.GetCurTargetPos() == tasks.goPos, monsters[kind] != 0) << kind;
    }
    TaskMgr::SetRunTaskType(OtherTaskType::Quest);
    EXPECT_EQ(tasks.GetCurTargetState(), 0);
    // A quest in state 2 needs no more monsters, so the target state becomes 1 and the monster 0.
    Update(2, 2);
    EXPECT_EQ(tasks.GetCurTargetState(), 1);
    EXPECT_EQ(tasks.GetCurTargetMonsterId(), 0);

    CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_DOWN);  // the player steers by hand
    EXPECT_FALSE(TaskMgr::bRunAndTasking());
    EXPECT_EQ(tasks.GetCurAutoTaskState(), 0);
    // Steering by hand stops the automatic run but keeps its destination.
    EXPECT_EQ(tasks.goPos, engine::Vec3(1, 2, 3));
}

TEST_F(Quests, LinksAndNearPointsAreWorkedOut) {
    EXPECT_EQ(tasks.GetFinishLinkStr("Seek %s, sir#12", "boss"), "Seek boss, sir");
    EXPECT_EQ(tasks.GetFinishLinkId("Seek %s#12"), 12);
    // The placeholder may also stand behind the #: it is skipped when the number is read.
    EXPECT_EQ(tasks.GetFinishLinkId("Seek#%s12"), 12);
    EXPECT_EQ(tasks.GetFinishLinkId("Seek"), -1);
    EXPECT_EQ(tasks.GetFinishLinkId("Seek#him"), -1);
    EXPECT_EQ(tasks.GetUnFinishLink("收集%s", "3001,5"), "收集3001 x5");
    // Each %s yields its running number, and the text between the last %s and the # follows as the
    // final entry. Text before the last %s is left out, such as the x and y of the next case.
    EXPECT_THAT(tasks.GetFinishLinkStrs("a%sb#c"), ElementsAre("0", "b"));
    EXPECT_THAT(tasks.GetFinishLinkStrs("x%sy%sz#"), ElementsAre("0", "1", "z"));
    // The distance is applied to x and z separately, and the height is that of the target: from 0
    // towards 5 with distance 1 gives 4. If start and target coincide in x and z, the point lies
    // beyond the target, at 6.
    EXPECT_EQ(tasks.GetNearPoint({0, 0, 0}, {5, 2, 5}, 1), engine::Vec3(4, 2, 4));
    EXPECT_EQ(tasks.GetNearPoint({5, 0, 5}, {5, 2, 5}, 1), engine::Vec3(6, 2, 6));
    // The layer is kept in the upper 16 bits, so the 5 in the lower ones does not count.
    EXPECT_EQ(TaskMgr::GetLayer(3 << 16 | 5), 3);
}

TEST_F(Quests, WantedQuestIsListedWithinDailyLimit) {
    Begin();
    TongJiMgr& wanted = TongJiMgr::Instance();
    MsgData_sTongJiInfo info;
    info.id = 40;
    info.finishCount = 5;
    info.coolTime = 900;
    // Five finished hunts use up the day unless one more was bought. The order matters: the quest
    // is listed first, so the second message has to take it away again.
    for (int32_t bought : {1, 0}) {
        info.buyCount = bought;
        Tell(NetMsgDef::S_TongJiInfo, info);
        EXPECT_EQ(tasks.otherQuestList.contains(OtherTaskType::TongJi), bought == 1);
    }
    // Moving the noted time back by ten seconds stands for waiting: 900 - 10 = 890, with a second
    // to spare for the run of the test.
    wanted.NowTime.ticks -= 10 * engine::DateTime::ticksPerSecond;
    EXPECT_NEAR(wanted.GetCurLeftTime(), 890, 1);

    wanted.Send_CS_GetTongJiBox(1);
    wanted.Send_CS_GetTongJiBox(2);
    MsgData_sGetTongJiBoxResult box;
    // The answer for box 1 comes twice but must be noted once, in boxIds and in the boxList of the
    // info.
    for (int32_t id : {1, 1, 2}) {
        box.boxId = id;
        Tell(NetMsgDef::S_GetTongJiBoxResult, box);
    }
    EXPECT_THAT(wanted.boxIds, ElementsAre(1, 2));
    EXPECT_EQ(wanted.info->boxList.size(), 2u);

    // The player draws another wanted man. No tip appears: the panel of the wanted list shows it.
    MsgData_sTongJiLvlRefreshResult drawn;
    drawn.id = 41;
    Tell(NetMsgDef::S_TongJiLvlRefreshResult, drawn);
    EXPECT_EQ(wanted.info->id, 41);
    EXPECT_EQ(Global<std::vector<std::string>>("tips").size(), 0u);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(wanted.info->id, 0);
}

TEST_F(Quests, DailyActivitiesShowRemainingCount) {
    Begin();
    DailyMgr& daily = DailyMgr::Instance();
    MsgData_sDailyActivyList list;
    for (int32_t id : {14, 93, 0, 108, 15}) {
        list.list.push_back(engine::New<MsgData_sDailyActivyItem>());
        list.list.back()->id = id;
    }
    list.count = 5;
    Tell(NetMsgDef::S_DailyActivy, list);
    // Id 0 is dropped, which leaves four of five. Only 14 and 93 reach the quest list, as their
    // rows have ShowInMission = 1; the index is the MissionShortId.
    EXPECT_EQ(daily.list.size(), 4u);
    ASSERT_EQ(tasks.dailyActivyList.size(), 2u);
    EXPECT_EQ(tasks.dailyActivyList[14]->index, 3);

    auto dungeon = engine::New<MsgData_sResetLingShouMuDi>();
    auto parameter = EventParameter::Get(engine::Ptr<MsgData>(dungeon));
    const engine::Member* reset = engine::TypeOf<DungeonMgr>().Find("OnResetLingShouMuDi");
    // The parameter holds the message itself, so changing resetNum is enough for the second call.
    // One try left lists activity 93, none left removes it.
    for (int32_t left : {1, 0}) {
        dungeon->resetNum = left;
        engine::Value arguments[] = {engine::ToValue(GE_SC_ResetLingShouMuDi), engine::ToValue(parameter)};
        engine::TypeInfo::Call(*reset, static_cast<engine::Record*>(&DungeonMgr::Instance()), arguments);
        EXPECT_EQ(tasks.dailyActivyList.contains(93), left > 0);
    }

    // A listener of the event already finds the new counts.
    std::vector<int32_t> left;
    CoreEntry::gEventMgr()->AddListener(GE_CC_DailyActivyTaskUpdate, [&](GameEvent, EventParameter*) {
        left = {daily.GetLessDailyNum(39), daily.GetLessDailyNum(88)};
    });
    MsgData_sWaterDungeonInfo waves;
    waves.buyCount = 3;
    Tell(NetMsgDef::S_WaterDungeonInfo, waves);
    EXPECT_THAT(left, ElementsAre(3, 0));
    MsgData_sResSimpleSecrectDuplInfo secret;
    secret.counts = 4;
    Tell(NetMsgDef::S_ResSimpleSecrectDuplInfo, secret);
    EXPECT_THAT(left, ElementsAre(3, 4));
    // Sets the count of activity 88 back to 0, which the loop over the ids below expects.
    secret.counts = 0;
    Tell(NetMsgDef::S_ResSimpleSecrectDuplInfo, secret);

    TongJiMgr::Instance().info->buyCount = 2;
    TongJiMgr::Instance().info->finishCount = 4;
    // The maximum plus the bought tries minus the finished ones: 10 + 2 - 4 = 8.
    EXPECT_EQ(daily.GetLessDailyNum(14), 8);
    EXPECT_EQ(daily.GetLessDailyNum(108), 0);
    SendQuestList({{20, 1}});
    // SendQuestList fills in only id and state, so the layer is written into the stored quest.
    // Layer 3 means that two are done, which leaves 10 - 2 = 8; without a daily quest the count is
    // 0.
    tasks.questList[20]->flag = 3 << 16;
    EXPECT_EQ(daily.GetLessDailyNum(108), 8);
    EXPECT_EQ(daily.GetLessDailyNum(15), 1);
    for (int32_t id : {16, 44, 88, 93, 131, 215}) EXPECT_EQ(daily.GetLessDailyNum(id), 0) << id;

    EXPECT_EQ(daily.GetLevelUpValue(250), "0.00") << "a level without a row";
    data.BaseAttr->SetLevel(1);
    // The value is the share of the experience that the level needs: 250 of 1000, with two
    // decimals.
    EXPECT_EQ(daily.GetLevelUpValue(250), "0.25");
    EXPECT_EQ(daily.GetLevelUpValue(0), "0.00");
}

TEST_F(Quests, ActivitiesAndBossRanksFollowServer) {
    Begin();
    ActivityMgr& activities = ActivityMgr::Instance();
    MsgData_sActivityState state;
    for (int32_t id : {1, 2}) {
        state.items.push_back(engine::New<MsgData_sActivityStateList>());
        state.items.back()->id = id;
        state.items.back()->mapId = 1000 + id;
    }
    state.count = 2;
    for (int32_t now : {1, 2}) {
        state.items.front()->state = now;
        Tell(NetMsgDef::S_ActivityState, state);
    }
    EXPECT_EQ(activities.list[1]->state, 2);
    // list has the newest state, while list1 still holds the one from the first message.
    EXPECT_EQ(activities.list1[1]->state, 1);
    EXPECT_EQ(activities.GetCurMapActivyId(1001), 1);
    // Activity 2 is on map 1002 but is not reported: its row has show = false, and its state was
    // never set.
    EXPECT_EQ(activities.GetCurMapActivyId(1002), 0);

    MsgData_sActivityEnter enter;
    enter.id = 1;
    for (int32_t result : {0, 1}) {
        enter.result = result;
        // The first answer is a success for activity 1, the second a failure for activity 2, which
        // must not replace the current one.
        enter.id += result;
        Tell(NetMsgDef::S_ActivityEnter, enter);
        EXPECT_EQ(activities.CurActiveId, 1);
    }

    MsgData_sWorldBossHurt hurt;
    // The index is the role id. Ranks go by falling damage, equal ones keep the order in which
    // they were sent, and those without damage are left out, hence 1, 3, 0.
    const double hurts[] = {5, 9, 0, 9, 0};
    for (size_t i = 0; i < 5; ++i) {
        hurt.hurtList[i] = engine::New<MsgData_sWorldBossHurtList>();
        hurt.hurtList[i]->roleId = static_cast<int64_t>(i);
        hurt.hurtList[i]->hurt = hurts[i];
    }
    Tell(NetMsgDef::S_WorldBossHurt, hurt);
    std::vector<int64_t> ranks;
    for (const auto& [rank, entry] : activities.worldBossHurts) ranks.push_back(entry->roleId);
    EXPECT_THAT(ranks, ElementsAre(1, 3, 0));
}

}  // namespace
}  // namespace QEND
