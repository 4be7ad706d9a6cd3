// Reads and writes the files that list bundles, with the digest of each: the bundles of a server, of the package, or
// the downloaded ones. For any thread. Reading throws when it is stopped: some lists are long.
#pragma once

#include <optional>
#include <stop_token>
#include <string>

#include "res/ABFileMgr.h"

namespace Bundle {

class XMLTool {
public:
    static void Describe(engine::Type<XMLTool>& type);

    // groups of bundles have numbers below this: the updater raises events for each up to the highest, also for empty
    // ones
    static constexpr int32_t GroupLimit = 1000;

    // Returns whether a list can have this row.
    static bool IsValidRow(const AssetBundleConfig& row);
    // Makes an empty list, with its folder, if there is no file.
    static void CreateXMLRoot(const std::string& filePath);
    // Reads a list that a server publishes. Throws ParseError for a file that is no list.
    static ABConfigs ReadABConfig(const std::string& filePath, const std::stop_token& stop = {});
    // Reads a list on this device. A file that is no list is replaced by an empty one, and a missing one is made,
    // unless the list came with the package: then the function returns nothing. Throws if no list can be made, and for
    // a row without its numbers. Leaves out a row whose path leads elsewhere, or whose group makes no sense.
    static std::optional<ABConfigs> LoadAllABConfig(const std::string& filePath, bool isStreamPath,
                                                    const std::stop_token& stop = {});
    // Adds rows at the end of a list, in place of those with the same names. Returns false if the file can't be
    // written: the old one stays then.
    static bool SaveABConfig(const std::string& filePath, const ABConfigs& list);
};

}  // namespace Bundle
