// The ways between login, role selection and maps, with everything that can happen on them.
#include "actor/ActorMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/audio/AudioSource.h"
#include "motion/MoveController.h"
#include "motion/SceneDataMgr.h"
#include "net/msg/Player.h"
#include "scene/GameLogicMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "session/NetLogicGame.h"
#include "start/GameContent.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// Fixture whose maps and scenes are entries of the files map, so a test decides what can be
// loaded. Map 4 has a row in t_map but no scene file: announcing it starts a load that fails. The
// script's tips counts the dialogs shown, and leave keeps the last dialog's ok function for a test
// to call.
class Maps : public GameContent {
protected:
    Maps() {
        files["Lua/main.lua"] = R"(
            t_map = {
                [1] = {type = 1, monsterType = 7, res = 'Scene/map/village'},
                [2] = {type = 1, monsterType = 8, res = 'Scene/map/forest'},
                [3] = {type = 27, monsterType = 9, res = 'Scene/map/arena'},
            }
            t_map[4] = {type = 1, monsterType = 9, res = 'Scene/map/nowhere'}
            t_consts = {}
            tips = 0
            Common = {ShowTipSinginDlg = function(title, text, ok) tips = tips + 1 leave = ok end}
            function InitGame() return true end
            function GetInitProgress() return 1 end)";
        files["Scenes/loadingscene.scene"] = Scene("LoadingWindowImpl");
        files["Animation/player/zhanshi/zhanshi_M_1_pre.template"] = "{}";
        for (const char* map : {"village", "forest", "arena"})
            files["Scenes/" + std::string(map) + ".scene"] = Scene("");
    }

    // Adds the listeners only when role selection stands, so raisedEvents holds nothing of the
    // loads before it. An event that a test wants to see has to be named in this list.
    void StartAtRoles() {
        Start();
        NetLogicGame::Instance();
        StepInto("LoginUI");
        maps.EnterRoleSelectScene();
        StepInto("RoleUI");
        for (GameEvent event : {GE_BEGIN_LOADSCENE, GE_BEFORE_LOADSCENE, GE_AFTER_LOADSCENE, GE_LOADSCENE_FINISH,
                                GE_BEGIN_LOADSCENE_LOGIN, GE_FuBen_enter, GE_FRIST_UI_LOADED}) {
            CoreEntry::gEventMgr()->AddListener(
                event, EventMgr::EventFunction([this](GameEvent ge, EventParameter*) { raisedEvents.push_back(ge); }));
        }
    }
    // Sends the player to a map, as the server's message does.
    void Enter(int32_t map) {
        // The position lies on the ground plane: PosX 3 and PosY 4 put the player at x = 3, z = 4.
        // It is the same for each map.
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = map;
        entry->PosX = 3;
        entry->PosY = 4;
        entry->Dir = 90;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(entry));
    }
    std::vector<int32_t> TakeRaisedEvents() { return std::exchange(raisedEvents, {}); }

    MapMgr& maps = MapMgr::Instance();
    std::vector<int32_t> raisedEvents;
};

TEST_F(Maps, CrossServerMapTypesAreRecognized) {
    // The range starts below zero, so numbers that are no types are asked for as well.
    std::vector<int32_t> cross;
    for (int32_t type = -5; type < 100; ++type) {
        if (MapMgr::GetMapType(type) == MapMgr::Map_CrossServer) cross.push_back(type);
    }
    EXPECT_THAT(cross, ElementsAre(16, 26, 27, 28, 29, 33, 34, 35, 36, 37, 38, 40, 50));
}

