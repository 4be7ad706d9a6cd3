// The moments of the game that start a cutscene, how often it plays, and that a template that can't be played harms
// nothing.
#include "scene/CutSceneManager.h"

#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "data/TaskMgr.h"
#include "fx/EffectParts.h"
#include "motion/ControlParams.h"
#include "motion/MovingFighters.h"
#include "net/msg/Boss.h"
#include "net/msg/Player.h"
#include "res/PackedContent.h"
#include "scene/MapMgr.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;

// Raises the events of the game by hand and checks which row of a small table of cutscenes they
// start. The constructor packs the tables and templates before CutSceneManager is first used, then
// has it register its listener. The tests read CurID, mostly through SkipRunningScene, which also
// ends the cutscene so that the next event finds none running. The manager keeps what a role has
// seen, so the order of events within a test matters.
class CutScenes : public PackedContent {
protected:
    CutScenes() {
        AddGameTypes(runtime.Types());
        // A row without values of its own gets time 2 and the template Story/film. Scenes with
        // time 1 play once for a role, those with time 2 again and again: scene 1 stays away at
        // the second visit to map 7, while scene 3 comes for two monsters in a row. A row with a
        // sceneid counts in that map alone, as row 4 does in map 8.
        Pack({{"Lua/main.lua", R"(
                  local function row(id, values)
                      values.id, values.time, values.animation = id, values.time or 2, values.animation or 'Story/film'
                      return values
                  end
                  ConfigData = {CommonConfig = {Animation = {
                      [1] = row(1, {sceneid = 7, scene = 1, time = 1}),
                      [2] = row(2, {sceneid = 7, scene = 2, positionid = 1}),
                      [3] = row(3, {monsterid = 5, monster = 1}),
                      [4] = row(4, {monsterid = 5, monster = 2, sceneid = 8}),
                      [5] = row(5, {questid = 9, quest = 1}),
                      [6] = row(6, {questid = 9, quest = 2}),
                      [7] = row(7, {questid = 9, quest = 3}),
                      [8] = row(8, {dungeontype = 1, dungeonid = 20}),
                      [9] = row(9, {dungeontype = 2, dungeonid = 20}),
                      [13] = row(13, {dungeontype = 2, dungeonid = 20001032}),  -- 1000 * the stage + the map's type
                      [10] = row(10, {sceneid = 10, scene = 1, time = 1, animation = 'Story/none'}),
                      [11] = row(11, {sceneid = 11, scene = 1, animation = 'Story/still'}),
                      [12] = row(12, {sceneid = 12, scene = 1, animation = 'Story/long'})}}}
                  t_monster = {[50] = {young = 5}}
                  t_position = {[1] = {pos = "1,10,20"}}
                  t_map = {[7] = {type = 1}, [8] = {type = 1}, [9] = {type = 20}, [13] = {type = 32}})"},
              {"Story/film.template", R"({"active": false, "components": [{"class": "Sequencer", "duration": 5}]})"},
              {"Story/still.template", "{}"},
              {"Story/long.template",
               R"({"components": [{"class": "Sequencer", "duration": 5}, {"class": "AutoDestroy", "Delay": 1000}]})"}});
        // What has been seen is kept by role, so there must be an id before the first cutscene
        // plays.
        PlayerData::Instance().RoleID = 42;
        Scenes().RegisterGameEventListener();
        log.Take();
    }

