// The player's way through the sample world when the server doesn't answer, when parts of the content are missing, and
// when he changes maps again and again.
#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>
#include <map>
#include <set>

#include "actor/ActorMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "net/Send.h"
#include "net/msg/Login.h"
#include "net/msg/Player.h"
#include "net/msg/Team.h"
#include "sample/SampleGame.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MapMgr.h"
#include "server/Client.h"
#include "server/Maps.h"
#include "session/Account.h"
#include "session/NetLogicGame.h"
#include "ui/MyLoc.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

// If the server doesn't answer a request, though the connection stands, the player is told, and can ask once more.
TEST(GameSessions, SilentServerShowsMessageAndAllowsRetry) {
    SampleGame game;
    auto shows = [](const char* panel) { return MainPanelMgr::Instance()->IsShow(panel); };
    // Takes the server away before the tap, so the request stays without an answer, and gives it
    // back once the player has been told. The wait ends when the waiting dialog has gone and
    // either kind of message is up. A message box has to be tapped away, or it would stand before
    // the panel that is used next.
    auto meetsSilence = [&](const std::string& where, const char* panel, const char* button) {
        SCOPED_TRACE(where);
        game.serves = false;
        game.Tap(panel, button);
        EXPECT_TRUE(shows("UIWaitDialog"));
        game.Until("a message at " + where,
                   [&] { return !shows("UIWaitDialog") && (shows("UICommonTk") || shows("TipShowUI")); });
        game.serves = true;
        if (shows("UICommonTk")) game.Tap("UICommonTk", "Frame/Single");
    };
    game.Type("LoginPanel", "Frame/SignIn/Name", "anna");
    game.Tap("LoginPanel", "Frame/SignIn/Enter");
    meetsSilence("the login", "LoginPanel", "Frame/Account/Play");
    // This is the second try of the same button: the first one was lost in the silence.
    game.Tap("LoginPanel", "Frame/Account/Play");
    game.Tap("UIRoleSelect", "Frame/Create/Name");
    Tour::Instance().Type("Anna");
    game.Step();
    meetsSilence("the new role", "UIRoleSelect", "Frame/Create/Make");
    // The button to make the role isn't tapped again. The request sent during the silence is
    // answered now, and gives one role.
    game.Until("the late answer", [] { return Account::Instance().RoleNum() == 1; });
    meetsSilence("the way into the map", "UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    game.Until("the map", [&] { return shows("UIMain") && CoreEntry::gActorMgr()->MainPlayer; });
    CutSceneManager::Instance().SkipCutScene();
    game.Until("his welcome", [&] { return shows("TipShowUI"); });
    // The last check waits for this same panel. If the welcome were still up, that check would be
    // met at once and prove nothing.
    game.Until("its end", [&] { return !shows("TipShowUI"); });
    game.serves = false;
    CoreEntry::gLuaMgr()->DoString("require('Lua/Model/Activities').Enter(2)");
    game.Until("a message that nobody takes him there", [&] { return shows("TipShowUI"); });
}

TEST(GameSessions, NewRoleAppearsDespiteLostAnswer) {
    SampleGame game;
    game.Type("LoginPanel", "Frame/SignIn/Name", "anna");
    game.Tap("LoginPanel", "Frame/SignIn/Enter");
    game.Tap("LoginPanel", "Frame/Account/Play");
    game.Type("UIRoleSelect", "Frame/Create/Name", "Anna");
    // The delay holds the answer back while the server is stepped by hand until the role exists in
    // its world. Closing the line then loses the answer, and the client still counts no role.
    game.server->SetDelivery({.delay = 60});
    game.serves = false;
    game.Tap("UIRoleSelect", "Frame/Create/Make");
    while (game.world->accounts.at("anna").roles.empty()) game.server->Step(0);
    game.server->Clients().front()->Close("the line breaks");
    // Takes the delay off again before the client comes back, so that only the lost answer is
    // tested from here on.
    game.server->SetDelivery({});
    game.serves = true;
    EXPECT_EQ(Account::Instance().RoleNum(), 0);
    // The request to play also outlives a lost connection.
    game.Until("the role", [] { return Account::Instance().RoleNum() == 1; });
    game.serves = false;
    game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    game.server->Clients().front()->Close("the line breaks");
    game.serves = true;
    game.Until("the map", [] { return MainPanelMgr::Instance()->IsShow("UIMain"); });
}

// A player who goes to a map that is still being downloaded waits before it, and gets in.
TEST(GameSessions, TravelWaitsForMapDownload) {
    SampleGame game;
    game.world->testers = {"*"};  // he is still too young for that map
    // Has to be set before the player enters, or the package could arrive before he sets out.
    game.missing = "package_3";
    game.Enter("Anna", 2);
    auto updater = CVersionManager::Instance();
    // Without a package on its way there would be nothing to wait for, and the rest would say
    // nothing about waiting.
    ASSERT_TRUE(updater && updater->IsOnItsWay("Scenes/winterfield"));
    NetLogicGame::Instance().SendTeleportRequest(0, 1002, 30, 10);
    // Gives an empty text as long as there is no loading window or it has no tip, so it can be
    // asked in any frame.
    auto tip = [] {
        auto* screen = engine::Runtime::Current().FindComponent<LoadingWindowImpl>();
        return screen && screen->_tip ? screen->_tip->GetText() : "";
    };
    game.Until("a word about the map",
               [&] { return tip() == MyLoc::Format("UI.Map.Coming", updater->PackageProgress()); });
    // On a slow line a percent of a large package takes minutes.
    VersionProgressEvent* report = nullptr;
    // Keeps the event object itself, not a copy. The loop below writes the state of a slow
    // download into it.
    updater->OnVersionProgressEvent->Add([&](VersionProgressEvent* event) { report = event; });
    game.Until("a report", [&] { return report != nullptr; });
    report->dataLength = 1 << 30;
    // 400 steps of 0.25 make 100 seconds. Progress ends at 399 * 3000 = 1,197,000 of
    // 1,073,741,824, about a tenth of a percent, so the number on the screen doesn't move. The
    // journey has to bear that without giving up.
    for (int quarter = 0; quarter < 400; ++quarter) {
        report->state = EVersionState::PackageUpdating;
        report->curPro = quarter * 3000;
        game.Step(0.25);
    }
    // From here on the package can arrive. The tip must first change to the one for a map that is
    // present, and then the journey must end in that map.
    game.missing.clear();
    game.Until("what it says of a map that is here", [&] { return tip() == MyLoc::Get("UI.Loading"); });
    game.Until(
        "the winter field",
        [&] { return MapMgr::Instance().GetCurSceneID() == 1002 && MainPanelMgr::Instance()->IsShow("UIMain"); },
        60000);
}

// A map whose file was damaged or deleted on the device is downloaded again while the player waits.
TEST(GameSessions, DamagedMapIsDownloadedAgain) {
    SampleGame earlier;
    earlier.world->testers = {"*"};
    const std::string map = earlier.folder / "SubPackage/World_Bundles/scenes/winterfield.content";
    // The file can be damaged only when it is there, so the first game runs until its packages
    // have been downloaded.
    earlier.Until("the map's package", [] {
        auto updater = CVersionManager::Instance();
        return updater && updater->IsAllSubPackageDownloaded();
    });
    const std::string whole = engine::files::ReadText(map);
    std::string damaged = whole;
    // Flips one bit and keeps the length, so a look at the size of the file wouldn't find the
    // damage.
    damaged[damaged.size() - 2] ^= 1;  // behind its table
    engine::files::Write(map, damaged);

    // Begins after the damage is done, so this game meets the file as a new start would.
    SampleGame game(OnServerOf{earlier});
    game.Enter("Anna", 2);
    // Waits for the main panel as well as for the number of the map, so that the next journey
    // begins from a map the player has really reached.
    auto goTo = [&](int32_t id) {
        NetLogicGame::Instance().SendTeleportRequest(0, id, 30, 10);
        game.Until(
            "map " + std::to_string(id),
            [&] { return MapMgr::Instance().GetCurSceneID() == id && MainPanelMgr::Instance()->IsShow("UIMain"); },
            60000);
    };
    goTo(1002);
    // Compared as a plain truth, so a failure doesn't print the content of the whole file.
    EXPECT_TRUE(engine::files::ReadText(map) == whole);

    // He has to leave the map first: only a new journey there makes the game look for the deleted
    // file.
    goTo(1001);
    engine::files::Delete(map);
    goTo(1002);
    EXPECT_TRUE(engine::files::IsFile(map));
}

TEST(GameSessions, UnloadableMapReleasesPlayerAtNextLogin) {
    SampleGame game;
    game.missing = "package_3";
    game.Enter("Anna", 2);
    game.Until("the first map", [&] { return game.role->hasLoadedMap; });
    // Noted before he is moved, as the server must put him back here later.
    const int32_t firstMap = game.role->place.map;
    sample::Map& valley = *game.world->FindMap(1007);
    // Puts him there on the server's side without asking the client, which has no package for that
    // map.
    sample::Visit(*game.role, valley.data->start, valley);
    game.Until("the message", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); });
    // The server must have let him go while the message is still unread. If it waited for the tap,
    // he would stand in a map that he can't see.
    game.Until("his logout, before he has read it", [&] { return game.server->Clients().empty(); });
    game.Tap("UICommonTk", "Frame/Single");
    game.Tap("LoginPanel", "Frame/Account/Play");
    game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    game.Until("his way in", [&] { return game.role->hasLoadedMap; });
    // The package is missing to the end, so he can get in only because the server has taken him
    // back to a map he has.
    EXPECT_EQ(game.role->place.map, firstMap);
}