TEST_F(Maps, EnteringMapRaisesEventsInOrder) {
    files["UI/Prefabs/root/FirstRes/UIRoot3D.template"] = "{}";
    files["UI/Prefabs/root/FirstRes/uUIRoot.template"] = R"({"components": [{"class": "Camera"}]})";
    StartAtRoles();
    EXPECT_EQ(maps.GetCurSceneID(), 0);
    Enter(1);
    EXPECT_EQ(maps.CurMapType(), MapMgr::Map_SelectRole) << "the stage lets him go first";
    StepInto("village");
    // Leaving role selection raises GE_BEFORE_LOADSCENE first. The trip from map to map at the end
    // of this test starts with GE_BEGIN_LOADSCENE instead.
    EXPECT_THAT(TakeRaisedEvents(), ElementsAre(GE_BEFORE_LOADSCENE, GE_BEGIN_LOADSCENE, GE_FuBen_enter,
                                                GE_LOADSCENE_FINISH, GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED));
    EXPECT_EQ(maps.GetCurSceneID(), 1);
    EXPECT_EQ(maps.GetCurMapType(), 7);
    EXPECT_EQ(maps.PlayerInitPos, (engine::Vec2{3, 4}));
    EXPECT_EQ(maps.PlayerInitDir(), (engine::Vec3{0, 90, 0}));
    EXPECT_EQ(maps.EnterType, 1) << "the server was asked for what is around him";
    EXPECT_TRUE(maps.InMainCity && CoreEntry::GetInitUI() && !CoreEntry::InFightScene());

    Enter(2);
    StepInto("forest");
    EXPECT_EQ(CoreEntry::gGameMgr()->PreSceneId(), 1);
    TakeRaisedEvents();
    const auto panels = CoreEntry::gMainPanelMgr();
    // A hidden UI must not stay hidden across a change of maps: Enter(3) turns its camera on again
    // before a frame has passed.
    panels->SetUIVisible(false);  // by a script
    Enter(3);
    EXPECT_TRUE(maps.IsCrossMap()) << "at once";
    EXPECT_TRUE(panels->uiCamera()->Enabled());
    StepInto("arena");
    EXPECT_THAT(TakeRaisedEvents(), ElementsAre(GE_BEGIN_LOADSCENE, GE_FuBen_enter, GE_LOADSCENE_FINISH,
                                                GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED));
}

TEST_F(Maps, StuckDepartureStillEntersNextMap) {
    StartAtRoles();
    // Without the game manager, the departure from role selection has to come to an end by other
    // means. Twenty steps of one second give a waiting time the chance to run out.
    runtime.DestroyNow(CoreEntry::gGameMgr());
    Enter(1);
    for (int i = 0; i < 20; ++i) runtime.Step(1);
    StepInto("village");
}

TEST_F(Maps, EachRoleArrivesWithItsOwnBody) {
    // A job finds its body through three tables: t_playerinfo gives dress 1 for both jobs,
    // t_equip[1] holds vmesh1 = 11 and vmesh2 = 12, and the model row of that number names the
    // template. So job 1 ends at the warrior and job 2 at the mage.
    files["Lua/main.lua"] += R"(
        ConfigData = {NpcConfig = {Model = {}}}
        t_playerinfo = {[1] = {dress = 1}, [2] = {dress = 1}}
        t_equip = {[1] = {vmesh1 = 11, vmesh2 = 12}}
        for id, name in pairs {[11] = "warrior", [12] = "mage"} do
            ConfigData.NpcConfig.Model[id] = {skl = "Animation/" .. name, size = 10000, type = 1, san_born = ""}
        end)";
    for (const char* body : {"warrior", "mage"}) files["Animation/" + std::string(body) + ".template"] = "{}";
    // The box is 4 high and centred on the origin, so its top lies at y = 2. The village has no
    // ground, and the player's expected height there is 0.
    files["Scenes/forest.scene"] = R"({"objects": [
        {"layer": "ground", "components": [{"class": "BoxCollider", "size": [50, 4, 50]}]}]})";
    StartAtRoles();
    PlayerData::Instance().BaseAttr->SetSpeed(5);
    for (int32_t job : {1, 2}) {
        MainRole::Instance().serverID = 100 + job;
        PlayerData::Instance().SetJob(job);
        for (bool forest : {false, true, false}) {
            Enter(forest ? 2 : 1);
            StepInto("loadingscene");
            StepInto(forest ? "forest" : "village");
            auto player = CoreEntry::gActorMgr()->MainPlayer;
            ASSERT_TRUE(player);
            EXPECT_EQ(player->Owner().Name(), job == 1 ? "warrior(Clone)" : "mage(Clone)");
            EXPECT_TRUE(player->Running());
            EXPECT_EQ(player->GetPosition(), (engine::Vec3{3, forest ? 2.0f : 0.0f, 4}));
            EXPECT_NEAR(player->GetTransform().Angles().y, 90, 0.01f);
            EXPECT_EQ(CoreEntry::gActorMgr()->GetActorByServerID(100 + job), player.Get());
            EXPECT_TRUE(player->IsStanding());
            // He leaves each map running, so the IsStanding() check of the next round shows that
            // the movement does not carry over.
            player->GetComponent<MoveController>()->ApplyStatus(MoveStatus::Running);  // into the next map
            runtime.Step(0.02);
            EXPECT_TRUE(player->IsRunning());
        }
        maps.EnterRoleSelectScene();
        StepInto("RoleUI");
        EXPECT_FALSE(CoreEntry::gActorMgr()->MainPlayer);
    }
}

