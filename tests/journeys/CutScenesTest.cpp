// The opening of the sample world: whatever ends it, the player has his game back as it was.
#include <gmock/gmock.h>

#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/LuaMgr.h"
#include "core/TimeMgr.h"
#include "data/RoleUtility.h"
#include "engine/render/Camera.h"
#include "engine/render/SceneLight.h"
#include "hud/JoyStickMgr.h"
#include "motion/ControlParams.h"
#include "net/Send.h"
#include "net/msg/Login.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "scene/StoryMgr.h"
#include "server/Fight.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

// Parts of the game that a story changes while it plays.
struct GameState {
    // CurrentGameState fills these fields by position, so a new one has to take the same place
    // there, and also needs its words in PrintTo.
    bool stick, panels, fighter, strolls;
    float time;
    size_t cameras;
    engine::Color sky;
    // Each field is compared, the floats exactly: a time scale that comes back as 0.99 instead of
    // 1 fails the tests.
    bool operator==(const GameState&) const = default;
    // GoogleTest finds this function by the type of its argument and uses it when EXPECT_EQ fails,
    // so that the message names the part that was not restored.
    friend void PrintTo(const GameState& now, std::ostream* out) {
        *out << "stick " << now.stick << ", panels " << now.panels << ", fighter waits " << now.fighter << ", strolls "
             << now.strolls << ", time " << now.time << ", cameras " << now.cameras << ", sky " << now.sky.r;
    }
};

GameState CurrentGameState() {
    const auto cameras = engine::Runtime::Current().FindComponents(engine::TypeOf<engine::Camera>());
    // Only cameras that run and have no stored target are counted. One that a story leaves running
    // makes the number too high, one that it leaves switched off makes it too low.
    const auto drawing = std::ranges::count_if(cameras, [](const engine::Component* camera) {
        return camera->Running() && !static_cast<const engine::Camera*>(camera)->target.Stored();
    });
    // The values stand in the order of the fields: IsSuspend becomes `fighter` and IsInStory
    // becomes `strolls`.
    return {CoreEntry::gJoystickMgr()->IsShow(),  MainPanelMgr::Instance()->uiCamera()->Enabled(),
            CoreEntry::gAutoAIMgr()->IsSuspend(), StoryMgr::IsInStory(),
            CoreEntry::gTimeMgr()->TimeScale(),   static_cast<size_t>(drawing),
            engine::SceneLight::Current().sky};
}

