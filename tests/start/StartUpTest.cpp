// The game's start from the program's first scene to the login, and what the player meets when it fails.
#include "GameContent.h"
#include "PackedSample.h"
#include "engine/io/Preferences.h"
#include "engine/ui/Button.h"
#include "scene/MapMgr.h"
#include "scene/StartFailure.h"
#include "start/InitGame.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

class StartUp : public GameContent {
protected:
    StartFailure* FindDialog() const { return runtime.FindComponent<StartFailure>(); }
    bool IsDialogShown() const { return FindDialog(); }
    void Click(const char* button) {
        FindDialog()
            ->GetTransform()
            .FindChild(std::string("Frame/") + button)
            ->GetComponent<engine::Button>()
            ->onClick->Invoke();
    }
};

TEST_F(StartUp, ScriptsInitializeBeforeLogin) {
    files["Lua/main.lua"] = R"(
        local calls = 0
        heard = {}
        function InitGame()
            calls = calls + 1
            if calls == 1 then
                Native.QEND.CoreEntry.gEventMgr:AddListener(6, function(id) table.insert(heard, id) end, false)
            end
            if calls % 1000 == 0 then return true end
        end
        function GetInitProgress() return calls / 1000 end
        function Calls() return calls end)";
    Start();
    StepInto("Init");
    auto window = runtime.FindComponent<InitGame>()->InitUI;
    ASSERT_TRUE(window);
    StepInto("LoginUI");
    EXPECT_FALSE(window);
    EXPECT_FALSE(IsDialogShown());
    EXPECT_EQ(Scripts()->Get<engine::Callback<int32_t()>>("Calls")(), 1000);
    EXPECT_THAT(Scripts()->Get<std::vector<int32_t>>("heard"), testing::ElementsAre(6));
    EXPECT_EQ(MapMgr::Instance().CurMapType(), MapMgr::Map_Login);
    EXPECT_EQ(engine::Shared<engine::Preferences>().GetText("Language"), "Chinese");

    // After an update of the content the whole start runs again.
    MapMgr::Instance().EnterInitScene();
    StepInto("Init");
    StepInto("LoginUI");
    EXPECT_EQ(MapMgr::Instance().LastMapType(), MapMgr::Map_None);
}

TEST_F(StartUp, StalledScriptsShowFailureDialog) {
    files["Lua/main.lua"] = R"(
        progress = 0
        function InitGame() return false end
        function GetInitProgress() return progress end)";
    Start();
    StepInto("Init");
    runtime.Step(0);
    for (int i = 1; i <= 4; ++i) {
        Scripts()->Set("progress", i / 1000.0);
        runtime.Step(50);
        EXPECT_FALSE(IsDialogShown()) << i;
    }
    runtime.Step(30);
    EXPECT_FALSE(IsDialogShown());
    runtime.Step(50);
    ASSERT_TRUE(IsDialogShown());
    Click("Quit");
    runtime.Step(0);
    EXPECT_TRUE(runtime.Ended());
}

// The login panel is all that the player would see. When it fails, he gets the program's own dialog, and can try again.
TEST_F(StartUp, FailedLoginPanelCanBeRetried) {
    files["Scenes/LoginUI.scene"] = Scene("MainUIScene");
    files["UI/Prefabs/root/FirstRes/uUIRoot.template"] = files["UI/Prefabs/root/FirstRes/UIRoot3D.template"] = "{}";
    files["UI/Prefabs/Login/Login.template"] = R"({"rect": {}, "active": false, "components": [
        {"class": "Canvas"}, {"class": "CanvasScaler"}, {"class": "Raycaster"},
        {"class": "PanelBase", "LuaPath": "Lua/Login.lua"}]})";
    files["Lua/main.lua"] +=
        " t_MainPanelUI = {{panelName = 'LoginPanel', type = 1, prefabPath = 'UI/Prefabs/Login/Login'}}";
    // The script fails as a whole the first time, and in OnShow the second time. The third time it works.
    files["Lua/Login.lua"] = R"(
        _G.starts = (_G.starts or 0) + 1
        if _G.starts == 1 then error("broken") end
        function OnShow() if _G.starts == 2 then error("broken, too") end end)";
    Start();
    for (int failures = 0; failures < 2; ++failures) {
        StepUntil([&] { return IsDialogShown(); });
        EXPECT_EQ(runtime.ActiveScene(), "LoginUI");
        Click("Retry");
        StepInto("Init");
    }
    StepUntil([] { return CoreEntry::gMainPanelMgr()->IsShow("LoginPanel"); });
    runtime.Step(0);
    EXPECT_FALSE(IsDialogShown());
}

// The sample world starts without an error in the log, and its first map loads.
TEST_F(StartUp, SampleWorldStartsWithoutErrors) {
    CopyPackedSample(folder / "packed");
    BeginGame();
    StepInto("LoginUI");
    StepUntil([] { return CoreEntry::gMainPanelMgr()->IsShow("LoginPanel"); });
    EXPECT_THAT(log.TakeErrors(), testing::IsEmpty());
    MapMgr::Instance().DoEnterScene(1001);
    StepInto("loadingscene");
    StepUntil([&] { return runtime.ActiveScene() != "loadingscene"; });
    EXPECT_EQ(MapMgr::Instance().GetCurSceneID(), 1001);
}

// A fault in the content: the file has this text instead, or is missing if the text is null.
struct Fault {
    const char* name;
    const char* file;
    const char* text;
    bool passes = false;  // the second try succeeds
};

class FailingStart : public StartUp, public testing::WithParamInterface<Fault> {};

TEST_P(FailingStart, ShowsRetryDialog) {
    if (GetParam().text)
        files[GetParam().file] = GetParam().text;
    else
        files.erase(GetParam().file);
    Start();
    StepUntil([&] { return IsDialogShown(); });
    EXPECT_EQ(runtime.ActiveScene(), "Init");
    Click("Retry");
    runtime.Step(0);
    EXPECT_FALSE(IsDialogShown()) << "the start runs again";
    if (GetParam().passes)
        StepInto("LoginUI");
    else
        StepUntil([&] { return IsDialogShown(); });
}

INSTANTIATE_TEST_SUITE_P(
    , FailingStart,
    testing::Values(Fault{"NoFunctions", "Lua/main.lua", "print('hello')"},
                    Fault{"NoMainScript", "Lua/main.lua", nullptr},
                    Fault{"NoLoginScene", "Scenes/LoginUI.scene", nullptr},
                    Fault{"NoWindow", "UI/Prefabs/Start/FirstRes/UIInit.template", nullptr},
                    Fault{"ErrorInScriptStart", "Lua/main.lua",
                          "function GetInitProgress() return 0 end "
                          "function InitGame() if not once then once = true error('broken') end return true end",
                          true},
                    Fault{"ErrorInMainScript", "Lua/main.lua",
                          "if not once then once = true error('broken') end "
                          "function GetInitProgress() return 0 end function InitGame() return true end",
                          true}),
    [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace QEND