TEST_F(Maps, SecondMapReplacesLoadingMap) {
    StartAtRoles();
    Enter(1);
    StepInto("loadingscene");
    TakeRaisedEvents();
    Enter(3);
    StepInto("arena");
    // The first map's events were taken before, so this is one full set for map 3. A finish of map
    // 1 would show up as an extra entry.
    EXPECT_THAT(TakeRaisedEvents(), ElementsAre(GE_BEGIN_LOADSCENE, GE_FuBen_enter, GE_LOADSCENE_FINISH,
                                                GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED));
    EXPECT_EQ(maps.GetCurSceneID(), 3);
}

// A player who is sent on while a map loads arrives in the newest one, whenever that happens. The older load counts for
// nothing, even if it fails.
TEST_F(Maps, NewestMapWinsAtAnyLoadingStage) {
    StartAtRoles();
    for (int32_t firstMap : {1, 4}) {
        // Interrupts the first load at a different point each round, from no extra frame up to 39.
        // Later rounds may find it done or, for map 4, already failed.
        for (int frames = 0; frames < 40; frames += 3) {
            Enter(firstMap);
            StepInto("loadingscene");
            for (int i = 0; i < frames && maps.IsChangingMap(); ++i) runtime.Step(0.02);
            // A late interruption of map 4 may come after its failure was shown, so the count is
            // compared with this moment and not with zero.
            const auto tipsBefore = Scripts()->Get<int32_t>("tips");
            Enter(3);
            Enter(2);
            StepInto("forest");
            ASSERT_EQ(maps.GetCurSceneID(), 2) << frames;
            ASSERT_EQ(Scripts()->Get<int32_t>("tips"), tipsBefore);
        }
    }
}

// After a lost connection the server announces a map again that it has shown nothing of yet. That doesn't load it
// twice.
TEST_F(Maps, ReconnectionReloadsMapOnlyWhenNeeded) {
    StartAtRoles();
    // The connection is lost right at the loading screen, three frames later, or when the map
    // stands, since the inner loop ends as soon as nothing changes any more.
    for (int frames : {0, 3, 1000}) {
        for (int32_t map : {1, 2}) {
            Enter(map);
            StepInto("loadingscene");
            for (int i = 0; i < frames && maps.IsChangingMap(); ++i) runtime.Step(0.02);
            TakeRaisedEvents();
            if (maps.IsChangingMap()) Enter(map);  // told twice
            CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
            if (frames == 3) StepUntil([&] { return !maps.IsChangingMap(); });  // it stands before the server answers
            Enter(map);
            StepUntil([&] { return !maps.IsChangingMap(); });
            EXPECT_EQ(maps.GetCurSceneID(), map);
            EXPECT_THAT(TakeRaisedEvents(), Not(Contains(GE_BEGIN_LOADSCENE))) << frames;
        }
    }
    // From here on the server has shown the player in the map. The same clear and the same
    // announcement now lead to a fresh load, although the map is still number 2.
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_MAINPLAYER_ENTER_SCENE);
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
    Enter(2);
    StepInto("loadingscene");
    EXPECT_THAT(TakeRaisedEvents(), Contains(GE_BEGIN_LOADSCENE)) << "a dungeon begins anew";

    // The server does not know him any more: he logs in again.
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
    maps.EnterLoginOutScene();
    StepInto("LoginUI");
    maps.EnterRoleSelectScene();
    StepInto("RoleUI");
    Enter(2);
    StepInto("forest");
    // The server has shown nothing of the map, and puts him elsewhere in it: it loads anew.
    maps.PlayerInitPos = {8, 8};
    TakeRaisedEvents();
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
    Enter(2);
    StepInto("loadingscene");
    EXPECT_THAT(TakeRaisedEvents(), Contains(GE_BEGIN_LOADSCENE));
}

TEST_F(Maps, SharedSceneKeepsSeparateGrids) {
    // Maps 1 and 5 share a scene and differ in their grid file, with cells of 0.5 and 2. The
    // scene's name can't tell whose grid is at hand, but the node size can.
    files["Lua/main.lua"] += R"(
        t_map[1].path = 'fine'
        t_map[5] = {type = 1, monsterType = 8, res = 'Scene/map/village', path = 'coarse'})";
    files["Scenes/ground.scene"] = R"({"objects": [{"layer": "ground", "position": [10, 0, 10], "components": [
        {"class": "BoxCollider", "size": [20, 1, 20]}, {"class": "NavigationGround"}]}]})";
    files["Data/MapData/fine.grid"] = R"({"scene": "Scenes/ground.scene", "cell": 0.5})";
    files["Data/MapData/coarse.grid"] = R"({"scene": "Scenes/ground.scene", "cell": 2})";
    StartAtRoles();
    Enter(1);
    StepInto("loadingscene");
    // The newer map is announced when the older one's ground is there.
    StepUntil([] { return SceneDataMgr::Instance().SceneGrid(); });
    Enter(5);
    StepInto("village");
    EXPECT_EQ(maps.GetCurSceneID(), 5);
    ASSERT_TRUE(SceneDataMgr::Instance().SceneGrid());
    EXPECT_EQ(SceneDataMgr::Instance().SceneGrid()->nodeSize(), 2);
    maps.DoEnterScene(99);
    EXPECT_EQ(maps.GetCurSceneID(), 5) << "there is no such map";
}

