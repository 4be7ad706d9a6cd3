// Content made of texts in memory, with everything that its readers complain about.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"

namespace engine {

class ContentFiles {
public:
    std::string& operator[](const std::string& path) { return files_[path]; }

    // Returns the asset, or null if it can't be read. Problems then says why.
    Ptr<Asset> Read(const std::string& path) {
        auto file = files_.find(path);
        if (file == files_.end()) return nullptr;
        AssetSource source{.path = path,
                           .bytes = file->second,
                           .loadByPath = [this](std::string_view other) { return Read(std::string(other)); },
                           .onProblem = [this](const std::string& problem) { problems_.push_back(problem); }};
        try {
            return Shared<AssetReaders>().Read(source);
        } catch (const std::exception& failure) {
            problems_.push_back(path + ": " + failure.what());
            return nullptr;
        }
    }
    template <class T>
    Ptr<T> Read(const std::string& path) {
        return Read(path).template As<T>();
    }

    std::vector<std::string> TakeProblems() { return std::exchange(problems_, {}); }

private:
    std::map<std::string, std::string> files_;
    std::vector<std::string> problems_;
};

}  // namespace engine