// A journey that has begun would close the message, and lead into a map without a connection.
TEST(GameSessions, UnknownMapEndsJourneyToEarlierMap) {
    SampleGame game;
    game.Enter("Anna", 2);
    sample::EnterMap(*game.world, *game.role, game.world->FindMap(1003)->data->start);
    // The second order must arrive after the first journey has begun, but before it has changed
    // the scene: the scene noted next is still the earlier one.
    game.Until("the journey", [] { return MapMgr::Instance().IsLeavingPreviousMap(); });
    const std::string village = game.runtime.ActiveScene();
    MsgData_sEnterScene unknown;
    unknown.MapID = 9999;
    // Sent straight to the client, since the world of the server has no part in this order.
    game.role->client->Send(NetMsgDef::S_ENTERSCENE, unknown);
    game.Until("the message", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); });
    // Gives a journey that wasn't stopped the time to change the scene or to close the message.
    // Without these frames both checks could pass too early.
    for (int frame = 0; frame < 90; ++frame) game.Step();
    EXPECT_EQ(game.runtime.ActiveScene(), village);
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UICommonTk"));
}

TEST(GameSessions, EscapeClosesFrontClosableDialog) {
    SampleGame game;
    game.Type("LoginPanel", "Frame/SignIn/Name", "anna");
    game.Tap("LoginPanel", "Frame/SignIn/Enter");
    game.Tap("LoginPanel", "Setting");
    auto panels = MainPanelMgr::Instance();
    // Press and release get a frame each, so the game sees one full stroke. One stroke may close
    // one dialog at most, and the checks after each call rely on that.
    auto escape = [&] {
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, true);
        game.Step();
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, false);
        game.Step();
    };
    // A message with one button offers no way to refuse, so the key must leave it open.
    CoreEntry::gLuaMgr()->DoString("Common.ShowTipSinginDlg('one way on', '')");
    escape();
    EXPECT_TRUE(panels->IsShow("UICommonTk"));
    // The answers set global values in Lua, which the test can read: the key has to count as a no,
    // not just close the window.
    CoreEntry::gLuaMgr()->DoString(
        "Common.ShowTipDlg('a question', '', function() yes = true end, function() no = true end)");
    escape();
    EXPECT_FALSE(panels->IsShow("UICommonTk"));
    EXPECT_TRUE(CoreEntry::gLuaMgr()->Globals()->Get<bool>("no"));
    // The settings lie behind the question, and must outlast the stroke that answered it. The next
    // one closes them, and the login panel stays.
    EXPECT_TRUE(panels->IsShow("UISetting"));
    escape();
    EXPECT_FALSE(panels->IsShow("UISetting"));
    EXPECT_TRUE(panels->IsShow("LoginPanel"));
}

