// Lists the bundles of the second updater, and where the current copy of each is.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/type/Type.h"

namespace Bundle {

// A row of a bundle list.
struct AssetBundleConfig : engine::Record {
    static void Describe(engine::Type<AssetBundleConfig>& type);

    std::string ABName;        // the key by which rows of different lists are compared
    std::string RelativePath;  // "/" and the bundle's name
    std::string MD5Value;      // of the unpacked bundle
    int64_t FileSize = 0;
    int32_t Build = 0;  // 0: needed before the game starts; all others come later, one group after the other
};
using ABConfigs = std::vector<engine::Ptr<AssetBundleConfig>>;

enum class ABFileState : int32_t {
    NONE = 0,        // not on this device: has to be downloaded
    STREAMEXIT = 1,  // came with the package
    DOWNLOADED = 2
};

class ABFileMgr : public engine::Record {
public:
    static void Describe(engine::Type<ABFileMgr>& type);
    static ABFileMgr& Instance();

    // Adds a bundle, or replaces it if it is known.
    void AddABFile(engine::Ptr<AssetBundleConfig> config, ABFileState state);
    // Sets the state of a bundle by its relative path. Does nothing for an unknown bundle.
    void SetABFileState(const std::string& abRelative, ABFileState state);
    // Returns NONE for an unknown bundle.
    ABFileState GetABFileState(const std::string& abRelative) const;
    // Returns null for an unknown bundle.
    engine::Ptr<AssetBundleConfig> GetABConfig(const std::string& abRelative) const;
    // Returns whether this bundle is downloaded, with the MD5 of the row: another list may have another version of it.
    bool IsDownloaded(const AssetBundleConfig& row) const;
    void SetAllState(ABFileState state);

private:
    struct KnownBundle {
        engine::Ptr<AssetBundleConfig> config;
        ABFileState state = ABFileState::NONE;
    };
    std::unordered_map<std::string, KnownBundle> m_bundles;
};

}  // namespace Bundle
