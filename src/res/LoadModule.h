// Loads the bundles of the game's content and everything in them: assets by path, and scenes. Added to the hub's root
// once the content is ready; most code asks ResourceLoader instead.
//
// A path names the asset without its extension: "Animation/player/zhanshi/zhanshi_M_1_pre". What loads in the
// background always calls back, with none when it cannot be had.
//
// A bundle that gave an asset is kept until the next Clear. Others go when nobody has used them for 30 seconds.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/assets/Manifest.h"
#include "engine/object/Component.h"
#include "res/Loader.h"

namespace engine {
class AudioClip;
class Font;
class Material;
class Shader;
class Template;
class TextAsset;
class Texture;
}  // namespace engine

namespace QEND {

class BundleLoader;
class LoadedBundle;

class LoadModule : public engine::Component {
public:
    // What a build of the content is called: its folder, and the bundle and manifest in it.
    enum ManifestType : int32_t { UI_Bundles = 0, Lua_Bundles = 1, World_Bundles = 2 };

    // Tells the extension of a source file; for development without bundles only.
    enum class AssetType : int32_t {
        Asset = 0,
        Csv = 1,
        Txt = 2,
        Mat = 3,
        Xml = 4,
        AudioMp3 = 5,
        AudioWav = 6,
        Template = 7,
        Shader = 8,
        Font = 9,
        Texture = 10
    };

    // What became of a request for a bundle.
    enum Request : int32_t { Unknown = 0, Joined = 1, Ready = 2, Started = 3 };

    static void Describe(engine::Type<LoadModule>& type);

    // None until the content is ready.
    static engine::Ref<LoadModule> Instance();

    // Reads the manifests and calls back before it returns.
    void Init(LoadedCallback onInit);
    void LoadManifest(ManifestType mType);

    // --- The catalogue

    ManifestType GetManifestType(const std::string& abName) const;
    // One that no manifest lists is logged.
    bool ManifestHasBundleInfo(const std::string& abName) const;
    // Whether the bundle of a path is on this device with all that it needs: packages may still be to come.
    bool IsOnDevice(const std::string& path) const;
    // Whether this bundle is in the catalogue, but not yet on this device.
    bool IsToCome(const std::string& abName) const;
    // Whether the bundle of a path was loaded with all that it needs. What lacks something is worth asking for again.
    bool IsWhole(const std::string& path) const;
    // The bundles that this one refers to itself, not through others.
    std::vector<std::string> GetDependencies(const std::string& abName) const;

    // --- Assets

    engine::Ptr<engine::Template> LoadPrefab(const std::string& strPath);
    void LoadPrefabAsync(const std::string& strPath, LoadedCallback onLoaded);
    // With `bCheck` a missing asset is not logged.
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, AssetType assetType, bool bCheck = false);
    void LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Material> LoadMaterial(const std::string& strPath);
    void LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded);
    engine::Ptr<engine::Shader> LoadShader(const std::string& shaderName);
    void LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded);
    engine::Ptr<engine::AudioClip> LoadAudio(const std::string& strPath, AssetType assetType);
    void LoadAudioAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Font> LoadFont(const std::string& strPath);
    engine::Ptr<engine::Texture> LoadTexture(const std::string& strPath);

    // `path` tells the bundle.
    void LoadAssetFromBundle(const std::string& path, const std::string& assetName, const engine::TypeInfo& type,
                             LoadedCallback onLoaded, bool async, AssetType assetType, bool bCheck = false);
    // From the source files.
    void LoadAsset(const std::string& path, LoadedCallback onLoaded, const engine::TypeInfo& type, bool async,
                   AssetType assetType);
    static std::string GetExtOfAsset(AssetType assetType);

    // --- Scenes

    // Loads the scene's bundle and calls back with it, or with none. With `enter` the scene follows, which calls back
    // once more: true when it was entered, or waits to be let in (see LevelLoader); false when it could not be loaded.
    // Without `enter` the bundle is kept for a later call.
    void LoadScene(const std::string& name, LoadedCallback onLoaded, bool async, bool enter);

    // --- Bundles

    // The callback gets a LoadedBundle and one reference to it, to be given back to LoadedBundleCtrl.
    Request LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async);
    // For a loader that needs this bundle first.
    Request LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async,
                            const engine::Ptr<BundleLoader>& parent);
    // Asynchronous loads run one after the other, all others at once.
    void StartLoad(const engine::Ptr<Loader>& loader, bool async);

    // Lets go of everything that was loaded and is not in use. For changes of scene.
    void Clear();

    void OnCreated() override;
    void OnFrame() override;

private:
    // Where its file is, or would be.
    std::string FileOf(const std::string& abName) const;
    // Pictures with words in them are not packed for every language.
    static bool MayBeMissing(const std::string& path);
    void __LoadScene(const std::string& name, LoadedCallback onLoaded, bool async);
    // Takes over the caller's reference.
    void KeepBundle(const LoadedBundle& bundle);
    void UpdateAssetBundleCache();

    template <class T>
    engine::Ptr<T> LoadNow(const std::string& path, const std::string& name, AssetType assetType, bool bCheck = false);
    template <class T>
    void LoadLater(const std::string& path, const std::string& name, AssetType assetType, LoadedCallback onLoaded);

    std::map<ManifestType, engine::Ptr<engine::Manifest>> m_manifests;
    std::unordered_set<std::string> m_bundleNames;
    std::vector<engine::Ptr<Loader>> m_loaders;
    std::deque<engine::Ptr<Loader>> m_loaderQueue;
    std::unordered_set<std::string> m_handLoad;  // the bundles that this module keeps
    double m_lastClear = 0;
};

}  // namespace QEND
