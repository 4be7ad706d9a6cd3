// The part of LoadModule that loads assets by their paths.
#include <memory>

#include "core/AppConst.h"
#include "core/Log.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/render/Material.h"
#include "engine/scene/Template.h"
#include "engine/ui/Font.h"
#include "res/AssetLoader.h"
#include "res/LoadModule.h"
#include "res/LoadedBundle.h"
#include "res/LoaderPool.h"

namespace QEND {
namespace {

// Shaders share one bundle, so this is their path and the shader's name is the asset's name.
const char* ShaderBundle = "shaders";

// An asset is looked up in its bundle by the last part of the path: "ui/login/panel" gives
// "panel".
std::string AssetNameOf(const std::string& path) { return std::string(engine::FileName(path)); }

}  // namespace

template <class T>
engine::Ptr<T> LoadModule::LoadAssetNow(const std::string& path, const std::string& name, AssetType assetType,
                                        bool isOptional) {
    // The callback writes to this local variable by reference. That works because the load isn't
    // asynchronous, so the callback runs before LoadAssetFromBundle returns. If nothing was found,
    // `found` stays empty and the result is null.
    engine::Value found;
    auto keepAsset = [&](const engine::Value& asset) { found = asset; };
    LoadAssetFromBundle(path, name, engine::TypeOf<T>(), keepAsset, false, assetType, isOptional);
    return engine::FromValue<engine::Ptr<T>>(found);
}

template <class T>
void LoadModule::LoadAssetInBackground(const std::string& path, const std::string& name, AssetType assetType,
                                       LoadedCallback onLoaded) {
    LoadAssetFromBundle(path, name, engine::TypeOf<T>(), std::move(onLoaded), true, assetType);
}

engine::Ptr<engine::Template> LoadModule::LoadPrefab(const std::string& strPath) {
    // The asset type matters when bundles are off, where it selects the file extension. In a
    // bundle the name and the C++ type find the asset.
    return LoadAssetNow<engine::Template>(strPath, AssetNameOf(strPath), AssetType::Template);
}
void LoadModule::LoadPrefabAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadAssetInBackground<engine::Template>(strPath, AssetNameOf(strPath), AssetType::Template, std::move(onLoaded));
}

engine::Ptr<engine::TextAsset> LoadModule::LoadTextAsset(const std::string& strPath, AssetType assetType,
                                                         bool isOptional) {
    // For an optional file, a missing asset isn't logged as an error; the result is null either
    // way.
    return LoadAssetNow<engine::TextAsset>(strPath, AssetNameOf(strPath), assetType, isOptional);
}
void LoadModule::LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded) {
    LoadAssetInBackground<engine::TextAsset>(strPath, AssetNameOf(strPath), assetType, std::move(onLoaded));
}

engine::Ptr<engine::Material> LoadModule::LoadMaterial(const std::string& strPath) {
    return LoadAssetNow<engine::Material>(strPath, AssetNameOf(strPath), AssetType::Mat);
}
void LoadModule::LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadAssetInBackground<engine::Material>(strPath, AssetNameOf(strPath), AssetType::Mat, std::move(onLoaded));
}

engine::Ptr<engine::Shader> LoadModule::LoadShader(const std::string& shaderName) {
    return LoadAssetNow<engine::Shader>(ShaderBundle, shaderName, AssetType::Shader);
}
void LoadModule::LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded) {
    LoadAssetInBackground<engine::Shader>(ShaderBundle, shaderName, AssetType::Shader, std::move(onLoaded));
}

engine::Ptr<engine::AudioClip> LoadModule::LoadAudio(const std::string& strPath, AssetType assetType) {
    return LoadAssetNow<engine::AudioClip>(strPath, AssetNameOf(strPath), assetType);
}
void LoadModule::LoadAudioAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded) {
    LoadAssetInBackground<engine::AudioClip>(strPath, AssetNameOf(strPath), assetType, std::move(onLoaded));
}

engine::Ptr<engine::Font> LoadModule::LoadFont(const std::string& strPath) {
    return LoadAssetNow<engine::Font>(strPath, AssetNameOf(strPath), AssetType::Font);
}