TEST(CutScenes, RestoreGameStateAfterAnyEnd) {
    SampleGame game;
    game.Enter("Anna", 2);
    CutSceneManager& scenes = CutSceneManager::Instance();
    EXPECT_TRUE(scenes.IsHavePlay(1)) << "the opening has begun by itself";
    // A frame counts as 1/30 s here, so wait(2) makes about 60 steps.
    auto wait = [&](double seconds) {
        for (; seconds > 0; seconds -= 1.0 / 30) game.Step();
    };
    wait(2);
    // Everything later is compared with this one state. The check after it makes sure that it was
    // not taken while a story hid the stick or the panels, for then the comparisons would prove
    // nothing.
    const GameState before = CurrentGameState();
    EXPECT_TRUE(before.stick && before.panels);
    const ConfigRow& opening = FindRow(ConfigManager::Instance().Common().Animations(), 1);
    // The loop begins the same opening once for each case, and this value has to stand whenever it
    // does.
    CoreEntry::gLuaMgr()->DoString("ConfigData.CommonConfig.Animation[1].time = 2");
    // The player is asked for at each use, so no case keeps an actor from before a change of map.
    auto player = [] { return CoreEntry::gActorMgr()->MainPlayer; };
    auto panels = MainPanelMgr::Instance();
    // Arrival means three things at once: the right map, no change still under way, and the main
    // panel on the screen. The two seconds after it let the rest settle before a state is
    // compared.
    auto travel = [&](int32_t map) {
        NetLogicGame::Instance().SendTeleportRequest(0, map, 30, 22);
        game.Until("the map", [&] {
            const auto& maps = MapMgr::Instance();
            return maps.GetCurSceneID() == map && !maps.IsChangingMap() && panels->IsShow("UIMain");
        });
        wait(2);
    };

    // `after` counts from the start of the opening and has to be at least 3, because the loop
    // spends the first three seconds on its own checks. `ends` brings the end about, and `then`
    // clears away what caused it, once the opening has stopped.
    const struct {
        const char* reason;
        double after;  // seconds
        std::function<void()> ends;
        std::function<void()> then = [] {};
    } cases[] = {
        {"it is over", 33, [] {}},
        {"a touch on the button", 7,
         [&] {
             // The ASSERT below leaves only this lambda, not the test. The loop then goes on and
             // waits for an end that nobody has caused.
             const auto* ui = game.runtime.Find("TipCutScene");
             ASSERT_TRUE(ui);
             EXPECT_EQ(Tour::Instance().Tap(&ui->GetTransform().FindChild("Skip")->Owner()), "");
         }},
        {"its object is gone", 12, [&] { game.runtime.Destroy(&game.runtime.Find("Opening(Clone)")->Root()); }},
        {"the player has to answer", 15, [&] { panels->ShowDialog("UICommonTk", false, 0); },
         [&] { panels->Close("UICommonTk"); }},
        {"the player leaves", 18, [&] { travel(1003); },
         [&] {
             // The value is 1 just for the way back, so that the arrival in map 1001 doesn't begin
             // the opening by itself. The cases after this one need the 2 again.
             CoreEntry::gLuaMgr()->DoString("ConfigData.CommonConfig.Animation[1].time = 1");  // he has seen it
             travel(1001);
             CoreEntry::gLuaMgr()->DoString("ConfigData.CommonConfig.Animation[1].time = 2");
         }},
        {"the player dies", 26, [&] { player()->ForceDeathState(); },
         [&] {
             // His death brings up a question. It has to be closed and he has to live again before
             // the state is compared, and the next case needs a living player too.
             panels->Close("UICommonTk");
             player()->ForceToRevive();
         }},
        {"the connection is lost", 29,
         [&] {
             // The line is cut from the server's side. The state can be compared only after the
             // game has connected again, which `then` reads from the wait dialog's going away.
             for (const auto& client : game.server->Clients()) client->Close("somebody has pulled the plug");
         },
         [&] { game.Until("it is back", [&] { return !panels->IsShow("UIWaitDialog"); }); }},
    };
    for (const auto& [reason, after, ends, then] : cases) {
        SCOPED_TRACE(reason);
        scenes.TryPlayerCutScene(opening);
        ASSERT_EQ(scenes.CurID(), 1);
        wait(1);
        // If the opening changed nothing, the comparison at the end would succeed without any
        // restoring.
        EXPECT_FALSE(CurrentGameState() == before);
        // The pet goes, and the server calls another one.
        for (sample::Map& map : game.world->maps) {
            std::erase_if(map.things, [](const sample::Thing& thing) { return thing.kind == EnEntType_Pet; });
        }
        // The two seconds give the server time to call the new pet and the game time to show it.
        // The check that the list isn't empty keeps the loop over the pets from passing without a
        // single one.
        wait(2);
        const auto& pets = CoreEntry::gActorMgr()->GetAllPetActors();
        EXPECT_THAT(pets, testing::Not(testing::IsEmpty()));
        for (const auto& pet : pets) EXPECT_TRUE(pet->m_bStealthState) << "also one that comes while it plays";
        // Three seconds are gone already, 1 before the pet was taken and 2 after. For the touch at
        // 7 this waits 4 more.
        wait(after - 3);
        ends();
        game.Until(reason, [&] { return scenes.CurID() == 0; });
        then();
        // What the story has hidden may need some frames to come back, so the state is compared a
        // second after the end.
        wait(1);
        EXPECT_EQ(CurrentGameState(), before);
        EXPECT_EQ(game.runtime.Find("Opening(Clone)"), nullptr);
    }
}

