// Which bundles the second updater knows, and where the current copy of each lies.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/type/Type.h"

namespace Bundle {

// A row of a bundle list.
struct AssetBundleConfig : engine::Record {
    static void Describe(engine::Type<AssetBundleConfig>& type);

    std::string ABName;        // rows of different lists are matched by it
    std::string RelativePath;  // "/" and the bundle's name
    std::string MD5Value;      // of the unpacked bundle
    int64_t FileSize = 0;
    int32_t Build = 0;  // 0 is needed before the game starts, the others come later, one group after the other
};
using ABConfigs = std::vector<engine::Ptr<AssetBundleConfig>>;

enum class ABFileState : int32_t {
    NONE = 0,        // to be fetched
    STREAMEXIT = 1,  // came with the package
    DOWNLOADED = 2
};

class ABFileMgr : public engine::Record {
public:
    static void Describe(engine::Type<ABFileMgr>& type);
    static ABFileMgr& Instance();

    // A bundle that is known already is replaced.
    void AddABFile(engine::Ptr<AssetBundleConfig> config, ABFileState state);
    // Both know a bundle by its relative path; one that was not added has no state to change.
    void SetABFileState(const std::string& abRelative, ABFileState state);
    ABFileState GetABFileState(const std::string& abRelative) const;
    engine::Ptr<AssetBundleConfig> GetABConfig(const std::string& abRelative) const;
    // This very bundle, not the one that another list has at its place.
    bool IsDownloaded(const AssetBundleConfig& row) const;
    void SetAllState(ABFileState state);

private:
    struct Known {
        engine::Ptr<AssetBundleConfig> config;
        ABFileState state = ABFileState::NONE;
    };
    std::unordered_map<std::string, Known> m_bundles;
};

}  // namespace Bundle
