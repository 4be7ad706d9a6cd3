// A game whose content is packed in a temporary folder: the bundles and manifests that the packer would make of the
// texts.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/BundleMaker.h"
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
    using Text = engine::ContentText;

    PackedContent() {
        engine::Shared<engine::Folders>().packaged = folder.Path();
        engine::Shared<engine::Folders>().applicationData = folder.Path();
    }

    // The extension is cut before the name is made, so assets that differ only in their extension
    // share a bundle: "Animation/bear.template" belongs to "animation/bear.content".
    static std::string BundleOf(const std::string& path) {
        return engine::BundleNameOf(path.substr(0, path.size() - engine::Extension(path).size()));
    }
    std::string BundleFilePath(const std::string& bundle) const {
        return folder / (std::string(engine::ManifestThatLists(bundle)) + "/" + bundle);
    }
    static void Write(const std::string& file, const std::vector<Text>& texts) { engine::WriteBundle(file, texts); }

    // Packs these texts, and starts the load module.
    void Pack(const std::vector<Text>& texts) {
        std::map<std::string, std::vector<Text>> bundles;
        std::map<std::string_view, engine::Manifest::Bundles> manifests;
        // The lookup creates an empty entry, so that a manifest which lists no bundles is still
        // written.
        for (std::string_view name : engine::Manifests) manifests[name];
        for (const Text& text : texts) {
            std::string bundle = BundleOf(text.path);
            bundles[bundle].push_back(text);
            // Taking this reference also lists a bundle that needs no others.
            auto& needs = manifests[engine::ManifestThatLists(bundle)][bundle];
            for (const std::string& other : text.uses) {
                std::string need = BundleOf(other);
                // Assets of one bundle may use each other, and several may use the same other
                // bundle. A bundle therefore never lists itself, and lists each need once.
                if (need != bundle && !engine::Contains(needs, need)) needs.push_back(need);
            }
        }
        for (const auto& [bundle, content] : bundles) Write(BundleFilePath(bundle), content);
        for (const auto& [name, content] : manifests) {
            // A manifest's file has the same name as its folder.
            std::string file = std::string(name) + "/" + std::string(name);
            Write(folder / file, {{"manifest.manifest", engine::Manifest(content).ToText()}});
        }
        Start();
    }
    // Pack() calls this last, when bundles and manifests are on disk. The log is emptied at the
    // end, so Problems() leaves out what was logged during the start.
    void Start() {
        loads = CoreEntry::CoreRootObj()->AddComponent<LoadModule>();
        loads->Init(nullptr);
        log.Take();
    }

    // Returns the errors and warnings since the last call.
    std::vector<std::string> Problems() {
        std::vector<std::string> problems;
        // The first character of a line is its level: 'L' marks plain messages, and anything else
        // counts as a problem. Take() empties the log, so each problem is returned once.
        for (std::string& line : log.Take()) {
            if (line[0] != 'L') problems.push_back(std::move(line));
        }
        return problems;
    }

    template <class F>
    void StepUntil(F&& done) {
        engine::StepUntil(runtime, done, 0.001);
    }
    void Play(double seconds, double step = 0.05) {
        // The end lies half a step early, so that rounding can't add or drop a step: one second in
        // steps of 0.05 makes 20 steps.
        for (double end = runtime.Time().time + seconds - step / 2; runtime.Time().time < end;) runtime.Step(step);
    }

    // Members are destroyed in reverse order, so the folder outlives the runtime, and the log is
    // there before the runtime is made and after it has gone.
    engine::TempFolder folder;
    LogLines log;
    engine::Runtime runtime;
    engine::Ref<LoadModule> loads;
    LoadedBundleCtrl& bundles = LoadedBundleCtrl::Instance();
};

}  // namespace QEND