TEST_F(Maps, FailedMapLoadReturnsToLogin) {
    StartAtRoles();
    Enter(1);
    StepInto("village");
    TakeRaisedEvents();
    // Number 99 has no row in t_map and is turned down at once: one dialog, no event, and the
    // player stays in map 1.
    Enter(99);
    EXPECT_EQ(Scripts()->Get<int32_t>("tips"), 1);
    EXPECT_EQ(maps.GetCurSceneID(), 1);
    EXPECT_THAT(TakeRaisedEvents(), ElementsAre());

    // Map 4 has a row, so the player leaves for it and the failure comes on the loading screen. He
    // stays there until the dialog's ok function takes him to the login.
    Enter(4);
    StepUntil([&] { return Scripts()->Get<int32_t>("tips") == 2; });
    EXPECT_EQ(runtime.ActiveScene(), "loadingscene");
    Scripts()->Get<engine::Callback<void()>>("leave")();
    StepInto("LoginOut");
    StepInto("LoginUI");
    EXPECT_EQ(maps.CurMapType(), MapMgr::Map_Login);
    Enter(2);
    StepInto("forest");
}

TEST_F(Maps, LoadingScreenIsReusedForEachMap) {
    files["Scenes/loadingscene.scene"] = Scene("");
    StartAtRoles();
    // One window outlives the scene changes and is switched on and off around each load, since the
    // loading scene brings none here. Its second activation has to work like the first.
    engine::SceneObject* screen = runtime.Create("screen");
    screen->SurviveSceneLoads();
    screen->SetActive(false);
    screen->AddComponent<LoadingWindowImpl>();
    for (const char* map : {"village", "forest"}) {
        Enter(map == std::string("village") ? 1 : 2);
        StepInto("loadingscene");
        screen->SetActive(true);
        StepInto(map);
        screen->SetActive(false);
    }
}

TEST_F(Maps, LogoutCancelsMapLoading) {
    StartAtRoles();
    // Logs out once before the loading screen is up and once while it shows. The twenty steps
    // afterwards, 0.4 seconds in all, give a leftover load time to take him off the login screen.
    for (bool loading : {false, true}) {
        Enter(1);
        StepInto("village");
        Enter(2);
        if (loading) StepInto("loadingscene");
        maps.EnterLoginOutScene();
        StepInto("LoginOut");
        StepInto("LoginUI");
        for (int i = 0; i < 20; ++i) runtime.Step(0.02);
        EXPECT_EQ(runtime.ActiveScene(), "LoginUI");
        EXPECT_EQ(maps.GetCurSceneID(), 0);
    }
}

TEST_F(Maps, LogoutFromRoleSelectionSkipsLogoutScene) {
    StartAtRoles();
    maps.EnterLoginOutScene();
    EXPECT_THAT(TakeRaisedEvents(), ElementsAre(GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_LOGIN));
    StepInto("LoginUI");
    EXPECT_EQ(maps.LastMapType(), MapMgr::Map_Login);
}

TEST_F(Maps, MusicPlaysOnlyWhenEnabled) {
    files["Sound/ui/click.ogg"] = engine::files::ReadText("sample/content/Sound/ui/click.ogg");
    files["Scenes/village.scene"] = R"({"objects": [
        {"name": "Audio1", "components": [{"class": "AudioSource", "clip": "Sound/ui/click.ogg"}]}]})";
    StartAtRoles();
    for (bool on : {false, true}) {
        CoreEntry::Switches().cfg_bMusicToggle = on;
        Enter(1);
        StepInto("loadingscene");
        StepInto("village");
        auto music = CoreEntry::Switches().g_CurrentSceneMusic;
        ASSERT_TRUE(music);
        EXPECT_EQ(music->mute, !on);
        // In the sum, on counts as 1 or 0: within 0.4 seconds the enabled music starts once more,
        // while the muted one's count stays the same.
        uint32_t plays = music->PlayCount();
        runtime.Step(0.2);
        runtime.Step(0.2);
        EXPECT_EQ(music->PlayCount(), plays + on);
        // Tells the game that the server has shown this map, so announcing map 1 again in the
        // second round loads it anew.
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_MAINPLAYER_ENTER_SCENE);
    }
}

}  // namespace
}  // namespace QEND