    // Sets the map before the event, because the rows are matched against it. Nothing is loaded
    // here, so the state of a changing map isn't touched.
    static void EnterMap(int32_t map) {
        MapMgr::Instance().EnterMapId = map;
        RaiseEvent(GE_AFTER_LOADSCENE);
    }
    // Reports a position without moving an actor; no player needs to exist for it.
    static void Walk(float x, float z) {
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(Vec3{x, 0, z});
        RaiseEvent(GE_PLAYER_MOVE_POSITION, parameter);
    }
    // The monster gets the id of its row in t_monster. Row 50 names 5 as its young, so it also
    // matches the cutscenes of monster 5.
    void RaiseMonsterEvent(GameEvent event, int32_t config) {
        auto* monster = runtime.Create("monster")->AddComponent<MonsterObj>();
        monster->Init(0, config, 0, {}, false);
        auto parameter = EventParameter::Get();
        parameter->goParameter = &monster->Owner();
        parameter->objParameter = engine::ToValue(monster);
        RaiseEvent(event, parameter);
    }
    // The kind of change and the quest's id travel as numbers, the state in the message. An update
    // starts the cutscene for a quest that is done with state 2, but none with state 1.
    static void RaiseQuestUpdate(int32_t change, int8_t state = 0, int32_t id = 9) {
        auto quest = engine::New<MsgData_sQuestInfo>();
        quest->state = state;
        auto parameter = IntParameter(change, id);
        parameter->msgParameter = quest;
        RaiseEvent(GE_CC_TaskUpdate, parameter);
    }
    // State 0 means that the dungeon is over and leads to the same cutscene as a victory; state 1
    // starts none.
    static void RaiseDungeonQuestUpdate(uint8_t state) {
        auto goal = engine::New<MsgData_sDungeonQuestStateUpdate>();
        goal->state = state;
        RaiseEvent(GE_CC_DungeonQuestUpdate, *goal);
    }
    // Returns the id of the cutscene that plays now, or 0, and ends it.
    int32_t SkipRunningScene() {
        // The id has to be read first, since skipping sets it back to 0.
        const int32_t id = Scenes().CurID();
        Scenes().SkipCutScene();
        return id;
    }

    // CutSceneManager reads the tables when it is first used.
    static CutSceneManager& Scenes() { return CutSceneManager::Instance(); }
};

// The cases share one manager and build on each other: the second expects nothing because the
// first has shown scene 1. The spot lies at x 10, z 20. From (10, 23) it is 3 away, which is near
// enough; from (12.5, 22.5) it is about 3.54, which is not, though neither coordinate differs by
// more than 2.5. Stage 20001 on a map of type 32 gives 20001 * 1000 + 32 = 20001032, the dungeonid
// of row 13, while stage 20002 finds no row.
TEST_F(CutScenes, StartOnlyOnConfiguredEvents) {
    const struct {
        const char* moment;
        int32_t map;
        std::function<void()> raiseEvent;
        int32_t scene;
    } cases[] = {
        {"he comes into the map", 7, [] { EnterMap(7); }, 1},
        {"he has seen that one", 7, [] { EnterMap(7); }, 0},
        {"into another map", 8, [] { EnterMap(8); }, 0},
        {"he gets to the spot", 7, [] { Walk(10, 23); }, 2},
        {"nearly", 7, [] { Walk(12.5f, 22.5f); }, 0},
        {"the same spot elsewhere", 8, [] { Walk(10, 20); }, 0},
        {"a monster comes", 7, [&] { RaiseMonsterEvent(GE_MONSTER_LOADED, 5); }, 3},
        {"one that has grown from it", 7, [&] { RaiseMonsterEvent(GE_MONSTER_LOADED, 50); }, 3},
        {"another one", 7, [&] { RaiseMonsterEvent(GE_MONSTER_LOADED, 6); }, 0},
        {"it dies", 8, [&] { RaiseMonsterEvent(GE_MONSTER_DEATH, 5); }, 4},
        {"it dies elsewhere", 7, [&] { RaiseMonsterEvent(GE_MONSTER_DEATH, 5); }, 0},
        {"a quest is taken", 7, [] { RaiseQuestUpdate(TaskMgr::add); }, 5},
        {"it goes on", 7, [] { RaiseQuestUpdate(TaskMgr::update, 1); }, 0},
        {"it is done", 7, [] { RaiseQuestUpdate(TaskMgr::update, 2); }, 6},
        {"it is handed in", 7, [] { RaiseQuestUpdate(TaskMgr::finish); }, 7},
        {"a stage of resources is won", 13, [] { RaiseEvent(GE_RESLEVEL_END, 1, 20001); }, 13},
        {"another stage", 13, [] { RaiseEvent(GE_RESLEVEL_END, 1, 20002); }, 0},
        {"a dungeon begins", 9, [] { EnterMap(9); }, 8},
        {"it goes on", 9, [] { RaiseEvent(GE_RESLEVEL_END, 0); }, 0},
        {"it is won", 9, [] { RaiseEvent(GE_RESLEVEL_END, 1); }, 9},
        {"the dungeon of a quest goes on", 9, [] { RaiseDungeonQuestUpdate(1); }, 0},
        {"it is over", 9, [] { RaiseDungeonQuestUpdate(0); }, 9},
    };
    for (const auto& [moment, map, raiseEvent, scene] : cases) {
        // Cases that don't enter a map themselves depend on this, as the one before may have left
        // another map behind.
        MapMgr::Instance().EnterMapId = map;
        raiseEvent();
        EXPECT_EQ(SkipRunningScene(), scene) << moment;
    }
}

