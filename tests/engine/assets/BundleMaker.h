// Writes bundles from texts, and waits for what loads in the background.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/assets/AssetPath.h"
#include "engine/assets/BundleFile.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"

namespace engine {

// A text asset to be packed. Its path decides its kind by the extension, and uses names the assets
// that its own text refers to.
struct ContentText {
    std::string path, text;
    std::vector<std::string> uses = {};
};

inline std::string WriteBundle(const std::string& file, const std::vector<ContentText>& texts) {
    // An extension that is not in the table makes a text asset, so "a.lua" and "a.txt" both become
    // engine.TextAsset.
    static const std::map<std::string_view, std::string> kinds = {{".template", "engine.Template"},
                                                                  {".scene", "engine.Scene"},
                                                                  {".manifest", "engine.Manifest"},
                                                                  {".shader", "engine.Shader"},
                                                                  {".material", "engine.Material"}};
    std::vector<BundleFile::Content> contents;
    for (const auto& [path, text, uses] : texts) {
        auto& content = contents.emplace_back();
        content.entry.path = path;
        content.entry.kind = Lookup(kinds, Extension(path), "engine.TextAsset");
        content.entry.dependencies = uses;
        content.bytes = text;
    }
    // The folder is whatever stands before the last slash, so the file name must contain one.
    // Without it the whole name would be taken for the folder.
    files::CreateFolder(file.substr(0, file.rfind('/')));
    BundleFile::Write(file, contents);
    return file;
}

// Runs frames of so many seconds until `done` returns true; fails after 5000 frames.
template <class F>
void StepUntil(Runtime& runtime, F&& done, double frame = 0) {
    // The condition is tested before the first frame, so one that already holds costs no step. The
    // pause gives background threads time to work even when the frames are of zero seconds.
    for (int i = 0; i < 5000 && !done(); ++i) {
        runtime.Step(frame);
        if (!done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(done());
}

}  // namespace engine
