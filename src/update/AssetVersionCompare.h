// Finds the bundles of a server that have to be fetched.
#pragma once

#include <functional>
#include <optional>
#include <stop_token>
#include <string>

#include "engine/assets/Manifest.h"
#include "engine/task/Task.h"
#include "engine/type/Callback.h"
#include "res/ABFileMgr.h"

namespace Bundle {

class AssetUpdateMgr;

// If `success` is false, the server's lists could not be had, and `newVersionMD5` has the reason. It is empty if the
// server sent something else than a manifest, and after a success.
using CompareBundleVersionCallBack =
    engine::Callback<void(bool success, const ABConfigs& dataConfig, const std::string& newVersionMD5)>;

// The comparison itself, for any thread.
struct CompareThread {
    // the lists of the server, of the downloaded bundles, and of the package
    ABConfigs remoteConfigs, localConfigs, streamConfigs;
    engine::Ptr<engine::Manifest> manifest;
    // Returns whether the bundle of a row is really there: only then the row counts.
    std::function<bool(const AssetBundleConfig& row)> isDownloaded;

    // The bundles that have to be fetched. Each is there once, behind those that it needs, and in no later group than
    // the bundles that need it. Only a bundle with an outdated copy on this device may keep a later group.
    ABConfigs updateABConfigs;
    // The state of each row in remoteConfigs.
    std::vector<ABFileState> states;

    // Throws when it is stopped.
    void DoCompare(const std::stop_token& stop = {});
};

class AssetVersionCompare : public engine::Record {
public:
    static void Describe(engine::Type<AssetVersionCompare>& type);
    // Starts a comparison. An earlier one that has not ended yet is given up.
    void BeginCompare(AssetUpdateMgr& parent, CompareBundleVersionCallBack callBack);

private:
    engine::Task m_comparison;
};

// Deletes the downloaded and unpacked bundles that the server no longer lists, in the background. Their rows stay.
struct AssetCleaner {
    static void Describe(engine::Type<AssetCleaner>& type);
    static void StartClean(const ABConfigs& remoteConfig, const ABConfigs& localConfig, const ABConfigs& streamConfig);
};

}  // namespace Bundle