// No cutscene starts while a map loads: that of a quest follows in the next map, and one at a place of the old map
// never.
TEST_F(CutScenes, OnlyQuestScenesWaitForNextMap) {
    // MapMgr has to listen before the message arrives, or it would not know that the map changes.
    MapMgr::Instance().Init();
    auto entry = engine::New<MsgData_sEnterScene>();
    entry->MapID = 7;
    RaiseEvent(GE_SC_ENTER_SCENE, *entry);
    ASSERT_TRUE(MapMgr::Instance().IsChangingMap());
    // Both events would start a cutscene at any other time: scene 7 for the quest that is handed
    // in, scene 2 for the spot.
    RaiseQuestUpdate(TaskMgr::finish);
    Walk(10, 23);
    EXPECT_EQ(Scenes().CurID(), 0);
    // Ends the change of maps. The event that follows in EnterMap then starts the scene that has
    // waited.
    MapMgr::Instance().NoteMapLoaded();
    EnterMap(8);
    EXPECT_EQ(SkipRunningScene(), 7);
    // The second arrival shows that the waiting scene was used up and doesn't come again.
    EnterMap(8);
    EXPECT_EQ(SkipRunningScene(), 0);
}

TEST_F(CutScenes, SeenScenesAreRememberedPerRole) {
    EnterMap(7);
    EXPECT_EQ(SkipRunningScene(), 1);
    // Clears the state of the role that leaves. Role 43 then sees scene 1 for the first time, but
    // role 42 doesn't see it again when he comes back, so the record by role has to outlast this
    // event.
    RaiseEvent(GE_CLEANUP_USER_DATA);
    PlayerData::Instance().RoleID = 43;
    EnterMap(7);
    EXPECT_EQ(SkipRunningScene(), 1);
    RaiseEvent(GE_CLEANUP_USER_DATA);
    PlayerData::Instance().RoleID = 42;
    EnterMap(7);
    EXPECT_EQ(SkipRunningScene(), 0);
}

// Two ways to fail: Story/none was never packed, and Story/still loads but has no Sequencer. Both
// are logged with the path and leave no cutscene running. Scene 10 has time 1, so if the failure
// counted as seen, the role would never get it.
TEST_F(CutScenes, UnplayableTemplateIsLoggedAndSkipped) {
    EnterMap(10);
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("加载过场动画失败 path:Story/none")));
    EXPECT_FALSE(Scenes().IsHavePlay(10)) << "it may have come by next time";
    EnterMap(11);
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("Story/still")));
    EXPECT_EQ(Scenes().CurID(), 0);
}

// A cutscene goes on though it leads the player about at the place that starts it. A listener may skip it when it
// starts.
TEST_F(CutScenes, StartOnceAndCanBeSkippedAtStart) {
    MapMgr::Instance().EnterMapId = 7;
    Walk(10, 23);
    runtime.Step(1);
    // The address tells whether it is still the same cutscene. The second walk ends 1 away from
    // the spot, so it would start scene 2 anew if a running scene didn't hold it off.
    const auto* running = runtime.FindComponent<engine::Sequencer>();
    Walk(10, 21);
    runtime.Step(1);
    EXPECT_EQ(runtime.FindComponent<engine::Sequencer>(), running);
    EXPECT_EQ(SkipRunningScene(), 2);
    // A skipped cutscene keeps its objects until the next step. Without this one the search below
    // could find the old Sequencer.
    runtime.Step(1);

    // The skip happens inside the start event, while the manager is still busy starting the scene.
    // Afterwards it must neither take the scene for a running one nor let it play.
    CoreEntry::gEventMgr()->AddListener(
        GE_CC_StoryStart, EventMgr::EventFunction([](GameEvent, EventParameter*) { Scenes().SkipCutScene(); }));
    RaiseQuestUpdate(TaskMgr::add);
    EXPECT_EQ(Scenes().CurID(), 0);
    EXPECT_FALSE(runtime.FindComponent<engine::Sequencer>()->IsPlaying());
}

