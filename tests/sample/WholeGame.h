// The sample world as a player has it: the real content and the real server in one program, with time at the test's
// word. The test touches what the player would touch.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"
#include "packer/Packer.h"
#include "server/GameServer.h"
#include "server/SharedSettings.h"
#include "start/Tour.h"
#include "types.h"
#include "ui/MainPanelMgr.h"
#include "web/WebSite.h"

// Packs the content into a temporary folder, starts a game server and a web server on local ports,
// and runs the client against them in the same program. Time passes only where a test takes steps:
// StepUntil moves server and client by turns until a condition holds, and Tap and Type build on it
// to touch the panels. The methods for the way into a map must be called in their order, since
// each one needs the panel that the one before leads to.
class WholeGame : public testing::Test {
protected:
    WholeGame() {
        QEND::AddGameTypes(runtime.Types());
        auto& folders = runtime.Shared<engine::Folders>();
        folders.persistent = folder / "data";
        folders.cache = folder / "cache";
        folders.packaged = folders.applicationData = folder / "packed";
        EXPECT_THAT(packer::Pack("sample/content", folders.packaged, &QEND::AddGameTypes).errors, testing::IsEmpty());
        // The settings file is written into ConfigData, so that folder must exist before the
        // settings are made.
        for (const std::string& made : {folders.persistent, folders.cache, folders.packaged + "/ConfigData"})
            std::filesystem::create_directories(made);
        sample::SharedSettings settings(folders.packaged + "/ConfigData/ClientSettingCfg.csv");
        server = std::make_unique<sample::GameServer>(world, settings.Key());
        // Port 0 lets the system choose a free port, so the address is known only afterwards. The
        // lambda reads the member at each request and thus sees the value set below. The web
        // server shares the game server's loop.
        web = std::make_unique<sample::HttpServer>(
            server->Loop(), "127.0.0.1", 0,
            [this](const sample::HttpRequest& request) { return site.Answer(request, address); });
        address = "http://127.0.0.1:" + std::to_string(web->Port());
        settings.Set("Domain", address);
        settings.Set("ResUpdateCdnUrl", address + "/content/");
        settings.Set("ResUpdateHostUrl", address + "/content/");
        settings.Publish("127.0.0.1", server->Port());
        // Comes last, when the addresses and ports of both servers are in the settings.
        EXPECT_TRUE(runtime.Shared<engine::Scenes>().Load("Start"));
    }

    // Takes the steps of both until `done` is true.
    template <class F>
    void StepUntil(const std::string& what, F&& done, double step = 0.05) {
        // The limit is 60 seconds of real time, while `step` is time in the game. A round sleeps 1
        // ms, so 1200 rounds of 0.05 can pass a game minute in little more than a second. When the
        // limit is reached only StepUntil ends; its caller goes on.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end) << what << "\n" << testing::PrintToString(log.Take());
            if (serves) server->Step(step);
            runtime.Step(step);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    static bool Shows(const std::string& panel) { return QEND::CoreEntry::gMainPanelMgr()->IsShow(panel); }
    // Gives null while the panel is hidden or has no such part, so the result can be used directly
    // only when both are known to be there.
    static engine::SceneObject* Part(const std::string& panel, const std::string& path) {
        if (!Shows(panel)) return nullptr;
        engine::Transform* part = QEND::CoreEntry::gMainPanelMgr()->GetPanel(panel)->GetTransform().FindChild(path);
        return part ? &part->Owner() : nullptr;
    }
    void Tap(const std::string& panel, const std::string& path) {
        std::string obstacle;
        // Looks the part up anew in each round and tries until nothing is in the way, so callers
        // need not wait for a panel first.
        StepUntil(panel + " " + path, [&] {
            obstacle = QEND::Tour::Instance().Tap(Part(panel, path));
            return obstacle.empty();
        });
        // Only the client moves here, so the server has not yet worked on what the touch sent.
        runtime.Step(0.05);
    }
    void Type(const std::string& panel, const std::string& path, const std::string& text) {
        // The text is given without a target, so the field has to be touched first.
        Tap(panel, path);
        runtime.Step(0.05);
        QEND::Tour::Instance().Type(text);
        runtime.Step(0.05);
    }

    // The steps of the way into a map, each up to the touch that asks the server for the next one.
    void UpToTheLogin() {
        Type("LoginPanel", "Frame/SignIn/Name", "anna");
        Tap("LoginPanel", "Frame/SignIn/Enter");
    }
    void Login() { Tap("LoginPanel", "Frame/Account/Play"); }
    void UpToANewRole() {
        Type("UIRoleSelect", "Frame/Create/Name", "Anna");
        Tap("UIRoleSelect", "Frame/Create/Jobs/Content/2");
    }
    void MakeRole() { Tap("UIRoleSelect", "Frame/Create/Make"); }
    void EnterGame() { Tap("UIRoleSelect", "Frame/Roles/Play"); }

    // Members go in reverse order: the web server before the game server whose loop it uses, and
    // the folder after everything that may have files in it.
    engine::TempFolder folder;
    LogLines log;
    engine::Runtime runtime;
    // These paths are relative, so the tests must run in the folder that contains `sample`.
    sample::World world{"sample/server/data"};
    sample::WebSite site{"sample/web/data"};
    std::string address;
    std::unique_ptr<sample::GameServer> server;
    std::unique_ptr<sample::HttpServer> web;
    bool serves = true;  // false: what is connected stays so, and nobody answers
};
