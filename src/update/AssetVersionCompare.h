// Finds out what has to be fetched of the bundles that a server offers.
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

// Without success the server's lists could not be had, and `newVersionMD5` holds the reason. It is empty after a
// success, and when the server sent something else than a manifest.
using CompareBundleVersionCallBack =
    engine::Callback<void(bool success, const ABConfigs& dataConfig, const std::string& newVersionMD5)>;

// The comparison itself; any thread.
struct CompareThread {
    ABConfigs remoteConfigs, localConfigs, streamConfigs;  // of the server, the downloaded ones, those of the package
    engine::Ptr<engine::Manifest> manifest;
    // A row counts only while its bundle is there.
    std::function<bool(const AssetBundleConfig& row)> isDownloaded;

    // What has to be fetched: each bundle once, behind those it needs, and in no later group than who needs it. Only
    // one with an outdated copy here may keep a later group of its own.
    ABConfigs updateABConfigs;
    // Of each remote row.
    std::vector<ABFileState> states;

    // Throws when it is stopped.
    void DoCompare(const std::stop_token& stop = {});
};

class AssetVersionCompare : public engine::Record {
public:
    static void Describe(engine::Type<AssetVersionCompare>& type);
    // An earlier comparison that has not ended yet is given up.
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
