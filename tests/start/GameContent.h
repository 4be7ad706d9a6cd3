// A game that runs on a small content folder of its own, packed as players get it.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "LogLines.h"
#include "Threads.h"
#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "packer/Packer.h"
#include "res/LoadModule.h"
#include "scene/MapMgr.h"
#include "types.h"
#include "ui/MyLocalizeMgr.h"

namespace QEND {

// Builds a small game from a map of paths and texts, packs it into a temporary folder and runs it
// step by step. The constructor enters the least content that a start needs; a derived class or
// test may change files until Start writes and packs them. After that the game moves only when a
// test steps the runtime, usually through StepInto, which waits for a scene by name.
class GameContent : public testing::Test {
protected:
    GameContent() {
        AddGameTypes(runtime.Types());
        // The paths can be set before anything is there, since Pack fills the folder later.
        engine::Shared<engine::Folders>().packaged = folder / "packed";
        engine::Shared<engine::Folders>().applicationData = folder / "packed";
        files["Resources/Init.scene"] = Scene("InitGame");
        files["Resources/LoginOut.scene"] = Scene("LoginOut");
        // Taken from the sample content by a relative path, so the tests have to run from the
        // folder that holds sample.
        for (std::string file : {"StartFailure.template", "Start.atlas", "Panels.png"})
            files["Resources/UI/" + file] = engine::files::ReadText("sample/content/Resources/UI/" + file);
        // Progress names its target by the path of children, so "Bar/Fill" must match the names
        // nested below.
        files["UI/Prefabs/Start/FirstRes/UIInit.template"] =
            R"({"rect": {}, "components": [{"class": "UIInitGame", "Progress": "Bar/Fill"}],
                "children": [{"name": "Bar", "rect": {}, "children": [{"name": "Fill", "rect": {}}]}]})";
        for (const char* scene : {"RoleUI", "LoginUI"}) files["Scenes/" + std::string(scene) + ".scene"] = Scene("");
        files["Lua/main.lua"] = "function InitGame() return true end function GetInitProgress() return 0 end";
    }

    // Scene("InitGame") gives one object, Stage, with a component of that class; an empty name
    // gives a scene without objects. The name goes into the JSON unescaped.
    static std::string Scene(const std::string& component) {
        if (component.empty()) return R"({"objects": []})";
        return R"({"objects": [{"name": "Stage", "components": [{"class": ")" + component + R"("}]}]})";
    }

    void Pack() {
        for (const auto& [path, text] : files) {
            std::string file = folder / ("content/" + path);
            // The keys contain folders, such as Resources/UI/Start.atlas, and these must exist
            // before the file is written.
            std::filesystem::create_directories(std::filesystem::path(file).parent_path());
            engine::files::Write(file, text);
        }
        // The packer gets the same types as the runtime, so both know the same components.
        const auto result = packer::Pack(folder / "content", folder / "packed", &AddGameTypes);
        ASSERT_THAT(result.errors, testing::IsEmpty());
        // Hints fail the test too, but unlike errors they don't end Pack early.
        EXPECT_THAT(result.hints, testing::IsEmpty());
    }
    void Start() {
        Pack();
        BeginGame();
    }
    // Starts the game as the updater does: the content is ready, and the start-up scene comes next.
    static void BeginGame() {
        CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>()->Init(nullptr);
        ClientSetting::Instance().ReLoadClientSettingData();
        MyLocalizeMgr::InitLocalize();
        MapMgr::Instance().EnterInitScene();
    }

    template <class F>
    void StepUntil(F&& done, double step = 0.02) {
        // The condition comes first, so one that already holds costs no step. With the default of
        // 0.02 the limit is 60 seconds of game time.
        for (int i = 0; i < 3000 && !done(); ++i) {
            runtime.Step(step);
            LetOthersRun();  // so that no step of the start takes long for the game
        }
        // done is asked once more after the loop, so it must bear repeated calls.
        ASSERT_TRUE(done()) << "still in " << runtime.ActiveScene() << "\n" << testing::PrintToString(log.Take());
    }
    void StepInto(const std::string& scene) {
        StepUntil([&] { return runtime.ActiveScene() == scene; });
    }

    static engine::Ptr<engine::ScriptTable> Scripts() { return CoreEntry::gLuaMgr()->Globals(); }
    static void Run(const std::string& source) { CoreEntry::gLuaMgr()->DoString(source); }

    // Members are destroyed in reverse order: the runtime goes before the log and the folder, so
    // its last lines still have a place and its files still exist while it shuts down.
    engine::TempFolder folder;
    LogLines log;
    engine::Runtime runtime;
    std::map<std::string, std::string> files;  // what the content folder holds, by path
};

}  // namespace QEND
