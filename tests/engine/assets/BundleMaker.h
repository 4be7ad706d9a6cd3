// Writes bundles from texts, and waits for what loads in the background.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "engine/assets/BundleFile.h"
#include "engine/object/Runtime.h"

namespace engine {

struct ContentText {
    std::string path, text;
    std::vector<std::string> uses = {};
};

inline std::string WriteBundle(const std::string& file, const std::vector<ContentText>& texts) {
    std::vector<BundleFile::Content> contents;
    for (const auto& [path, text, uses] : texts) {
        auto& content = contents.emplace_back();
        content.entry.path = path;
        content.entry.kind = path.ends_with(".template") ? "engine.Template"
                             : path.ends_with(".scene")  ? "engine.Scene"
                                                         : "engine.TextAsset";
        content.entry.uses = uses;
        content.bytes = text;
    }
    BundleFile::Write(file, contents);
    return file;
}

// Runs frames until `done`, for at most some seconds.
template <class F>
void StepUntil(Runtime& runtime, F&& done) {
    for (int i = 0; i < 5000 && !done(); ++i) {
        runtime.Step(0);
        if (!done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(done());
}

}  // namespace engine