// A player who is held in several ways is free in the cutscene: frightened, he would run about, and stunned, he would
// not play his part.
TEST_F(CutScenes, EndAllHoldsOnPlayer) {
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    player->Init(0, 0, 42, {}, false);
    // The cutscene frees whoever is registered as the main player, so this comes before the first
    // event.
    CoreEntry::gActorMgr()->MainPlayer = player;
    // Each round puts fear on top of another hold, first the sheep, then the stun. No step runs in
    // between, so no hold can end by its own time, and he stands because the cutscene has ended
    // both.
    for (bool isStunned : {false, true}) {
        if (isStunned)
            player->Holds().EnterStun(MakeHoldParam<DizzyParam>(5));
        else
            player->Holds().EnterSheep(MakeHoldParam<SheepParam>(1000));
        player->Holds().EnterFear(MakeHoldParam<FearParam>(5000));
        ASSERT_TRUE(player->IsNonControl());
        RaiseQuestUpdate(TaskMgr::add);
        EXPECT_TRUE(player->IsStanding()) << isStunned;
        EXPECT_EQ(SkipRunningScene(), 5);
    }
    // A silence while he runs goes on, as it does on the server.
    player->Holds().EnterLimit(MakeHoldParam<LimitParam>(60000, LimitParam::Silenced));
    // He must be running, so that the cutscene has something to stop. The silence is no reason to
    // refuse the run, and it has to survive that stop.
    ASSERT_TRUE(player->Run());
    RaiseQuestUpdate(TaskMgr::add);
    EXPECT_EQ(player->Holds().Limit->iState, LimitParam::Silenced);
}

// A cutscene gives way to the next one. After one with a time of its own no other starts for that long, even if it was
// skipped.
TEST_F(CutScenes, ReplaceEachOtherExceptDuringDelay) {
    std::vector<int32_t> raisedEvents;
    for (GameEvent event : {GE_CC_StoryStart, GE_CC_StoryEnd}) {
        CoreEntry::gEventMgr()->AddListener(
            event, EventMgr::EventFunction([&](GameEvent ge, EventParameter*) { raisedEvents.push_back(ge); }));
    }
    // The second quest event arrives while scene 5 plays. Listeners hear that it ends before scene
    // 7 starts, so they never see two at once.
    RaiseQuestUpdate(TaskMgr::add);
    RaiseQuestUpdate(TaskMgr::finish);
    EXPECT_EQ(Scenes().CurID(), 7);
    EXPECT_THAT(raisedEvents, ElementsAre(GE_CC_StoryStart, GE_CC_StoryEnd, GE_CC_StoryStart));
    // The film lasts 5 seconds, so six steps of one second go past its end. That no Sequencer is
    // left also covers scene 5, which was replaced.
    for (int i = 0; i < 6; ++i) runtime.Step(1);
    EXPECT_EQ(Scenes().CurID(), 0) << "it is over";
    EXPECT_EQ(runtime.FindComponent<engine::Sequencer>(), nullptr) << "nothing is left of them";
    // Story/long has an AutoDestroy with a delay of 1000, and that is the time during which no
    // other scene starts. Skipping doesn't shorten it, so the quest gets nothing until the role's
    // data is cleaned up.
    EnterMap(12);
    EXPECT_EQ(SkipRunningScene(), 12);
    RaiseQuestUpdate(TaskMgr::add);
    EXPECT_EQ(SkipRunningScene(), 0);
    RaiseEvent(GE_CLEANUP_USER_DATA);
    RaiseQuestUpdate(TaskMgr::add);
    EXPECT_EQ(SkipRunningScene(), 5) << "the next role has not seen anything";
}

}  // namespace
}  // namespace QEND
