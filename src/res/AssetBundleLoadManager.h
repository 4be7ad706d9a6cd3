// Assets out of the bundles that the second updater fetches, by their path: "UI/News/Harvest" as a texture lies in the
// bundle "assets/resources/ui/news/harvest.texture". All other assets of the game come from LoadModule.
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

    // Everything is built into the program, and nothing is updated.
    static bool IsTestMode();
    // Without it an update fetches nothing.
    static bool& IsUsingNewAssetBundle();

    // After an update: reads the manifests anew and closes all bundles.
    void UpdateBundleConfigData();
    void ReleaseAllAssetBundle();

    // What no bundle has is looked for among the built-in resources, but for scenes.
    engine::Ptr<engine::Asset> Load(const std::string& resPath, const engine::TypeInfo& resType, bool isScene = false);
    template <class T>
    engine::Ptr<T> Load(const std::string& resPath, bool isScene = false) {
        return Load(resPath, engine::TypeOf<T>(), isScene).template As<T>();
    }
    // Fetches the bundle first when it is missing. To be started on a component.
    engine::Task LoadAsync(std::string resPath, const engine::TypeInfo& resType, bool isScene,
                           ResourceAsyncDelegate callback);

    // Where an asset lies; the second one tells the end of that name.
    static std::string BundleName(const std::string& resPath, const engine::TypeInfo& type, bool isScene);
    static std::string GetAssetBundleName(const engine::TypeInfo& type);

private:
    engine::Ptr<ABDependsLoad> mABDependsLoader = engine::New<ABDependsLoad>();
};

}  // namespace Bundle
