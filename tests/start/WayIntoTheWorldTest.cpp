// The way from the program's start into a map, with each of its steps broken in turn: it ends in the map, or in a
// message with a way on. There is no server: the test only raises the message that lets the player into the map.
#include <functional>
#include <limits>

#include "GameContent.h"
#include "actor/ActorMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/math/Number.h"
#include "net/msg/Player.h"
#include "scene/MapMgr.h"
#include "scene/StartFailure.h"
#include "session/Account.h"
#include "session/NetLogicGame.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

// Plays the way from the start through login and role selection into a map, once for each broken
// step, and waits for the end which that step names. A step can change the files before the start,
// act in the role selection just before the entry message, or send an odd position. HasReached
// turns the expected end into a condition that the test polls while it steps the game. The
// fixture's main script counts the messages and keeps the function behind their button, which the
// test calls to get back to the login.
enum End { InTheMap, AtTheMessage, AtTheProgramsDialog, BackAtTheLogin };

struct BrokenStep {
    const char* name;
    End end;
    // May be empty, like breakBefore; the test asks before it calls, because calling an empty
    // std::function throws.
    std::function<void(std::map<std::string, std::string>& files)> breakContent = {};
    std::function<void()> breakBefore = {};  // is called in the role selection
    double posX = 3;
};

// GoogleTest prints the parameter with this; without it, a failure would show the bytes of the
// struct.
std::ostream& operator<<(std::ostream& out, const BrokenStep& brokenStep) { return out << brokenStep.name; }

// Returns a function that registers a listener of this event which always fails.
std::function<void()> AddFailingListener(GameEvent event) {
    // The work is put off until the returned function is called, because the cases are built
    // before any script host exists. For event 6 the script calls AddListener with 6 and a
    // function that raises an error.
    return [event] {
        CoreEntry::gLuaMgr()->DoString("Native.QEND.CoreEntry.gEventMgr:AddListener(" + std::to_string(event) +
                                       ", function() error('broken') end, false)");
    };
}
std::function<void(std::map<std::string, std::string>&)> RemoveFile(const std::string& file) {
    return [file](auto& files) { files.erase(file); };
}
std::function<void(std::map<std::string, std::string>&)> AddScriptLine(const std::string& line) {
    // Appended at the end, the line runs after the fixture's own script and can therefore replace
    // parts of t_map or Common.
    return [line](auto& files) { files["Lua/main.lua"] += "\n" + line; };
}

class WayIntoTheWorld : public GameContent, public testing::WithParamInterface<BrokenStep> {
protected:
    WayIntoTheWorld() {
        // The key 1 in t_map is the MapID that the test sends, and the last part of res, village,
        // is the name of the scene added below.
        files["Lua/main.lua"] = R"(
            t_map = {[1] = {type = 1, monsterType = 7, res = 'Scene/map/village'}}
            t_consts = {}
            messages = 0
            Common = {ShowTipSinginDlg = function(title, text, ok) messages = messages + 1 leave = ok end}
            function InitGame() return true end
            function GetInitProgress() return 1 end)";
        files["Scenes/loadingscene.scene"] = Scene("LoadingWindowImpl");
        files["Scenes/village.scene"] = Scene("");
        files["Animation/player/zhanshi/zhanshi_M_1_pre.template"] = "{}";
    }

    bool HasReached(End end) const {
        switch (end) {
            case InTheMap:
                // The scene alone isn't enough: the player must have a body in it, too.
                return runtime.ActiveScene() == "village" && CoreEntry::gActorMgr()->MainPlayer;
            case AtTheMessage:
                return Scripts()->Get<int32_t>("messages") > 0;
            case AtTheProgramsDialog:
                return runtime.FindComponent<StartFailure>();
            default:
                // LoginUI is also passed on the way in, so it counts as a return only after the
                // entry message was due.
                return entered && runtime.ActiveScene() == "LoginUI";
        }
    }

    bool entered = false;
};

