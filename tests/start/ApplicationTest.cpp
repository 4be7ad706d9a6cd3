// The back key, the exit dialog, and the events when the game is paused or left.
#include "start/ApplicationFunction.h"

#include "GameContent.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/io/TempFolder.h"
#include "scene/MapMgr.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// Takes a packed game to its login scene and then plays the part of the phone: it reports keys,
// raises third-party events and pauses the runtime. The script's ShowTipDlg only counts the
// questions and keeps their two answers as globals, so a test can give either answer by calling
// it. The results are read from the active scene, the count and whether the runtime has ended.
class Application : public GameContent {
protected:
    Application() {
        // Replaces the script that the base constructor entered, which works because packing
        // happens only in Start. Progress is 1 here instead of 0.
        files["Lua/main.lua"] = R"(
            Common = {ShowTipDlg = function(title, text, ok, cancel) asked = (asked or 0) + 1 yes = ok no = cancel end}
            function InitGame() return true end
            function GetInitProgress() return 1 end)";
    }
    void StartAtLogin() {
        Start();
        // The result isn't needed, only that the instance exists before the login scene is
        // reached.
        NetLogicGame::Instance();
        StepInto("LoginUI");
        runtime.Step(0);
    }
    // Before the first question asked is nil, which reads as 0.
    static int32_t QuestionCount() { return Scripts()->Get<int32_t>("asked"); }
    static void Raise(GameEvent event, int32_t value) {
        CoreEntry::gEventMgr()->TriggerEvent(event, EventParameter::Get(value));
    }
};

TEST_F(Application, BackKeyLeadsToLoginThenExit) {
    // Press and release get a step each, so that the next press is a new one and not a key still
    // held.
    auto press = [&] {
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, true);
        runtime.Step(0);
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, false);
        runtime.Step(0);
    };
    StartAtLogin();
    press();
    EXPECT_EQ(QuestionCount(), 0) << "only phones have this key";
    engine::Shared<engine::Device>().platform = engine::Platform::Android;
    // From the role selection the key leads back to login without a question; only there does it
    // ask.
    MapMgr::Instance().EnterRoleSelectScene();
    StepInto("RoleUI");
    press();
    StepInto("LoginUI");
    EXPECT_EQ(QuestionCount(), 0);
    press();
    EXPECT_EQ(QuestionCount(), 1);
    Scripts()->Get<engine::Callback<void()>>("no")();
    runtime.Step(0);
    EXPECT_FALSE(runtime.Ended());
    // The answers stay callable after "no", so the same question can be answered again without
    // another press.
    Scripts()->Get<engine::Callback<void()>>("yes")();
    runtime.Step(0);
    EXPECT_TRUE(runtime.Ended());
}

TEST_F(Application, ThirdPartyExitAsksOrQuits) {
    StartAtLogin();
    // 2 does nothing, 0 asks the player, and 1 ends the game at the next step.
    Raise(GE_THIRDPARTY_EXIT, 2);
    EXPECT_EQ(QuestionCount(), 0);
    Raise(GE_THIRDPARTY_EXIT, 0);
    EXPECT_EQ(QuestionCount(), 1);
    Raise(GE_THIRDPARTY_EXIT, 1);
    runtime.Step(0);
    EXPECT_TRUE(runtime.Ended());
}

TEST_F(Application, LeavingReturnsToRolesAndLogoutToLogin) {
    StartAtLogin();
    Raise(GE_SC_LEAVE_GAME, 0);
    // StepInto is itself the check: it fails if the scene doesn't come.
    StepInto("RoleUI");
    Raise(GE_THIRDPARTY_LOGOUT, 0);
    StepInto("LoginUI");
}

TEST_F(Application, PauseRaisesEventAndSavesPreferences) {
    const engine::TempFolder folder;
    // Set before the start, so that the preferences are written to the temporary folder.
    engine::Shared<engine::Folders>().persistent = folder.Path();
    StartAtLogin();
    std::vector<int32_t> pauseValues;
    CoreEntry::gEventMgr()->AddListener(GE_GAME_PAUSE, EventMgr::EventFunction([&](GameEvent, EventParameter* away) {
                                            pauseValues.push_back(away->intParameter);
                                        }));
    engine::Shared<engine::Preferences>().SetText("choice", "kept");
    // Two rounds show that pausing still works after a return. True arrives as 1, false as 0.
    for (bool away : {true, false, true, false}) {
        runtime.Pause(away);
        runtime.Step(0);
    }
    EXPECT_THAT(pauseValues, ElementsAre(1, 0, 1, 0));
    // A new object doesn't share the memory of the one written to, so the text must come from
    // storage. Nothing here saved it explicitly; pausing did.
    EXPECT_EQ(engine::Preferences().GetText("choice"), "kept") << "the phone may end the game now";
}

}  // namespace
}  // namespace QEND