TEST(GameSessions, BackKeyLeavesGameOnlyWithoutDialogs) {
    SampleGame game;
    game.Enter("anna", 1);
    engine::Shared<engine::Device>().platform = engine::Platform::Android;
    auto panels = MainPanelMgr::Instance();
    // Gives true while the player is still in a common map, which means that the key hasn't led
    // him out of the game.
    auto back = [&] {
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, true);
        game.Step();
        engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, false);
        game.Step();
        return MapMgr::Instance().CurMapType() == MapMgr::Map_Common;
    };
    auto invitation = EventParameter::Get();
    invitation->longParameter = 7;
    invitation->stringParameter = "Bert,Owls";
    CoreEntry::gEventMgr()->TriggerEvent(GE_GUILD_BE_INVITED, invitation);
    ASSERT_TRUE(panels->IsShow("UIAsk"));
    auto& team = TeamData::Instance();
    auto own = engine::New<MsgData_sDungeonTeamStatus>();
    // The list of the team holds his own state, found by his role's number, and is written
    // straight into the data without the server.
    own->RoleID = PlayerData::Instance().RoleID;
    team.RoleStatusList = {own};
    // One number serves as team and dungeon alike, so 0 stands for having neither.
    auto go = [&](int32_t dungeon) {
        team.TeamID = team.DungeonId = dungeon;
        CoreEntry::gEventMgr()->TriggerEvent(GE_TEAM_DUNGEON_UPDATE, EventParameter::Get());
    };
    // The question about the dungeon must stay up over the book, while the invitation to the guild
    // has to wait until the book is closed. The same panel shows both.
    go(1003);
    panels->ShowDialog("UIBook", false, 0);
    EXPECT_TRUE(panels->IsShow("UIAsk")) << "his mates wait for him";
    go(0);
    EXPECT_FALSE(panels->IsShow("UIAsk")) << "he reads";
    panels->HideDialog("UIBook", false);
    // The invitation was put off and not lost: it comes back when the book is closed.
    ASSERT_TRUE(panels->IsShow("UIAsk"));
    EXPECT_TRUE(back());
    EXPECT_FALSE(panels->IsShow("UIAsk")) << "no";
    // Before these two the key must not lead out of the game. Whether it closes them is left open,
    // so they are hidden by hand.
    for (const char* dialog : {"UIWaitDialog", "UIArenaSuccess"}) {
        panels->ShowDialog(dialog, false, 0);
        ASSERT_TRUE(panels->IsShow(dialog));
        EXPECT_TRUE(back()) << dialog;
        panels->HideDialog(dialog, false);
    }
    // No dialog is left now, so the same key leads to the login.
    back();
    game.Until("the login", [&] { return panels->IsShow("LoginPanel"); });
}

