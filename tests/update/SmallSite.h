// A game with folders of its own and a web site that serves a map of pages.
#pragma once

#include <event2/event.h>
#include <gmock/gmock.h>

#include <chrono>
#include <map>
#include <memory>
#include <thread>

#include "LogLines.h"
#include "Threads.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleFile.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "types.h"
#include "web/HttpServer.h"

namespace QEND {

// Runs the game and the web site until `done` returns true. Returns false after 60 real seconds.
template <class F>
bool StepUntil(event_base* loop, engine::Runtime& runtime, F&& done) {
    for (auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60); !done();) {
        if (std::chrono::steady_clock::now() > end) return false;
        event_base_loop(loop, EVLOOP_NONBLOCK);
        runtime.Step(0.05);
        std::this_thread::sleep_for(std::chrono::microseconds(100));
        LetOthersRun();  // the transfers need real time
    }
    return true;
}

// Returns the folders of a game on this device.
inline engine::Folders FoldersOn(const engine::TempFolder& device) {
    return {.applicationData = device / "packed",
            .packaged = device / "packed",
            .persistent = device / "player",
            .cache = device / "cache"};
}

class SmallSite : public testing::Test {
protected:
    SmallSite() { Start(); }
    ~SmallSite() override { runtime.reset(); }

    // Starts the program anew on the same device.
    void Start() {
        runtime.reset();
        runtime = std::make_unique<engine::Runtime>();
        AddGameTypes(runtime->Types());
        engine::Shared<engine::Folders>() = FoldersOn(device);
        for (const char* folder : {"packed/ConfigData", "player", "cache"})
            engine::files::CreateFolder(device / folder);
        // The scene with which the game would begin.
        engine::BundleFile::Write(
            device / ("packed/" + std::string(engine::Assets::ResourcesFile)),
            {{{.path = "Resources/Init.scene", .kind = "engine.Scene"}, R"({"objects": [{"name": "Game"}]})"}});
        engine::files::Write(device / "packed/ConfigData/ClientSettingCfg.csv",
                             "RootUrl=" + address + "/\nresversion=7\nversion=1.5\n");
    }

    template <class F>
    void Until(F&& done) {
        ASSERT_TRUE(StepUntil(loop.get(), *runtime, done)) << testing::PrintToString(log.Take());
    }

    engine::TempFolder device;
    LogLines log;
    std::unique_ptr<event_base, void (*)(event_base*)> loop{event_base_new(), event_base_free};
    std::map<std::string, sample::HttpReply> pages;  // by their path
    std::vector<std::string> asked;
    sample::HttpServer server{loop.get(), "127.0.0.1", 0, [this](const sample::HttpRequest& request) {
                                  asked.push_back(request.path);
                                  auto page = pages.find(request.path);
                                  return page == pages.end() ? sample::HttpReply{.status = 404} : page->second;
                              }};
    const std::string address = "http://127.0.0.1:" + std::to_string(server.Port());
    std::unique_ptr<engine::Runtime> runtime;
};

}  // namespace QEND
