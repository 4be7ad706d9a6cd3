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

enum End { InTheMap, AtTheMessage, AtTheProgramsDialog, BackAtTheLogin };

struct Trouble {
    const char* name;
    End end;
    std::function<void(std::map<std::string, std::string>& files)> content = {};
    std::function<void()> before = {};  // is called in the role selection
    double posX = 3;
};

std::ostream& operator<<(std::ostream& out, const Trouble& trouble) { return out << trouble.name; }

// Returns a function that registers a listener of this event which always fails.
std::function<void()> FailsAt(GameEvent event) {
    return [event] {
        CoreEntry::gLuaMgr()->DoString("Native.QEND.CoreEntry.gEventMgr:AddListener(" + std::to_string(event) +
                                       ", function() error('broken') end, false)");
    };
}
std::function<void(std::map<std::string, std::string>&)> Without(const std::string& file) {
    return [file](auto& files) { files.erase(file); };
}
std::function<void(std::map<std::string, std::string>&)> Script(const std::string& line) {
    return [line](auto& files) { files["Lua/main.lua"] += "\n" + line; };
}

class WayIntoTheWorld : public GameContent, public testing::WithParamInterface<Trouble> {
protected:
    WayIntoTheWorld() {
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

    bool Reached(End end) const {
        switch (end) {
            case InTheMap:
                return runtime.ActiveScene() == "village" && CoreEntry::gActorMgr()->MainPlayer;
            case AtTheMessage:
                return Scripts()->Get<int32_t>("messages") > 0;
            case AtTheProgramsDialog:
                return runtime.FindComponent<StartFailure>();
            default:
                return entered && runtime.ActiveScene() == "LoginUI";
        }
    }

    bool entered = false;
};

TEST_P(WayIntoTheWorld, EndsInAMapOrInAMessage) {
    const Trouble& trouble = GetParam();
    if (trouble.content) trouble.content(files);
    Start();
    StepUntil([&] { return runtime.ActiveScene() == "LoginUI" || Reached(AtTheProgramsDialog); });
    if (trouble.end != AtTheProgramsDialog) {
        NetLogicGame::Instance();
        MapMgr::Instance().EnterRoleSelectScene();
        StepUntil([&] { return runtime.ActiveScene() == "RoleUI" || Reached(AtTheMessage); });
        if (trouble.before) trouble.before();
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = 1;
        entry->PosX = trouble.posX;
        entry->PosY = 4;
        entered = true;
        if (!Reached(AtTheMessage)) CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(entry));
    }
    StepUntil([&] { return Reached(trouble.end); }, 0.1);
    if (trouble.end == InTheMap) {
        EXPECT_EQ(Scripts()->Get<int32_t>("messages"), 0);
        EXPECT_LT(engine::Length(CoreEntry::gActorMgr()->MainPlayer->GetPosition()), 100);
        EXPECT_FALSE(MapMgr::Instance().IsChangingMap());
    } else if (trouble.end == AtTheMessage) {
        for (int i = 0; i < 20; ++i) runtime.Step(1);
        EXPECT_EQ(Scripts()->Get<int32_t>("messages"), 1);
        Scripts()->Get<engine::Callback<void()>>("leave")();
        StepInto("LoginUI");
    }
}

INSTANTIATE_TEST_SUITE_P(
    , WayIntoTheWorld,
    testing::Values(
        Trouble{"NothingWrong", InTheMap},
        Trouble{"NoLoginScene", AtTheProgramsDialog, Without("Scenes/LoginUI.scene")},
        Trouble{"NoRoleScene", AtTheMessage, Without("Scenes/RoleUI.scene")},
        Trouble{"NoLoadingScene", AtTheMessage, Without("Scenes/loadingscene.scene")},
        Trouble{"NoLoadingWindow", AtTheMessage,
                [](auto& files) { files["Scenes/loadingscene.scene"] = R"({"objects": []})"; }},
        Trouble{"NoMapScene", AtTheMessage, Script("t_map[1].res = 'nowhere'")},
        Trouble{"NoMapSceneAndNoMessage", BackAtTheLogin,
                Script("t_map[1].res = 'nowhere' Common.ShowTipSinginDlg = function() error('broken') end")},
        Trouble{"NoBodyForThePlayer", AtTheMessage, Without("Animation/player/zhanshi/zhanshi_M_1_pre.template")},
        Trouble{"NoMainPanel",
                AtTheMessage,
                {},
                [] {
                    MainPanelMgr::gotoPanel("UIMain");
                    CoreEntry::gLuaMgr()->DoString(
                        "t_MainPanelUI = {{panelName = 'UIMain', prefabPath = 'UI/Prefabs/Gone', type = 1}}");
                }},
        Trouble{"NoSceneInTheTable", AtTheMessage, Script("t_map[1].res = nil")},
        Trouble{"AWrongValueForTheEffects", InTheMap, Script("t_consts[10004] = {param = {}, val1 = 'soon'}")},
        Trouble{"ABrokenListenerOfTheEntry", InTheMap, {}, FailsAt(GE_SC_ENTER_SCENE)},
        Trouble{"ABrokenListenerBeforeTheLoad", InTheMap, {}, FailsAt(GE_BEFORE_LOADSCENE)},
        Trouble{"ABrokenListenerOfTheLoad", InTheMap, {}, FailsAt(GE_BEGIN_LOADSCENE)},
        Trouble{"ABrokenListenerInTheMap", InTheMap, {}, FailsAt(GE_AFTER_LOADSCENE)},
        Trouble{"AFullDisk",
                InTheMap,
                {},
                [] {
                    // Nothing can be written below a device.
                    engine::Shared<engine::Folders>().persistent = "/dev/full";
                    Account::Instance().Username = "anna";
                }},
        Trouble{"TimeStandsStill", InTheMap, {}, [] { engine::Runtime::Current().SetTimeScale(0); }},
        Trouble{"NowhereOnTheMap", InTheMap, {}, {}, std::numeric_limits<double>::quiet_NaN()},
        Trouble{"FarBesideTheMap", InTheMap, {}, {}, 1e30}),
    [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace QEND
