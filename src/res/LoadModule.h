// Loads the bundles of the game's content and everything in them: assets by path, and scenes. It is added to the hub's
// root once the content is ready. Most code uses ResourceLoader instead.
//
// A path names the asset without its extension: "Animation/player/zhanshi/zhanshi_M_1_pre". Loads in the background
// always call back, with null after a failure.
//
// A bundle from which an asset was loaded is kept until the next Clear. All others are unloaded when nobody has used
// them for 30 seconds.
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
    // The builds of the content. Each name stands for the build's folder, and for the bundle and the manifest in it.
    enum ManifestType : int32_t { UI_Bundles = 0, Lua_Bundles = 1, World_Bundles = 2 };

    // The kinds of source files, which have different extensions. Only development without bundles needs them.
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

    // The result of a request for a bundle: it is in no manifest, it is being loaded already, it is in memory, or its
    // load has been started.
    enum RequestResult : int32_t { Unknown = 0, Joined = 1, Ready = 2, Started = 3 };

    static void Describe(engine::Type<LoadModule>& type);

    // Returns null until the content is ready.
    static engine::Ref<LoadModule> Instance();

    // Reads the manifests, then calls back before it returns.
    void Init(LoadedCallback onInit);
    // Reads the manifest of one build.
    void LoadManifest(ManifestType mType);

    // --- The catalogue

    // Returns the build to which a bundle belongs.
    ManifestType GetManifestType(const std::string& abName) const;
    // Returns whether a manifest lists the bundle. If not, this is logged.
    bool ManifestHasBundleInfo(const std::string& abName) const;
    // Returns whether the bundle for a path is on this device, with all its dependencies: packages may not have been
    // downloaded yet. A damaged download is deleted, and counts as missing.
    bool IsFullyOnDevice(const std::string& path) const;
    // Returns whether this bundle is in a manifest, but not yet on this device.
    bool IsAwaitingDownload(const std::string& abName) const;
    // Returns false when the bundle for a path was loaded without a dependency. Then it is worth loading its assets
    // again later.
    bool HadAllDependencies(const std::string& path) const;
    // Returns the direct dependencies of a bundle.
    std::vector<std::string> GetDependencies(const std::string& abName) const;

    // --- Assets

    engine::Ptr<engine::Template> LoadPrefab(const std::string& strPath);
    void LoadPrefabAsync(const std::string& strPath, LoadedCallback onLoaded);
    // Returns the text asset at this path, or null. A missing one is logged unless `isOptional` is set.
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& strPath, AssetType assetType,
                                                 bool isOptional = false);
    void LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Material> LoadMaterial(const std::string& strPath);
    void LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded);
    engine::Ptr<engine::Shader> LoadShader(const std::string& shaderName);
    void LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded);
    engine::Ptr<engine::AudioClip> LoadAudio(const std::string& strPath, AssetType assetType);
    void LoadAudioAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded);
    engine::Ptr<engine::Font> LoadFont(const std::string& strPath);
    engine::Ptr<engine::Texture> LoadTexture(const std::string& strPath);

    // Loads an asset by its name, out of the bundle for `path`.
    void LoadAssetFromBundle(const std::string& path, const std::string& assetName, const engine::TypeInfo& type,
                             LoadedCallback onLoaded, bool async, AssetType assetType, bool isOptional = false);
    // Loads an asset from its source file.
    void LoadAsset(const std::string& path, LoadedCallback onLoaded, const engine::TypeInfo& type, bool async,
                   AssetType assetType);
    // Returns the extension of source files of this kind, such as ".csv".
    static std::string GetExtOfAsset(AssetType assetType);

    // --- Scenes

    // Loads the scene's bundle and calls back with it, or with null. With `enterScene`, the scene is loaded next, and
    // the callback gets a second call: true when the scene was entered, or waits for permission (see LevelLoader);
    // false when it couldn't be loaded. Without `enterScene`, the bundle is kept for a later call.
    void LoadScene(const std::string& name, LoadedCallback onLoaded, bool async, bool enterScene);

    // --- Bundles

    // Loads a bundle. The callback gets a LoadedBundle with one reference, which has to be returned to
    // LoadedBundleCtrl.
    RequestResult LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async);
    // Loads a bundle on which the bundle of `parent` depends.
    RequestResult LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async,
                                  const engine::Ptr<BundleLoader>& parent);
    // Starts a loader. Asynchronous loads run one after the other, all others at once.
    void StartLoad(const engine::Ptr<Loader>& loader, bool async);

    // Releases all assets and bundles that aren't in use. Called when the scene changes.
    void Clear();

    void OnCreated() override;
    void OnFrame() override;

private:
    // Returns the file of a bundle, even if it isn't there.
    std::string BundleFilePath(const std::string& abName) const;
    // Returns whether it is normal that this bundle is missing: pictures with words in them don't exist in every
    // language.
    static bool MayBeMissing(const std::string& bundlePath);
    void __LoadScene(const std::string& name, LoadedCallback onLoaded, bool async);
    // Keeps the bundle until Clear(), with the caller's reference.
    void TakeOverReference(const LoadedBundle& bundle);
    void UpdateAssetBundleCache();

    template <class T>
    engine::Ptr<T> LoadAssetNow(const std::string& path, const std::string& name, AssetType assetType,
                                bool isOptional = false);
    template <class T>
    void LoadAssetInBackground(const std::string& path, const std::string& name, AssetType assetType,
                               LoadedCallback onLoaded);

    std::map<ManifestType, engine::Ptr<engine::Manifest>> m_manifests;
    std::unordered_set<std::string> m_bundleNames;
    std::vector<engine::Ptr<Loader>> m_loaders;
    std::deque<engine::Ptr<Loader>> m_loaderQueue;
    std::unordered_set<std::string> m_handLoad;  // the bundles that TakeOverReference keeps
    double m_lastClear = 0;
};

}  // namespace QEND
