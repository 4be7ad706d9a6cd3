// Loads assets from the bundles of the second updater, by their paths: the texture "UI/News/Harvest" is in the bundle
// "assets/resources/ui/news/harvest.texture". All other assets of the game come from LoadModule.
#pragma once

#include <string>

#include "engine/assets/AssetReader.h"
#include "res/ABDependsLoad.h"

namespace Bundle {

// `isBunlde` is false when the asset was built into the program.
using ResourceAsyncDelegate = engine::Callback<void(bool isBunlde, engine::Ptr<engine::Asset> o)>;

class AssetBundleLoadManager : public engine::Record {
public:
    static void Describe(engine::Type<AssetBundleLoadManager>& type);
    static AssetBundleLoadManager& Instance();

    // Returns whether all these assets are built into the program, so that nothing is updated.
    static bool IsTestMode();
    // While this is false, an update downloads nothing.
    static bool& IsUsingNewAssetBundle();

    // Reads the lists of bundles again, and closes all bundles. Call it after an update.
    void UpdateBundleConfigData();
    void ReleaseAllAssetBundle();

    // Returns an asset. One that is in no bundle is taken from the program's built-in resources, but not a scene. Null
    // when it can't be found.
    engine::Ptr<engine::Asset> Load(const std::string& resPath, const engine::TypeInfo& resType, bool isScene = false);
    template <class T>
    engine::Ptr<T> Load(const std::string& resPath, bool isScene = false) {
        return Load(resPath, engine::TypeOf<T>(), isScene).template As<T>();
    }
    // Calls back with the asset, or with null. Downloads the bundle first when it is missing. Start it as a task of a
    // component.
    engine::Task LoadAsync(std::string resPath, const engine::TypeInfo& resType, bool isScene,
                           ResourceAsyncDelegate callback);

    // Returns the name of the bundle for an asset, whether or not there is one.
    static std::string MakeBundleName(const std::string& resPath, const engine::TypeInfo& type, bool isScene);
    // Returns the extension of bundles with assets of this type.
    static std::string GetAssetBundleName(const engine::TypeInfo& type);

private:
    engine::Ptr<ABDependsLoad> mABDependsLoader = engine::New<ABDependsLoad>();
};

}  // namespace Bundle
