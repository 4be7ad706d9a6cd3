// Opens the bundles of the second updater, together with those they depend on. Each comes from the folder of downloads
// or from the package, whichever copy is current. A bundle that nobody has used for five minutes is closed, unless an
// open bundle depends on it.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/assets/Manifest.h"
#include "engine/task/Task.h"
#include "engine/type/Callback.h"

namespace Bundle {

class AssetBundleData : public engine::Record {
public:
    static void Describe(engine::Type<AssetBundleData>& type);
    explicit AssetBundleData(std::string abPath);

    void UpdateUsedTime();
    // Closes the bundle's file. Assets that were loaded from it stay.
    void Release();

    std::string mPath;
    engine::Ptr<engine::Bundle> mAssetBundle;
    double mLastUsedTime = 0;
    std::vector<std::string> mDependABs;
};

// Both get null when the bundle can't be opened.
using ABDependDelegate = engine::Callback<void(engine::Ptr<AssetBundleData> data)>;
using AssetBundleAsyncDelegate = engine::Callback<void(bool isBundle, engine::Ptr<engine::Bundle> assetbundle)>;

class ABDependsLoad : public engine::Record {
public:
    static void Describe(engine::Type<ABDependsLoad>& type);
    ABDependsLoad();

    // Reads the lists of bundles again. Call it after an update.
    void UpdateABManifest();

    // Returns the open bundle; opens it if it is on this device, else returns null.
    engine::Ptr<engine::Bundle> GetAssetBundle(const std::string& bundlePath);
    // Opens a bundle and all that it depends on. Returns null when one of them isn't on this device.
    engine::Ptr<AssetBundleData> LoadAssetBundle(const std::string& bundlePath);
    // Downloads what is missing, then calls back. Start it as a task of a component.
    engine::Task GetAssetBundleAsync(std::string bundlePath, AssetBundleAsyncDelegate callback);
    engine::Task LoadAssetBundleAsync(std::string bundlePath, ABDependDelegate callback);

    // Marks a bundle, and all that it depends on, as used now.
    void UpdateUsedTime(const std::string& bundleName);
    // Closes a bundle, unless an open one depends on it.
    void ReleaseAssetBundle(const std::string& bundleName);
    void ReleaseAllAssetBundle();
    // Returns whether the bundle is neither downloaded nor packaged.
    bool NeedDownload(const std::string& bundlePath) const;
    // Starts to close unused bundles every minute, as long as the game runs.
    void StartReleasingIdleBundles();

private:
    static constexpr double releaseTime = 60, maxStayTime = 300;  // seconds

    // The manifest of one build, and the names of its bundles.
    struct Build {
        engine::Ptr<engine::Manifest> manifest;
        std::unordered_set<std::string> names;
    };

    // Returns the build whose manifest lies in a folder, or an empty one.
    static Build ReadBuild(const std::string& folder);
    // Returns the manifest that lists the bundle, or null.
    engine::Ptr<engine::Manifest> FindManifest(const std::string& bundlePath) const;
    engine::Ptr<AssetBundleData> FindOrOpenBundle(const std::string& name);
    bool IsNeededByOpenBundle(const std::string& name) const;
    engine::Task KeepReleasingIdleBundles();

    Build m_downloaded, m_packaged;
    std::unordered_map<std::string, engine::Ptr<AssetBundleData>> abLoadDict;
};

}  // namespace Bundle
