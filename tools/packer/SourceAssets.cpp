/*
 * Loads the assets of a folder together with those they use, fills in the kinds and dependencies
 * of their records and collects errors. Load hands the reader two callbacks: one fetches other
 * assets through LoadDependency, which calls Load again, the other turns problems into errors.
 * LoadDependency leaves in failureReason_ why a search gave nothing, and the callback for problems
 * takes it from there. The stack reading_ serves to find files that use each other in a circle.
 */
#include "packer/SourceAssets.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "packer/WalkGrid.h"

namespace packer {

using engine::Asset;
using engine::Ptr;

bool SourceAssets::HintIfUnknownKind(const std::string& path) {
    const bool isStray = !engine::Shared<engine::AssetReaders>().CanRead(path);
    if (isStray) result_.hints.push_back(path + ": the game has no use for this kind of file");
    return isStray;
}

Ptr<Asset> SourceAssets::Load(const std::string& path) {
    if (auto known = loaded_.find(path); known != loaded_.end()) return known->second;
    // This stays null when reading fails, so a broken file is read and reported once.
    loaded_[path] = nullptr;
    FileRecord& file = files_.at(path);
    file.dependencies.clear();
    file.kind.clear();
    reading_.push_back(path);
    try {
        std::vector<uint8_t> bytes = engine::files::ReadBytes(folder_ + "/" + path);
        engine::AssetSource source{.path = path, .bytes = {reinterpret_cast<const char*>(bytes.data()), bytes.size()}};
        source.loadByPath = [&](std::string_view other) { return LoadDependency(std::string(other), file); };
        source.onProblem = [&](const std::string& problem) {
            // The reason is taken out at once, so that it explains this problem and not the next
            // one as well. An empty reason means that the needed file has told its own error.
            auto reason = std::exchange(failureReason_, std::nullopt);
            const bool isPicture = problem.ends_with(" is no Sprite");
            if (!reason)
                result_.errors.push_back(
                    problem + (isPicture ? "; write a picture of an atlas, such as UI/Common.atlas:Cross" : ""));
            else if (!reason->empty())
                source.Report(*reason);
        };
        Ptr<Asset> asset = engine::Shared<engine::AssetReaders>().Read(source);
        file.kind = asset->RuntimeType()->Name();
        loaded_[path] = asset;
    } catch (const std::exception& failure) {
        // A walk grid is made of its scene, whose mistakes are reported there.
        if (!path.ends_with(walkGridExtension) || !IsAffectedByError(path))
            result_.errors.push_back(path + ": " + failure.what());
    }
    reading_.pop_back();
    return loaded_[path];
}

bool SourceAssets::IsAffectedByError(const std::string& path) const {
    std::vector<std::string> needed{path};
    // The list grows while it is walked, so this goes by index. Files that are in it already are
    // not added again, which ends circles.
    for (size_t i = 0; i < needed.size(); ++i) {
        const std::string place = needed[i] + ": ";
        if (std::ranges::any_of(result_.errors, [&](const std::string& error) { return error.starts_with(place); }))
            return true;
        for (const std::string& other : files_.at(needed[i]).dependencies) {
            if (!engine::Contains(needed, other)) needed.push_back(other);
        }
    }
    return false;
}

Ptr<Asset> SourceAssets::LoadDependency(const std::string& path, FileRecord& referrer) {
    if (!files_.contains(path)) {
        // Capitals may not matter on this machine, but they do on others.
        for (const auto& [known, file] : files_) {
            if (!engine::EqualIgnoringCase(known, path)) continue;
            failureReason_ = "there is no " + path + ": it is written " + known;
        }
        return nullptr;
    }
    // Noted before loading, so that IsAffectedByError can follow the way to a file that fails.
    if (!engine::Contains(referrer.dependencies, path)) referrer.dependencies.push_back(path);
    // When A uses B and B asks for A, reading_ holds A and B: A is there but not last, so B is
    // told that A uses it.
    if (engine::Contains(reading_, path)) {
        failureReason_ =
            path == reading_.back() ? "a file can't use itself" : path + " uses this file, so this file can't use it";
        return nullptr;
    }
    Ptr<Asset> asset = Load(path);
    if (!asset) failureReason_ = "";
    return asset;
}

}  // namespace packer
