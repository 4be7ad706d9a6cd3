// Opens the bundles that the second updater knows, together with those they depend on: from the folder of downloads or
// from what came with the package, whichever is current. What nobody has used for five minutes is closed, but nothing
// that an open bundle depends on.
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
    // What was taken out of the bundle stays.
    void Release();

    std::string mPath;
    engine::Ptr<engine::Bundle> mAssetBundle;
    double mLastUsedTime = 0;
    std::vector<std::string> mDependABs;
};

// Both are called with none when the bundle cannot be had.
using ABDependDelegate = engine::Callback<void(engine::Ptr<AssetBundleData> data)>;
using AssetBundleAsyncDelegate = engine::Callback<void(bool isBundle, engine::Ptr<engine::Bundle> assetbundle)>;

class ABDependsLoad : public engine::Record {
public:
    static void Describe(engine::Type<ABDependsLoad>& type);
    ABDependsLoad();

    // After an update.
    void UpdateABManifest();

    // Only what lies on this device.
    engine::Ptr<engine::Bundle> GetAssetBundle(const std::string& bundlePath);
    engine::Ptr<AssetBundleData> LoadAssetBundle(const std::string& bundlePath);
    // What is missing is fetched first. To be started on a component.
    engine::Task GetAssetBundleAsync(std::string bundlePath, AssetBundleAsyncDelegate callback);
    engine::Task LoadAssetBundleAsync(std::string bundlePath, ABDependDelegate callback);

    void UpdateUsedTime(const std::string& bundleName);
    // One that others need stays.
    void ReleaseAssetBundle(const std::string& bundleName);
    void ReleaseAllAssetBundle();
    // Whether it is on this device neither downloaded nor packaged.
    bool NeedDownload(const std::string& bundlePath) const;
    // For as long as the game runs.
    void StartReleasing();

private:
    static constexpr double releaseTime = 60, maxStayTime = 300;  // seconds

    // The list of a build, with the names in it.
    struct Build {
        void Read(const std::string& folder);
        engine::Ptr<engine::Manifest> manifest;
        std::unordered_set<std::string> names;
    };

    const Build* BuildOf(const std::string& bundlePath) const;
    engine::Ptr<AssetBundleData> Open(const std::string& name);
    bool IsNeeded(const std::string& name) const;
    engine::Task ReleaseIdle();

    Build m_downloaded, m_packaged;
    std::unordered_map<std::string, engine::Ptr<AssetBundleData>> abLoadDict;
};

}  // namespace Bundle
