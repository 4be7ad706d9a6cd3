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

const char* ShaderBundle = "shaders";

std::string NameIn(const std::string& path) { return std::string(engine::FileName(path)); }

}  // namespace

template <class T>
engine::Ptr<T> LoadModule::LoadNow(const std::string& path, const std::string& name, AssetType assetType, bool bCheck) {
    engine::Value found;
    auto loaded = [&](const engine::Value& asset) { found = asset; };
    LoadAssetFromBundle(path, name, engine::TypeOf<T>(), loaded, false, assetType, bCheck);
    return engine::FromValue<engine::Ptr<T>>(found);
}

template <class T>
void LoadModule::LoadLater(const std::string& path, const std::string& name, AssetType assetType,
                           LoadedCallback onLoaded) {
    LoadAssetFromBundle(path, name, engine::TypeOf<T>(), std::move(onLoaded), true, assetType);
}

engine::Ptr<engine::Template> LoadModule::LoadPrefab(const std::string& strPath) {
    return LoadNow<engine::Template>(strPath, NameIn(strPath), AssetType::Template);
}
void LoadModule::LoadPrefabAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadLater<engine::Template>(strPath, NameIn(strPath), AssetType::Template, std::move(onLoaded));
}

engine::Ptr<engine::TextAsset> LoadModule::LoadTextAsset(const std::string& strPath, AssetType assetType, bool bCheck) {
    return LoadNow<engine::TextAsset>(strPath, NameIn(strPath), assetType, bCheck);
}
void LoadModule::LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded) {
    LoadLater<engine::TextAsset>(strPath, NameIn(strPath), assetType, std::move(onLoaded));
}

engine::Ptr<engine::Material> LoadModule::LoadMaterial(const std::string& strPath) {
    return LoadNow<engine::Material>(strPath, NameIn(strPath), AssetType::Mat);
}
void LoadModule::LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadLater<engine::Material>(strPath, NameIn(strPath), AssetType::Mat, std::move(onLoaded));
}

engine::Ptr<engine::Shader> LoadModule::LoadShader(const std::string& shaderName) {
    return LoadNow<engine::Shader>(ShaderBundle, shaderName, AssetType::Shader);
}
void LoadModule::LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded) {
    LoadLater<engine::Shader>(ShaderBundle, shaderName, AssetType::Shader, std::move(onLoaded));
}

engine::Ptr<engine::AudioClip> LoadModule::LoadAudio(const std::string& strPath, AssetType assetType) {
    return LoadNow<engine::AudioClip>(strPath, NameIn(strPath), assetType);
}
void LoadModule::LoadAudioAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded) {
    LoadLater<engine::AudioClip>(strPath, NameIn(strPath), assetType, std::move(onLoaded));
}

engine::Ptr<engine::Font> LoadModule::LoadFont(const std::string& strPath) {
    return LoadNow<engine::Font>(strPath, NameIn(strPath), AssetType::Font);
}

engine::Ptr<engine::Texture> LoadModule::LoadTexture(const std::string& strPath) {
    return LoadNow<engine::Texture>(strPath, NameIn(strPath), AssetType::Texture);
}

void LoadModule::LoadAssetFromBundle(const std::string& path, const std::string& assetName,
                                     const engine::TypeInfo& type, LoadedCallback onLoaded, bool async,
                                     AssetType assetType, bool bCheck) {
    if (path.empty() || assetName.empty()) {
        log::Warning("资源路径不能为空---");
        if (onLoaded) onLoaded({});
        return;
    }
    if (!AppConst::UseAssetBundle) return LoadAsset(path, std::move(onLoaded), type, false, assetType);
    log::Info("LoadAssetFromBundle, bundle:{0}, asset:{1}", path, assetName);

    auto end = [path, assetName, onLoaded, bCheck](const engine::Value& asset) {
        if (asset.IsNone() && !bCheck && !MayBeMissing(path))
            log::Error("LoadAssetFromBundle, path:{0},name:{1}, asset is null", path, assetName);
        if (onLoaded) onLoaded(asset);
    };
    auto ready = [this, assetName, kind = &type, onLoaded, end, async](const engine::Value& data) {
        auto bundle = engine::FromValue<engine::Ptr<LoadedBundle>>(data);
        if (!bundle) {
            // The reason has been logged.
            if (onLoaded) onLoaded({});
            return;
        }
        KeepBundle(*bundle);
        auto given = [bundle, end, kind](const engine::Value& asset) {
            // Closes the bundle's file if all its assets are in memory now.
            if (kind == &engine::TypeOf<engine::Template>()) bundle->UnloadSelf();
            end(asset);
        };
        if (async)
            StartTask(bundle->LoadAssetAsync(assetName, *kind, given));
        else
            given(engine::ToValue(bundle->LoadAsset(assetName, *kind)));
    };
    LoadAssetBundle(path, ready, async);
}

void LoadModule::LoadAsset(const std::string& path, LoadedCallback onLoaded, const engine::TypeInfo& type, bool async,
                           AssetType assetType) {
    std::string file =
        engine::files::SafeJoin(std::string("Assets/") + AppConst::ResDataDir, path + GetExtOfAsset(assetType));
    if (engine::files::IsFile(file)) {
        auto loader = LoaderPool::Instance().GetLoader<AssetLoader>();
        loader->Init(std::move(file), type, std::move(onLoaded), async);
        return StartLoad(loader, async);
    }
    log::Error("Load Asset, Path:[ {0} ] not exist!  ", file);
    if (onLoaded) onLoaded({});
}

std::string LoadModule::GetExtOfAsset(AssetType assetType) {
    constexpr const char* extensions[] = {".asset", ".csv",      ".txt", ".mat",          ".xml", ".mp3",
                                          ".wav",   ".template", "",     ".fontsettings", ".png"};
    auto at = static_cast<size_t>(assetType);
    return at < std::size(extensions) ? extensions[at] : "";
}

}  // namespace QEND
