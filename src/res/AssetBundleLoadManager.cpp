/*
 * Turns an asset's path and type into a bundle name, gets that bundle from the loader it owns, and
 * picks the asset out of it by name. In test mode bundles are skipped and built-in resources are
 * read instead. Otherwise those resources are the fallback for an asset that is not a scene and
 * whose bundle can't be had. Load answers at once, while LoadAsync first awaits the bundle and
 * then follows the same steps.
 */
#include "res/AssetBundleLoadManager.h"

#include <optional>

#include "core/Log.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Texture.h"
#include "engine/scene/Template.h"
#include "engine/text/Text.h"
#include "res/ResSetting.h"
#include "ui/AtlasSpriteManager.h"

namespace Bundle {
namespace {

struct Modes {
    // Empty until IsTestMode first asks the settings. The answer is then kept, so a later change
    // of the setting has no effect.
    std::optional<bool> test;
    bool usingBundles = true;
};

// Objects are stored as templates: whoever asks for a SceneObject gets its template.
const engine::TypeInfo& StoredType(const engine::TypeInfo& type) {
    // Types are compared by address here and in GetAssetBundleName, which relies on a single
    // TypeInfo object per type.
    return &type == &engine::TypeOf<engine::SceneObject>() ? engine::TypeOf<engine::Template>() : type;
}

engine::Ptr<engine::Asset> LoadBuiltIn(const std::string& resPath, const engine::TypeInfo& type) {
    return engine::Shared<engine::Assets>().LoadResource(resPath, StoredType(type));
}

// Returns the first asset whose name contains the last part of the path.
engine::Ptr<engine::Asset> LoadFromBundle(engine::Bundle& bundle, const std::string& resPath,
                                          const engine::TypeInfo& type) {
    // The result is null although the bundle is open, so LoadAsync calls back with true and a null
    // asset for a scene.
    if (bundle.HoldsScene()) return nullptr;
    // For "UI/News/Harvest" the search is for "harvest", and the full name containing it replaces
    // it. If no name matches, "harvest" itself goes to the bundle.
    std::string assetName = engine::LowerCase(engine::FileName(resPath));
    for (const std::string& name : bundle.AssetNames()) {
        if (name.find(assetName) == name.npos) continue;
        assetName = name;
        break;
    }
    return bundle.Load(assetName, StoredType(type));
}

}  // namespace

void AssetBundleLoadManager::Describe(engine::Type<AssetBundleLoadManager>& type) {
    using Self = AssetBundleLoadManager;
    using Load = engine::Ptr<engine::Asset> (Self::*)(const std::string&, const engine::TypeInfo&, bool);
    type.StaticProperties<&Self::Instance, &Self::IsTestMode>()
        .StaticField<&Self::IsUsingNewAssetBundle>("IsUsingNewAssetBundle")
        .Methods<&Self::UpdateBundleConfigData, &Self::ReleaseAllAssetBundle>()
        .Method("Load", static_cast<Load>(&Self::Load))
        .Defaults(false)
        .Methods<&Self::LoadAsync>()
        .Statics<&Self::GetAssetBundleName>();
}

AssetBundleLoadManager& AssetBundleLoadManager::Instance() {
    struct Slot {
        engine::Ptr<AssetBundleLoadManager> manager;
    };
    auto& manager = engine::Shared<Slot>().manager;
    // The slot starts out empty, so the release of idle bundles is started once, together with the
    // manager's creation.
    if (!manager) {
        manager = engine::New<AssetBundleLoadManager>();
        manager->mABDependsLoader->StartReleasingIdleBundles();
    }
    return *manager;
}

bool AssetBundleLoadManager::IsTestMode() {
    auto& test = engine::Shared<Modes>().test;
    if (!test) test = QEND::ResSetting::Instance().GetBoolValue("IsTestMode");
    return *test;
}

bool& AssetBundleLoadManager::IsUsingNewAssetBundle() { return engine::Shared<Modes>().usingBundles; }

void AssetBundleLoadManager::UpdateBundleConfigData() {
    mABDependsLoader->UpdateABManifest();
    ReleaseAllAssetBundle();
}

void AssetBundleLoadManager::ReleaseAllAssetBundle() {
    QEND::AtlasSpriteManager::Instance().ClearCache();
    mABDependsLoader->ReleaseAllAssetBundle();
}

std::string AssetBundleLoadManager::MakeBundleName(const std::string& resPath, const engine::TypeInfo& type,
                                                   bool isScene) {
    const std::string path = engine::LowerCase(resPath);
    // For a scene the type plays no part: "Maps/Farm" becomes "assets/maps/farm.scene", without
    // the "resources/" folder that other assets get.
    return isScene ? "assets/" + path + ".scene" : "assets/resources/" + path + GetAssetBundleName(type);
}

std::string AssetBundleLoadManager::GetAssetBundleName(const engine::TypeInfo& type) {
    // StoredType maps SceneObject to Template, so asking for either type leads to the same bundle.
    // The types below must match exactly; one derived from Texture would get ".asset".
    if (&StoredType(type) == &engine::TypeOf<engine::Template>())
        return '.' + engine::LowerCase(engine::TypeOf<engine::SceneObject>().ShortName());
    if (&type == &engine::TypeOf<engine::TextAsset>()) return ".text";
    if (&type == &engine::TypeOf<engine::Texture>()) return ".texture";
    if (&type == &engine::TypeOf<engine::AudioClip>()) return ".sound";
    return ".asset";
}

engine::Ptr<engine::Asset> AssetBundleLoadManager::Load(const std::string& resPath, const engine::TypeInfo& resType,
                                                        bool isScene) {
    if (IsTestMode()) return LoadBuiltIn(resPath, resType);
    auto bundle = mABDependsLoader->GetAssetBundle(MakeBundleName(resPath, resType, isScene));
    if (bundle) return LoadFromBundle(*bundle, resPath, resType);
    return isScene ? nullptr : LoadBuiltIn(resPath, resType);
}

engine::Task AssetBundleLoadManager::LoadAsync(std::string resPath, const engine::TypeInfo& resType, bool isScene,
                                               ResourceAsyncDelegate callback) {
    // The callback runs once on each path through this task, and its flag is true only when a
    // bundle was found.
    if (IsTestMode()) co_return callback(false, LoadBuiltIn(resPath, resType));
    const std::string name = MakeBundleName(resPath, resType, isScene);
    QEND::log::Info("AssetBundleLoadManager.LoadAsync " + name);
    // This task only gets the bundle ready, hence the null callback. The bundle is then fetched by
    // name, and if it is still not there, the built-in resources are tried.
    engine::Task load = mABDependsLoader->GetAssetBundleAsync(name, nullptr);
    co_await load;
    auto bundle = mABDependsLoader->GetAssetBundle(name);
    if (bundle) co_return callback(true, LoadFromBundle(*bundle, resPath, resType));
    callback(false, isScene ? nullptr : LoadBuiltIn(resPath, resType));
}

}  // namespace Bundle
