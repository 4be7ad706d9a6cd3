// The whole game with its sample content, beside the sample server in one program: for what only shows when all of it
// plays together.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "LogLines.h"
#include "PackedSample.h"
#include "Threads.h"
#include "core/CoreEntry.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/RealSeconds.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Format.h"
#include "scene/CutSceneManager.h"
#include "server/GameServer.h"
#include "start/Tour.h"
#include "types.h"
#include "ui/MainPanelMgr.h"
#include "web/WebSite.h"

namespace QEND {

class SampleGame;

// Names the game whose server another game joins: `SampleGame later(OnServerOf{game});`.
struct OnServerOf {
    SampleGame& host;
};

class SampleGame {
public:
    // `changes` is a script that may change the tables as the server reads them.
    explicit SampleGame(const std::string& changes = "") {
        AddGameTypes(runtime.Types());
        CopyPackedSample(folder.Path());
        site.emplace("sample/web/data", folder / packer::PackagesFolder);
        const std::string tables = folder / "server/Lua/Config";
        std::filesystem::create_directories(tables);
        std::filesystem::create_directories(folder / "server/Data");
        std::filesystem::copy("sample/content/Lua/Config", tables);
        std::filesystem::copy("sample/content/Data/skill", folder / "server/Data/skill");
        engine::files::Write(tables + "/Tables.lua", engine::files::ReadText(tables + "/Tables.lua") + changes);
        world = std::make_unique<sample::World>(folder / "server");
        world->LoadWalkGrids(folder.Path());
        server = std::make_unique<sample::GameServer>(*world, *PacketUtil::FromSetting(packetKey));
        web = std::make_unique<sample::HttpServer>(
            server->Loop(), "127.0.0.1", 0, [this](const sample::HttpRequest& request) {
                const bool isServed = missing.empty() || request.path.find(missing) == request.path.npos;
                return isServed ? site->Answer(request, address) : sample::HttpReply{.status = 503};
            });
        address = "http://127.0.0.1:" + std::to_string(web->Port());
        engine::files::Write(folder / "ConfigData/ClientSettingCfg.csv",
                             engine::Format("PacketKey={0}\nGameServerHost=127.0.0.1\nGameServerPort={1}\n"
                                            "Domain={2}\nRootUrl={2}/\nResUpdateCdnUrl={2}/\nResUpdateHostUrl={2}/\n",
                                            packetKey, server->Port(), address));
        LoadFirstScene(folder.Path());
    }
    // Joins the server of another game, which has to outlive this one. `Step` of any of these games moves the server
    // and all of them on.
    explicit SampleGame(OnServerOf other) : host_(other.host) {
        AddGameTypes(runtime.Types());
        LoadFirstScene(host_.folder.Path());
        host_.others_.push_back(this);
    }
    ~SampleGame() {
        std::erase(host_.others_, this);
        engine::Runtime::Scope scope(runtime);
        runtime.Quit();
        runtime.Step(0);
    }

    void Step(double seconds = 1.0 / 30) {
        if (host_.serves && host_.server) host_.server->Step(seconds);
        host_.runtime.Step(seconds);
        for (SampleGame* other : host_.others_) other->runtime.Step(seconds);
        engine::SkipRealTime(seconds);
        if (!hurries) LetOthersRun();
    }
    // Runs the games until `isDone` returns true. Throws after `maxFrames` frames.
    template <class F>
    void Until(const std::string& what, F&& isDone, int maxFrames = 6000) {
        for (int frame = 0; !isDone(); ++frame) {
            if (frame == maxFrames) ThrowWithLog(what + " has not come about");
            Step();
            std::this_thread::sleep_for(std::chrono::microseconds(200));  // transfers pause by themselves
        }
    }

    void Tap(const std::string& panel, const std::string& path) {
        Until(path, [&] {
            engine::Runtime::Scope scope(runtime);
            auto panels = MainPanelMgr::Instance();
            if (!panels || !panels->IsShow(panel)) return false;
            engine::Transform* part = panels->GetPanel(panel)->GetTransform().FindChild(path);
            return part && Tour::Instance().Tap(&part->Owner()).empty();
        });
        for (int frame = 0; frame < 3; ++frame) Step();
    }
    void Type(const std::string& panel, const std::string& path, const std::string& text) {
        Tap(panel, path);
        Tour::Instance().Type(std::string(40, '\b') + text + "\n");
        Step();
    }
    // Lets a player get up who has fallen. After two defeats in an automatic fight he lies there until he is touched.
    void GetUp() {
        Tap("UICommonTk", "Frame/Single");
        Until("his revival", [this] { return !role->dead; });
    }
    // Goes from the start of the program into the first map, as a new player of this job.
    void Enter(const std::string& name, int job) {
        Type("LoginPanel", "Frame/SignIn/Name", name);
        Tap("LoginPanel", "Frame/SignIn/Enter");
        Tap("LoginPanel", "Frame/Account/Play");
        Type("UIRoleSelect", "Frame/Create/Name", name);
        Tap("UIRoleSelect", "Frame/Create/Jobs/Content/" + std::to_string(job));
        Tap("UIRoleSelect", "Frame/Create/Make");
        Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
        Until("the map", [&] { return MainPanelMgr::Instance()->IsShow("UIMain"); });
        if (!watchesStories) CutSceneManager::Instance().SkipCutScene();
        role = &host_.world->accounts.at(name).roles.front();
    }

    const std::string packetKey = "0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8";
    engine::TempFolder folder;
    LogLines log;
    engine::StoppedClock clock;
    engine::Runtime runtime;
    std::optional<sample::WebSite> site;
    std::string address;
    std::unique_ptr<sample::World> world;
    std::unique_ptr<sample::GameServer> server;
    std::unique_ptr<sample::HttpServer> web;
    bool watchesStories = false;   // true: Enter doesn't skip the film at the beginning
    std::string missing;           // the web site refuses addresses with this text
    bool serves = true;            // false: connections stand, but nobody answers
    bool hurries = false;          // true: frames don't wait for the threads that load and send
    sample::Role* role = nullptr;  // the player's, in the server's world

private:
    // Throws the reason, with the errors in the game's log.
    [[noreturn]] void ThrowWithLog(std::string reason) {
        for (const std::string& line : log.TakeErrors()) {
            if (reason.find(line) == reason.npos) reason += "\n" + line;
        }
        throw std::runtime_error(reason);
    }
    void LoadFirstScene(const std::string& packed) {
        auto& folders = runtime.Shared<engine::Folders>();
        folders.packaged = folders.applicationData = packed;
        folders.persistent = folder.Path();
        if (!runtime.Shared<engine::Scenes>().Load("Start")) throw std::runtime_error("there is no first scene");
    }

    SampleGame& host_ = *this;
    std::vector<SampleGame*> others_;
};

}  // namespace QEND
