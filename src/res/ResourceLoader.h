// Loads the game's assets by their paths: templates, texts, materials, sounds. Templates are kept, so that loading them
// again takes no time. Reached through CoreEntry::gResLoader.
//
// Paths have no extension. The functions return null when an asset can't be loaded. Those that load in the background
// call back with the asset or with null.
#pragma once

#include <string>
#include <string_view>

#include "engine/assets/TextAsset.h"
#include "engine/base/Find.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"
#include "res/LoadModule.h"

namespace QEND {

class ResourceLoader : public engine::Component {
public:
    using AssetType = LoadModule::AssetType;

    static void Describe(engine::Type<ResourceLoader>& type);

    // Returns the template at this path, and keeps it for the next call. Returns null if it can't be loaded.
    engine::Ptr<engine::Template> LoadPrefabFromPool(std::string_view path);
    // LoadResource and Load do the same as LoadPrefabFromPool.
    engine::Ptr<engine::Template> LoadResource(std::string_view path) { return LoadPrefabFromPool(path); }
    engine::Ptr<engine::Template> Load(std::string_view path) { return LoadPrefabFromPool(path); }
    // Calls back at once when the template is loaded already.
    void LoadPrefabFromPoolAsync(const std::string& path, LoadedCallback onLoaded);
    void ClearPrefabs() { m_prefabs.clear(); }
    // Returns an active copy of the template; null when it can't be loaded. With `reset`, the copy is put to its
    // parent's place.
    engine::SceneObject* ClonePre(std::string_view path, engine::Transform* parent = nullptr, bool reset = false);

    // Returns the template at this path, but doesn't keep it. Returns null if it can't be loaded.
    engine::Ptr<engine::Template> LoadPrefab(const std::string& path);
    // Calls back with the template at this path, but doesn't keep it.
    void LoadPrefabAsync(const std::string& path, LoadedCallback onLoaded);
    // Returns the text at this path, or null. A missing one is logged unless `isOptional` is set. As long as there is
    // no LoadModule, texts are taken from the open bundles.
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, AssetType assetType, bool isOptional);
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, bool isOptional = false) {
        return LoadTextAsset(strPath, AssetType::Txt, isOptional);
    }
    void LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Material> LoadMaterial(const std::string& strPath);
    void LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded);
    // Loads a shader by the name that materials use, such as "Game/Effect Add".
    engine::Ptr<engine::Shader> LoadShader(const std::string& shaderName);
    void LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded);
    engine::Ptr<engine::AudioClip> LoadAudioClip(const std::string& strPath);
    void LoadAudioClipAsync(const std::string& strPath, LoadedCallback onLoaded);
    engine::Ptr<engine::Font> LoadFont(const std::string& strPath);
    engine::Ptr<engine::Texture> LoadTexture(const std::string& strPath);

    // Loads a template, a material or a sound, as `resType` says. Returns null for other types.
    engine::Ptr<engine::Asset> Load(const std::string& path, const engine::TypeInfo& resType);
    // Loads the same in the background, then calls back. For other types it only logs an error, and doesn't call back.
    void LoadAsync(const std::string& path, const engine::TypeInfo& resType, LoadedCallback onLoaded);

    // Calls back with an asset that is built into the program. Start it as a task of a component.
    engine::Task LoadResourcesAsync(std::string path, LoadedCallback onLoaded);

    // For scripts: the persistent folder on a phone, the working folder on a desktop.
    std::string getPersistentDataPath() const;

private:
    // Loaded templates by path. One that was unloaded with its bundle reads as null, and is loaded again.
    engine::TextMap<engine::Ptr<engine::Template>> m_prefabs;
};

}  // namespace QEND