TEST_P(WayIntoTheWorld, EndsInMapOrMessage) {
    const BrokenStep& brokenStep = GetParam();
    if (brokenStep.breakContent) brokenStep.breakContent(files);
    Start();
    // Stops at the dialog as well, since without a login scene LoginUI would never become active.
    StepUntil([&] { return runtime.ActiveScene() == "LoginUI" || HasReached(AtTheProgramsDialog); });
    if (brokenStep.end != AtTheProgramsDialog) {
        // The result is dropped: the call is there so that the instance exists before the entry
        // message is raised.
        NetLogicGame::Instance();
        MapMgr::Instance().EnterRoleSelectScene();
        StepUntil([&] { return runtime.ActiveScene() == "RoleUI" || HasReached(AtTheMessage); });
        if (brokenStep.breakBefore) brokenStep.breakBefore();
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = 1;
        entry->PosX = brokenStep.posX;
        entry->PosY = 4;
        entered = true;
        // If the role selection has already failed with a message, entering the map would blur
        // which step caused it. NoRoleScene takes this path.
        if (!HasReached(AtTheMessage))
            CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(entry));
    }
    StepUntil([&] { return HasReached(brokenStep.end); }, 0.1);
    if (brokenStep.end == InTheMap) {
        EXPECT_EQ(Scripts()->Get<int32_t>("messages"), 0);
        // Covers the odd positions too: with NaN the comparison would be false, and 1e30 is far
        // above 100, so the player must have been put somewhere usable.
        EXPECT_LT(engine::Length(CoreEntry::gActorMgr()->MainPlayer->GetPosition()), 100);
        EXPECT_FALSE(MapMgr::Instance().IsChangingMap());
    } else if (brokenStep.end == AtTheMessage) {
        // Twenty more seconds give a repeated message time to show up; the count has to stay at 1.
        for (int i = 0; i < 20; ++i) runtime.Step(1);
        EXPECT_EQ(Scripts()->Get<int32_t>("messages"), 1);
        // Presses the message's button, so to speak: the way on must lead to the login.
        Scripts()->Get<engine::Callback<void()>>("leave")();
        StepInto("LoginUI");
    }
}

// The fields are given by position, so an empty {} skips breakContent, and the last two cases skip
// both functions to reach posX. The names become parts of the test names and have to be unique,
// with letters, digits or underscores only.
INSTANTIATE_TEST_SUITE_P(
    , WayIntoTheWorld,
    testing::Values(
        BrokenStep{"NothingWrong", InTheMap},
        BrokenStep{"NoLoginScene", AtTheProgramsDialog, RemoveFile("Scenes/LoginUI.scene")},
        BrokenStep{"NoRoleScene", AtTheMessage, RemoveFile("Scenes/RoleUI.scene")},
        BrokenStep{"NoLoadingScene", AtTheMessage, RemoveFile("Scenes/loadingscene.scene")},
        BrokenStep{"NoLoadingWindow", AtTheMessage,
                   [](auto& files) { files["Scenes/loadingscene.scene"] = R"({"objects": []})"; }},
        BrokenStep{"NoMapScene", AtTheMessage, AddScriptLine("t_map[1].res = 'nowhere'")},
        BrokenStep{"NoMapSceneAndNoMessage", BackAtTheLogin,
                   AddScriptLine("t_map[1].res = 'nowhere' Common.ShowTipSinginDlg = function() error('broken') end")},
        BrokenStep{"NoPlayerBody", AtTheMessage, RemoveFile("Animation/player/zhanshi/zhanshi_M_1_pre.template")},
        BrokenStep{"NoMainPanel",
                   AtTheMessage,
                   {},
                   [] {
                       MainPanelMgr::gotoPanel("UIMain");
                       // Replaces the whole table during the role selection, so that the steps
                       // before it run undisturbed and only the main panel requested above lacks
                       // its prefab.
                       CoreEntry::gLuaMgr()->DoString(
                           "t_MainPanelUI = {{panelName = 'UIMain', prefabPath = 'UI/Prefabs/Gone', type = 1}}");
                   }},
        BrokenStep{"NoSceneInTable", AtTheMessage, AddScriptLine("t_map[1].res = nil")},
        BrokenStep{"WrongValueForEffects", InTheMap, AddScriptLine("t_consts[10004] = {param = {}, val1 = 'soon'}")},
        BrokenStep{"BrokenEntryListener", InTheMap, {}, AddFailingListener(GE_SC_ENTER_SCENE)},
        BrokenStep{"BrokenListenerBeforeLoad", InTheMap, {}, AddFailingListener(GE_BEFORE_LOADSCENE)},
        BrokenStep{"BrokenLoadListener", InTheMap, {}, AddFailingListener(GE_BEGIN_LOADSCENE)},
        BrokenStep{"BrokenListenerInMap", InTheMap, {}, AddFailingListener(GE_AFTER_LOADSCENE)},
        BrokenStep{"FullDisk",
                   InTheMap,
                   {},
                   [] {
                       // Nothing can be written below a device.
                       engine::Shared<engine::Folders>().persistent = "/dev/full";
                       Account::Instance().Username = "anna";
                   }},
        BrokenStep{"TimeStandsStill", InTheMap, {}, [] { engine::Runtime::Current().SetTimeScale(0); }},
        BrokenStep{"NowhereOnTheMap", InTheMap, {}, {}, std::numeric_limits<double>::quiet_NaN()},
        BrokenStep{"FarBesideTheMap", InTheMap, {}, {}, 1e30}),
    [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace QEND
