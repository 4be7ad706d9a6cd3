// Loads assets from a folder of readable files, as the game would load them from bundles, and collects what is wrong.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "packer/PackRecord.h"
#include "packer/Packer.h"

namespace packer {

class SourceAssets {
public:
    // `files` are the known files by their paths below `folder`; their kinds and uses are filled in as they are read.
    SourceAssets(std::string folder, std::map<std::string, FileRecord>& files, PackResult& result)
        : folder_(std::move(folder)), files_(files), result_(result) {}

    // Returns null when the file is missing or cannot be read.
    engine::Ptr<engine::Asset> Load(const std::string& path);
    // Returns whether no asset can be made of such a file. Then a hint tells it.
    bool HintIfUnknownKind(const std::string& path);
    size_t CountReadFiles() const { return loaded_.size(); }

private:
    engine::Ptr<engine::Asset> LoadDependency(const std::string& path, FileRecord& referrer);
    // Returns whether an error has named this file, or one that it needs.
    bool IsAffectedByError(const std::string& path) const;

    std::string folder_;
    std::map<std::string, FileRecord>& files_;
    PackResult& result_;
    std::map<std::string, engine::Ptr<engine::Asset>> loaded_;  // null for broken files and those being read
    std::vector<std::string> reading_;
    // The problem that is reported in place of "there is no ..." when the last search has failed although the file is
    // there; empty when an error has told it already.
    std::optional<std::string> failureReason_;
};

}  // namespace packer
