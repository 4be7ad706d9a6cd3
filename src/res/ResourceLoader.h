// The game's way to its assets: templates, texts, materials, sounds by their path. Templates are remembered, so that
// asking again costs a look-up. Reached through CoreEntry::gResLoader.
//
// A path has no extension, and none is given for what cannot be had. What loads in the background calls back with the
// asset or with none.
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

    // All three are the same.
    engine::Ptr<engine::Template> LoadPrefabFromPool(std::string_view path);
    engine::Ptr<engine::Template> LoadResource(std::string_view path) { return LoadPrefabFromPool(path); }
    engine::Ptr<engine::Template> Load(std::string_view path) { return LoadPrefabFromPool(path); }
    // Calls back at once when the template is remembered.
    void LoadPrefabFromPoolAsync(const std::string& path, LoadedCallback onLoaded);
    void ClearPrefabs() { m_prefabs.clear(); }
    // An active copy of the template. `reset` puts it to its parent's place.
    engine::SceneObject* ClonePre(std::string_view path, engine::Transform* parent = nullptr, bool reset = false);

    // These two do not remember the template.
    engine::Ptr<engine::Template> LoadPrefab(const std::string& path);
    void LoadPrefabAsync(const std::string& path, LoadedCallback onLoaded);
    // With `bCheck` a missing text is not logged. Before there is a LoadModule, texts come from the bundles that are
    // open.
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, AssetType assetType, bool bCheck);
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, bool bCheck = false) {
        return LoadTextAsset(strPath, AssetType::Txt, bCheck);
    }
    void LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Material> LoadMaterial(const std::string& strPath);
    void LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded);
    // By the name that materials know it by: "Game/Effect Add".
    engine::Ptr<engine::Shader> LoadShader(const std::string& shaderName);
    void LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded);
    engine::Ptr<engine::AudioClip> LoadAudioClip(const std::string& strPath);
    void LoadAudioClipAsync(const std::string& strPath, LoadedCallback onLoaded);
    engine::Ptr<engine::Font> LoadFont(const std::string& strPath);
    engine::Ptr<engine::Texture> LoadTexture(const std::string& strPath);

    // A template, a material or a sound, as `resType` says. For any other type Load gives none, and LoadAsync only logs
    // an error: it calls nobody.
    engine::Ptr<engine::Asset> Load(const std::string& path, const engine::TypeInfo& resType);
    void LoadAsync(const std::string& path, const engine::TypeInfo& resType, LoadedCallback onLoaded);

    // An asset that is built into the program. To be started on a component.
    engine::Task LoadResourcesAsync(std::string path, LoadedCallback onLoaded);

    // For scripts; on a phone it is the persistent folder.
    std::string getPersistentDataPath() const;

private:
    // One that its bundle has taken along reads as none.
    engine::TextMap<engine::Ptr<engine::Template>> m_prefabs;
};

}  // namespace QEND
