// A game with packed content in a folder of its own: the bundles and manifests that the packer would make of the texts.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <set>
#include <thread>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/BundleNames.h"
#include "engine/assets/Manifest.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "res/LoadModule.h"
#include "res/LoadedBundleCtrl.h"

namespace QEND {

class PackedContent : public testing::Test {
protected:
    struct Text {
        std::string path, text;
        std::vector<std::string> uses = {};
    };

    PackedContent() {
        engine::Shared<engine::Folders>().packaged = folder.Path();
        engine::Shared<engine::Folders>().applicationData = folder.Path();
    }

    static std::string BundleOf(const std::string& path) {
        return engine::BundleOf(path.substr(0, path.size() - engine::Extension(path).size()));
    }
    std::string FileOf(const std::string& bundle) const {
        return folder / (std::string(engine::ManifestOf(bundle)) + "/" + bundle);
    }
    static std::string KindOf(const std::string& path) {
        static const std::map<std::string_view, std::string> kinds = {{".template", "engine.Template"},
                                                                      {".scene", "engine.Scene"},
                                                                      {".manifest", "engine.Manifest"},
                                                                      {".shader", "engine.Shader"},
                                                                      {".material", "engine.Material"}};
        return engine::Lookup(kinds, engine::Extension(path), "engine.TextAsset");
    }
    static void Write(const std::string& file, const std::vector<Text>& texts) {
        engine::files::CreateFolder(file.substr(0, file.rfind('/')));
        std::vector<engine::BundleFile::Content> contents;
        for (const auto& [path, text, uses] : texts) {
            auto& content = contents.emplace_back();
            content.entry.path = path;
            content.entry.kind = KindOf(path);
            content.entry.uses = uses;
            content.bytes = text;
        }
        engine::BundleFile::Write(file, contents);
    }

    // Also starts the load module.
    void Pack(const std::vector<Text>& texts) {
        std::map<std::string, std::vector<Text>> bundles;
        std::map<std::string_view, engine::Manifest::Bundles> manifests;
        for (std::string_view name : engine::Manifests) manifests[name];
        for (const Text& text : texts) {
            std::string bundle = BundleOf(text.path);
            bundles[bundle].push_back(text);
            auto& needs = manifests[engine::ManifestOf(bundle)][bundle];
            for (const std::string& other : text.uses) {
                std::string need = BundleOf(other);
                if (need != bundle && !engine::Contains(needs, need)) needs.push_back(need);
            }
        }
        for (const auto& [bundle, content] : bundles) Write(FileOf(bundle), content);
        for (const auto& [name, content] : manifests) {
            std::string file = std::string(name) + "/" + std::string(name);
            Write(folder / file, {{"manifest.manifest", engine::Manifest(content).Write()}});
        }
        Start();
    }
    void Start() {
        loads = CoreEntry::CoreRootObj()->AddComponent<LoadModule>();
        loads->Init(nullptr);
        log.Take();
    }

    // The errors and warnings since the last call.
    std::vector<std::string> Problems() {
        std::vector<std::string> problems;
        for (std::string& line : log.Take()) {
            if (line[0] != 'L') problems.push_back(std::move(line));
        }
        return problems;
    }

    template <class F>
    void StepUntil(F&& done) {
        for (int i = 0; i < 5000 && !done(); ++i) {
            runtime.Step(0.001);
            if (!done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(done());
    }

    engine::TempFolder folder;
    LogLines log;
    engine::Runtime runtime;
    engine::Ref<LoadModule> loads;
    LoadedBundleCtrl& bundles = LoadedBundleCtrl::Instance();
};

}  // namespace QEND