// A touch on the button ends each cutscene at any moment, and the game is as before.
TEST(CutScenes, SkipButtonEndsSceneAnytime) {
    SampleGame game;
    game.Enter("Anna", 2);
    auto wait = [&](double seconds) {
        for (; seconds > 0; seconds -= 1.0 / 30) game.Step();
    };
    // People are keyed by ConfigID, and their places are later compared exactly. That works only
    // for those who stand still, so whoever walks about has to be left out here.
    auto places = [] {
        std::map<int32_t, engine::Vec3> people;
        for (const auto& person : CoreEntry::gActorMgr()->GetAllNPCActors()) {
            if (person->ConfigID != 2) people[person->ConfigID] = person->GetPosition();  // he is on his round
        }
        return people;
    };
    // Without this wait, people who arrive after the snapshot would look like a change made by a
    // cutscene.
    game.Until("the village's people", [&] { return places().size() >= 2; });
    wait(2);
    const GameState before = CurrentGameState();
    const auto people = places();
    CoreEntry::gLuaMgr()->DoString("for _, row in pairs(ConfigData.CommonConfig.Animation) do row.time = 2 end");
    CutSceneManager& scenes = CutSceneManager::Instance();
    // The loop ends at the first id without a row. The ids therefore have to run from 1 without a
    // gap, or the cutscenes behind the gap are not tried.
    for (int32_t id = 1; const ConfigRow& row = FindRow(ConfigManager::Instance().Common().Animations(), id); ++id) {
        for (double after : {0.1, 3.3, 4.6, 8.0, 11.0}) {
            SCOPED_TRACE(engine::Format("story {0} after {1} s", id, after));
            scenes.TryPlayerCutScene(row);
            wait(after);
            // The cutscene must still be playing when the button is touched, so each one has to
            // last longer than 11 seconds, the latest of the moments above.
            ASSERT_EQ(scenes.CurID(), id);
            const auto* button = game.runtime.Find("TipCutScene")->GetTransform().FindChild("Skip");
            EXPECT_EQ(Tour::Instance().Tap(&button->Owner()), "");
            // About nine frames are all that the game gets to put everything back.
            wait(0.3);
            EXPECT_EQ(scenes.CurID(), 0);
            EXPECT_EQ(CurrentGameState(), before);
            EXPECT_EQ(places(), people);
        }
    }
    EXPECT_EQ(game.runtime.Find("Home(Clone)"), nullptr);

    // The last cutscene ends with a word of the miller. A player who runs from fear stands still in it.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // The fear must outlast the check below: 1.5 s pass before the cutscene and 1.5 s in it. With
    // a shorter one he might stand still only because it is over.
    auto fear = engine::New<FearParam>();
    fear->keepTime = 4000;
    fear->iState = 1;
    player->Holds().EnterFear(fear);
    wait(1.5);
    scenes.TryPlayerCutScene(FindRow(ConfigManager::Instance().Common().Animations(), 5));
    // Taken after the start, since a cutscene may put the player somewhere else.
    const engine::Vec3 stands = player->GetPosition();
    wait(1.5);
    EXPECT_EQ(player->GetPosition(), stands);
    game.Until("the talk", [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); });
    // The talk stays open after the cutscene has ended, so CurID is 0 already while the panel
    // still waits for the tap.
    wait(1);
    EXPECT_EQ(scenes.CurID(), 0);
    game.Tap("NPCCommonTkPanel", "Shade");
    wait(1);
    EXPECT_EQ(CurrentGameState(), before);
}

TEST(CutScenes, OpeningPlaysOnlyForBeginners) {
    SampleGame game;
    game.Enter("Anna", 2);
    for (int level : {1, 3}) {
        SCOPED_TRACE(level);
        sample::SetAttributes(*game.role, {{eaLevel, level}});
        // The new level has to reach the game before he leaves, because the opening is chosen when
        // he enters again.
        game.Step(0.1);
        // The key has to go in each round. Left over from level 1, it could keep the opening away
        // at level 3, and the test would pass for the wrong reason.
        RoleUtility::DeleteKey("CUT_SCENE_1");  // as on another computer
        Send<MsgData_cLeaveGame>();
        game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
        game.Until("the map", [] { return MainPanelMgr::Instance()->IsShow("UIMain"); });
        // The opening may begin some frames after the main panel appears, so it is looked for in
        // 30 frames. One is enough for level 1, and level 3 must have none.
        int framesWithOpening = 0;
        for (int frame = 0; frame < 30; ++frame, game.Step())
            framesWithOpening += CutSceneManager::Instance().CurID() == 1;
        EXPECT_EQ(framesWithOpening > 0, level == 1);
    }
}

}  // namespace
}  // namespace QEND