TEST(GameSessions, ScriptsCanQueryStageMonsters) {
    SampleGame game;
    game.world->testers = {"*"};
    game.Enter("Anna", 2);
    // Fetches a global Lua function as a call that returns a truth value. That is why the script's
    // last function returns true although it only acts.
    auto stage = [](const char* question) {
        return CoreEntry::gLuaMgr()->Globals()->Get<engine::Callback<bool()>>(question)();
    };
    CoreEntry::gLuaMgr()->DoString(R"(
        local stage = Native.QEND.CoreEntry.gGameMgr
        function AnyMonsters() return stage:HasMonsters() end
        function AllDead() return stage:IsMonsterAllDeath() end
        function AnyBoss() return stage:GetBossActorObject() ~= nil end
        function Fall() stage:PlayAllMonsterDeathAction() return true end)");
    EXPECT_FALSE(stage("AnyMonsters"));
    // Without any monsters all of them count as dead, so this answer alone doesn't mean that a
    // fight was won.
    EXPECT_TRUE(stage("AllDead"));
    EXPECT_FALSE(stage("AnyBoss"));
    NetLogicGame::Instance().SendTeleportRequest(0, 1004, 25, 8);
    game.Until("the boss", [&] { return stage("AnyBoss"); });
    EXPECT_TRUE(stage("AnyMonsters"));
    EXPECT_FALSE(stage("AllDead"));
    EXPECT_TRUE(stage("Fall"));
    EXPECT_TRUE(stage("AllDead"));
    // The fallen still count as monsters just after their death, so both answers are true at once.
    EXPECT_TRUE(stage("AnyMonsters"));
}

