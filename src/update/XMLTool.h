// The files that list bundles, with the digest of each: what a server offers, what came with the package and what was
// downloaded. For any thread. Reading throws when it is stopped: some lists are long.
#pragma once

#include <optional>
#include <stop_token>
#include <string>

#include "res/ABFileMgr.h"

namespace Bundle {

class XMLTool {
public:
    static void Describe(engine::Type<XMLTool>& type);

    static constexpr int32_t Groups = 1000;  // each is announced, also an empty one

    // Whether a list can have this row.
    static bool IsSound(const AssetBundleConfig& row);
    // An empty list, with its folder, where there is no file.
    static void CreateXMLRoot(const std::string& filePath);
    // What a server publishes. Throws ParseError for what is no list.
    static ABConfigs ReadABConfig(const std::string& filePath, const std::stop_token& stop = {});
    // A file that is no list is replaced by an empty one, and so is a missing one, unless the list came with the
    // package: then there is none. Throws where no list can be made, and for a row without its numbers. A row whose
    // path leads elsewhere, or that is in no sensible group, is left out.
    static std::optional<ABConfigs> LoadAllABConfig(const std::string& filePath, bool isStreamPath,
                                                    const std::stop_token& stop = {});
    // The rows take the place of those with their names and go last. False when the file cannot be written: the old one
    // stays then.
    static bool SaveABConfig(const std::string& filePath, const ABConfigs& list);
};

}  // namespace Bundle