engine::Ptr<engine::Texture> LoadModule::LoadTexture(const std::string& strPath) {
    return LoadAssetNow<engine::Texture>(strPath, AssetNameOf(strPath), AssetType::Texture);
}

// Works in two steps: LoadAssetBundle delivers the bundle to onBundleLoaded, which then loads the
// asset from it. An empty path, a missing bundle or a missing asset reaches onLoaded as an empty
// value, so callers must check what they get.
void LoadModule::LoadAssetFromBundle(const std::string& path, const std::string& assetName,
                                     const engine::TypeInfo& type, LoadedCallback onLoaded, bool async,
                                     AssetType assetType, bool isOptional) {
    if (path.empty() || assetName.empty()) {
        log::Warning("资源路径不能为空---");
        if (onLoaded) onLoaded({});
        return;
    }
    // Without bundles the asset is a loose file. `async` is dropped here, so even the Async
    // methods load at once in this mode; assetName and isOptional aren't used.
    if (!AppConst::UseAssetBundle) return LoadAsset(path, std::move(onLoaded), type, false, assetType);
    log::Info("LoadAssetFromBundle, bundle:{0}, asset:{1}", path, assetName);

    // Holds copies of the strings, since it may run frames later, when the caller's are gone.
    auto finish = [path, assetName, onLoaded, isOptional](const engine::Value& asset) {
        if (asset.IsNone() && !isOptional && !MayBeMissing(path))
            log::Error("LoadAssetFromBundle, path:{0},name:{1}, asset is null", path, assetName);
        if (onLoaded) onLoaded(asset);
    };
    // The type is kept as a pointer, so its description must outlive the load. Its address also
    // serves below to recognise templates.
    auto onBundleLoaded = [this, assetName, kind = &type, onLoaded, finish, async](const engine::Value& data) {
        auto bundle = engine::FromValue<engine::Ptr<LoadedBundle>>(data);
        if (!bundle) {
            // The reason has been logged.
            if (onLoaded) onLoaded({});
            return;
        }
        // The request for the bundle has added a reference. One per bundle is kept until Clear(),
        // so repeated loads don't pile them up.
        TakeOverReference(*bundle);
        // Holding `bundle` here keeps it alive until an asset that loads in the background has
        // arrived.
        auto onAssetLoaded = [bundle, finish, kind](const engine::Value& asset) {
            // Closes the bundle's file if all its assets are in memory now.
            if (kind == &engine::TypeOf<engine::Template>()) bundle->UnloadSelf();
            finish(asset);
        };
        if (async)
            StartTask(bundle->LoadAssetAsync(assetName, *kind, onAssetLoaded));
        else
            onAssetLoaded(engine::ToValue(bundle->LoadAsset(assetName, *kind)));
    };
    // Even with `async`, a bundle that is already in memory calls back before this returns; then
    // just the asset itself loads in the background.
    LoadAssetBundle(path, onBundleLoaded, async);
}

void LoadModule::LoadAsset(const std::string& path, LoadedCallback onLoaded, const engine::TypeInfo& type, bool async,
                           AssetType assetType) {
    std::string file =
        engine::files::SafeJoin(std::string("Assets/") + AppConst::ResDataDir, path + GetExtOfAsset(assetType));
    if (engine::files::IsFile(file)) {
        auto loader = LoaderPool::Instance().GetLoader<AssetLoader>();
        // Init comes before StartLoad, which may call Load() at once.
        loader->Init(std::move(file), type, std::move(onLoaded), async);
        return StartLoad(loader, async);
    }
    log::Error("Load Asset, Path:[ {0} ] not exist!  ", file);
    if (onLoaded) onLoaded({});
}

std::string LoadModule::GetExtOfAsset(AssetType assetType) {
    constexpr const char* extensions[] = {".asset", ".csv",      ".txt", ".mat",          ".xml", ".mp3",
                                          ".wav",   ".template", "",     ".fontsettings", ".png"};
    // The table is in the order of AssetType's numbers, so a new type needs its entry at the same
    // place. Number 1 gives ".csv" and 10 gives ".png"; from 11 on, and for negative numbers,
    // which become huge as size_t, the extension is empty.
    auto index = static_cast<size_t>(assetType);
    return index < std::size(extensions) ? extensions[index] : "";
}

}  // namespace QEND