// The second number of that file is the resident size in pages. With pages of 4096 bytes, 50,000
// pages give 204,800,000 bytes. If the file can't be read, the result is 0.
int64_t MemoryInUse() {
    int64_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

// MAP_CHANGES=200 in the environment takes a longer walk.
TEST(GameSessions, MapChangesLeakNoObjectsOrMemory) {
    const char* wish = std::getenv("MAP_CHANGES");
    SampleGame game;
    game.world->testers = {"*"};
    game.Enter("Anna", 2);
    auto change = [&](int times) {
        for (int i = 0; i < times; ++i) {
            // Alternates between two maps, beginning with 1002, so that each step within a walk is
            // a real change.
            int32_t map = i % 2 ? 1003 : 1002;
            NetLogicGame::Instance().SendTeleportRequest(0, map, 30, 10);
            game.Until("map " + std::to_string(map), [&] {
                const auto& maps = MapMgr::Instance();
                // The number of the map alone comes too early. The next change waits until the
                // player and at least five monsters are there, so that a full map is taken down
                // each time.
                return maps.GetCurSceneID() == map && !maps.IsChangingMap() &&
                       MainPanelMgr::Instance()->IsShow("UIMain") && CoreEntry::gActorMgr()->MainPlayer &&
                       CoreEntry::gActorMgr()->GetAllMonsterActors().size() >= 5;
            });
            game.log.Take();
        }
    };
    // The objects are counted at the selection of roles, where nobody comes and goes. Pools and the lines of the chat
    // are left out, as their number varies.
    const std::set<std::string> vary = {"ObjectPoolRoot", "GameObjPool", "FlyTextRoot", "HPBarRoot", "uUIRoot(Clone)"};
    auto backAtTheRoles = [&] {
        Send<MsgData_cLeaveGame>();
        game.Until("the roles", [] { return MainPanelMgr::Instance()->IsShow("UIRoleSelect"); });
        // Gives objects that are on their way out the time to go before they are counted.
        for (int frame = 0; frame < 100; ++frame) game.Step();
        std::map<std::string, int> objects;
        for (engine::SceneObject* object : game.runtime.Objects()) {
            const std::string& root = object->Root().Name();
            if (!vary.contains(root)) ++objects[root + ": " + object->Name()];
        }
        return std::pair{objects, MemoryInUse()};
    };
    // A first walk visits both maps twice, so what is loaded once and then kept is already in the
    // numbers that serve for comparison.
    change(4);
    auto [objects, memory] = backAtTheRoles();
    game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    game.Until("the map", [] { return MainPanelMgr::Instance()->IsShow("UIMain"); });
    const int changes = wish ? std::atoi(wish) : 10;
    change(changes);
    auto [left, inUse] = backAtTheRoles();
    std::cout << changes << " map changes: " << (inUse - memory) / 1024 << " KB more\n";
    // A name that wasn't there before counts as 0 in the first map, so a new kind of object fails
    // too. Fewer objects are no failure.
    for (const auto& [name, count] : left) EXPECT_LE(count, objects[name]) << name;
#ifndef __SANITIZE_ADDRESS__  // that keeps for a while what is freed
    // The limit is 32 MB whatever the number of changes. Ten changes may leave about 3.2 MB each,
    // but 200 only about 164 KB each, so a longer walk finds smaller leaks.
    EXPECT_LE(inUse - memory, 32 << 20);
#endif
}

}  // namespace
}  // namespace QEND
