/*
 * Keeps the catalogue of bundles, answers requests for them and runs the loaders. Init reads the
 * manifests into m_manifests and m_bundleNames and has to come first when bundles are used,
 * because a name that isn't listed gets no bundle. A request in LoadAssetBundle joins a running
 * load, takes a loaded bundle or starts a BundleLoader. Asset and scene loaders go through
 * StartLoad and are driven by OnFrame. Requests add references to bundles, and bundles without
 * references are removed from time to time or by Clear.
 */
#include "res/LoadModule.h"

#include <algorithm>

#include "core/AppConst.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleNames.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/io/Files.h"
#include "engine/localisation/Localisation.h"
#include "engine/object/Runtime.h"
#include "engine/render/Material.h"
#include "engine/scene/Template.h"
#include "engine/text/Text.h"
#include "engine/ui/Font.h"
#include "res/AssetLoader.h"
#include "res/BundleLoader.h"
#include "res/BundleLoaderCtrl.h"
#include "res/FileHelper.h"
#include "res/LevelLoader.h"
#include "res/LoadedBundleCtrl.h"
#include "res/LoaderPool.h"

namespace QEND {
namespace {

struct Current {
    engine::Ref<LoadModule> module;
};

// The enumerator's name is also the name of the manifest's bundle and of the folder to search, so
// renaming an enumerator changes which files are found.
std::string ManifestName(LoadModule::ManifestType type) {
    return std::string(engine::TypeOf<LoadModule::ManifestType>().NameOf(type));
}

}  // namespace

void LoadModule::Describe(engine::Type<LoadModule>& type) {
    using Self = LoadModule;
    type.Base<engine::Component>()
        .StaticProperties<&Self::Instance>()
        .Methods<&Self::Init, &Self::LoadManifest, &Self::GetManifestType, &Self::ManifestHasBundleInfo,
                 &Self::GetDependencies, &Self::LoadPrefab, &Self::LoadPrefabAsync>()
        .Methods<&Self::LoadTextAsset>()
        .Defaults(false)
        .Methods<&Self::LoadTextAssetAsync, &Self::LoadMaterial, &Self::LoadMaterialAsync, &Self::LoadShader,
                 &Self::LoadShaderAsync, &Self::LoadAudio, &Self::LoadAudioAsync, &Self::LoadFont, &Self::LoadTexture>()
        .Methods<&Self::LoadAssetFromBundle>()
        .Defaults(false)
        .Methods<&Self::LoadAsset>()
        .Statics<&Self::GetExtOfAsset>()
        .Methods<&Self::LoadScene>()
        .Method("LoadAssetBundle", static_cast<RequestResult (LoadModule::*)(const std::string&, LoadedCallback, bool)>(
                                       &Self::LoadAssetBundle))
        .Methods<&Self::StartLoad, &Self::Clear>();
}

// --- Start

engine::Ref<LoadModule> LoadModule::Instance() { return engine::Shared<Current>().module; }

// The module created last becomes the one that Instance() returns; before that, Instance() is
// null.
void LoadModule::OnCreated() { engine::Shared<Current>().module = this; }

void LoadModule::Init(LoadedCallback onInit) {
    if (AppConst::UseAssetBundle) {
        // LoadManifest adds names but removes none, so a second Init would otherwise report them
        // all as duplicates.
        m_bundleNames.clear();
        for (ManifestType type : {Lua_Bundles, UI_Bundles, World_Bundles}) LoadManifest(type);
    }
    FileHelper::AddBigBundleName("UI/Materials");
    LoadedBundleCtrl::Instance().SetPersistentBundles({"shaders"});
    if (onInit) onInit({});
}

void LoadModule::LoadManifest(ManifestType mType) {
    // Removed first, so that after a failed load the type has no manifest rather than an outdated
    // one.
    m_manifests.erase(mType);
    std::string name = ManifestName(mType);
    std::string file = FileHelper::SearchFilePath(name, name);
    log::Info("LoadManifest {0}: {1}", name, file);
    // Captures local variables by reference, which relies on the load below not being
    // asynchronous: the callback has to run before this method returns.
    auto onBundleLoaded = [&](const engine::Value& data) {
        auto bundle = engine::FromValue<engine::Ptr<LoadedBundle>>(data);
        if (!bundle) return log::Info("manifest ab is null---------");
        auto manifest = bundle->LoadAsset<engine::Manifest>(std::string(engine::Manifest::AssetName));
        if (manifest) m_manifests[mType] = manifest;
        // The manifest has been taken out, so its bundle is given back and removed at once.
        LoadedBundleCtrl::Instance().UnReferenceLoadedBundle(name);
        LoadedBundleCtrl::Instance().HandRemoveBundle(name);
        if (!manifest) return;
        for (const std::string& other : manifest->AllBundles()) {
            if (!m_bundleNames.insert(other).second) log::Error("别的清单已同名的包名，{0} {1}", name, other);
        }
    };
    LoaderPool::Instance().GetLoader<BundleLoader>()->Init(file, name, LoadedCallback(onBundleLoaded), false, nullptr,
                                                           true);
}

// --- The catalogue

LoadModule::ManifestType LoadModule::GetManifestType(const std::string& abName) const {
    const auto& types = engine::TypeOf<ManifestType>();
    // A manifest's own name, such as "UI_Bundles", gives its own type. Other names get the type of
    // the manifest that lists them, or World_Bundles if that manifest isn't loaded. World_Bundles
    // may be absent too, so callers look the result up with find().
    if (auto manifestNumber = types.NumberOf(abName)) return static_cast<ManifestType>(*manifestNumber);
    auto type = static_cast<ManifestType>(types.NumberOf(engine::ManifestThatLists(abName)).value());
    return m_manifests.contains(type) ? type : World_Bundles;
}

bool LoadModule::ManifestHasBundleInfo(const std::string& abName) const {
    // Listed names are compared in lower case, but a manifest's own name in its original spelling.
    std::string name = engine::LowerCase(abName);
    if (m_bundleNames.contains(name) || engine::TypeOf<ManifestType>().NumberOf(abName)) return true;
    if (!MayBeMissing(name)) log::Error("清单中无该bundle: " + name);
    return false;
}

bool LoadModule::MayBeMissing(const std::string& bundlePath) {
    const std::string& language = engine::Shared<engine::Localisation>().CurrentLanguage();
    // With the language "en", "UI/Atlas/en/login" may be missing and "ui/atlas/common" may not.
    return engine::StartsWithIgnoringCase(bundlePath, "ui/atlas/" + language + "/");
}

bool LoadModule::IsFullyOnDevice(const std::string& path) const {
    const std::string name = FileHelper::CheckBundleName(path);
    auto manifest = m_manifests.find(GetManifestType(name));
    std::vector<std::string> needed;
    // Includes indirect dependencies, unlike GetDependencies. Without a manifest, just the
    // bundle's own file is checked.
    if (manifest != m_manifests.end()) needed = manifest->second->AllDependencies(name);
    needed.push_back(name);
    return std::ranges::all_of(needed,
                               [this](const auto& bundle) { return engine::files::IsFile(BundleFilePath(bundle)); });
}

std::string LoadModule::BundleFilePath(const std::string& abName) const {
    return FileHelper::SearchFilePath(ManifestName(GetManifestType(abName)), abName);
}

bool LoadModule::IsAwaitingDownload(const std::string& abName) const {
    // The name must already be spelled as in the manifests; it isn't converted here.
    return m_bundleNames.contains(abName) && !engine::files::IsFile(BundleFilePath(abName));
}

bool LoadModule::HadAllDependencies(const std::string& path) const {
    auto bundle = LoadedBundleCtrl::Instance().Find(FileHelper::CheckBundleName(path));
    // A bundle that isn't loaded counts as complete, since there is nothing to load again.
    return !bundle || bundle->HadAllDependencies();
}

std::vector<std::string> LoadModule::GetDependencies(const std::string& abName) const {
    auto found = m_manifests.find(GetManifestType(abName));
    if (found != m_manifests.end()) return found->second->DirectDependencies(abName);
    log::Error("获取依赖包名失败，清单为空 : " + abName);
    return {};
}

// --- Bundles

LoadModule::RequestResult LoadModule::LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async) {
    return LoadAssetBundle(path, std::move(onLoaded), async, nullptr);
}

LoadModule::RequestResult LoadModule::LoadAssetBundle(const std::string& path, LoadedCallback onLoaded, bool async,
                                                      const engine::Ptr<BundleLoader>& parent) {
    std::string name = FileHelper::CheckBundleName(path);
    bool isListed = ManifestHasBundleInfo(name);
    auto runningLoader = isListed ? BundleLoaderCtrl::Instance().GetBundleLoader(name) : nullptr;
    // A request that must finish now can't join a background load, whose bundle would come too
    // late; it goes on and starts its own loader. A background request can join either kind.
    if (runningLoader && (async || !runningLoader->IsAsync())) {
        runningLoader->AddHandleCallBack(std::move(onLoaded));
        runningLoader->AddParent(parent);
        return Joined;
    }
    auto bundle = isListed ? LoadedBundleCtrl::Instance().Find(name) : nullptr;
    // A name that isn't listed is answered here too, with a null bundle and Unknown, so that
    // neither the parent nor the callback waits for ever. A bundle that needs a reload is passed
    // over and loaded again below.
    if (!isListed || (bundle && !bundle->NeedsReload())) {
        if (bundle) bundle->SetReferencedCount(bundle->ReferencedCount() + 1);
        if (parent) parent->ChildLoadEnd(name, bundle);
        if (onLoaded) onLoaded(engine::ToValue(bundle));
        return isListed ? Ready : Unknown;
    }
    // The path is worked out before `name` is moved into the loader.
    std::string file = BundleFilePath(name);
    auto loader = LoaderPool::Instance().GetLoader<BundleLoader>();
    loader->Init(std::move(file), std::move(name), std::move(onLoaded), async, parent);
    return Started;
}

void LoadModule::StartLoad(const engine::Ptr<Loader>& loader, bool async) {
    // Background loaders wait for their turn in OnFrame. Others load at once and stay in m_loaders
    // until OnFrame finds them finished and recycles them.
    if (async) return m_loaderQueue.push_back(loader);
    m_loaders.push_back(loader);
    loader->Load();
}

void LoadModule::OnFrame() {
    for (size_t i = m_loaders.size(); i-- > 0;) {
        // Backwards: loaders that are started meanwhile are added at the end.
        engine::Ptr<Loader> loader = m_loaders[i];
        // `loader` is a pointer of its own, because Update() may start loaders and so move the
        // vector's contents. They are added at the end, so index i stays right for the erase
        // below.
        loader->Update();
        if (!loader->IsFinish()) continue;
        m_loaders.erase(m_loaders.begin() + static_cast<ptrdiff_t>(i));
        LoaderPool::Instance().RecycleLoader(loader);
    }
    // The next queued loader starts when nothing else is running, so queued loads run one after
    // another.
    if (m_loaders.empty() && !m_loaderQueue.empty()) {
        engine::Ptr<Loader> loader = m_loaderQueue.front();
        m_loaderQueue.pop_front();
        m_loaders.push_back(loader);
        loader->Load();
        // Lets a short load finish in this frame; it is recycled in the next one.
        loader->Update();
    }
    UpdateAssetBundleCache();
}

void LoadModule::UpdateAssetBundleCache() {
    double now = UnscaledTime();
    // Runs at most once per IdleTime. Unscaled time keeps this going while game time is slowed or
    // stopped.
    if (now - m_lastClear < LoadedBundle::IdleTime) return;
    m_lastClear = now;
    if (LoadedBundleCtrl::Instance().ClearNoneRefBundle(true) > 0) engine::Shared<engine::Assets>().UnloadUnused();
}

void LoadModule::TakeOverReference(const LoadedBundle& bundle) {
    // The first load of a bundle leaves its reference with m_handLoad; later ones give theirs
    // back. After three loads, three references were added, two returned and one remains until
    // Clear().
    if (!m_handLoad.insert(bundle.Name()).second) LoadedBundleCtrl::Instance().UnReferenceLoadedBundle(bundle.Name());
}

void LoadModule::Clear() {
    // References are given back before the unused bundles are cleared; the other way round, these
    // bundles would still count as used. The set is emptied first, so a later load is again the
    // first one.
    for (const std::string& name : std::exchange(m_handLoad, {}))
        LoadedBundleCtrl::Instance().UnReferenceLoadedBundle(name);
    LoadedBundleCtrl::Instance().ClearNoneRefBundle(false);
    engine::Shared<engine::Assets>().UnloadUnused();
}

// --- Scenes

void LoadModule::LoadScene(const std::string& name, LoadedCallback onLoaded, bool async, bool enterScene) {
    auto callBack = [onLoaded](const engine::Value& data) {
        if (onLoaded) onLoaded(data);
    };
    std::string scene(engine::FileName(name));
    if (scene.empty()) {
        log::Warning("资源路径不能为空---");
        return callBack({});
    }
    // Without bundles there is nothing to preload, so a call that doesn't enter the scene is
    // answered at once with an empty value.
    if (!AppConst::UseAssetBundle) return enterScene ? __LoadScene(scene, onLoaded, async) : callBack({});
    // The bundle's reference has one owner: if the scene is entered, LevelLoader gives it back
    // after the load; if it is just preloaded, TakeOverReference keeps it until Clear().
    auto onBundleLoaded = [this, scene, onLoaded, callBack, async, enterScene](const engine::Value& data) {
        auto bundle = engine::FromValue<engine::Ptr<LoadedBundle>>(data);
        if (!bundle)
            log::Info("Load Scene Bundle Fail, name: " + scene);
        else if (enterScene)
            __LoadScene(scene, onLoaded, async);
        else
            TakeOverReference(*bundle);
        callBack(data);
    };
    LoadAssetBundle("Scenes/" + scene, onBundleLoaded, async);
}

void LoadModule::__LoadScene(const std::string& name, LoadedCallback onLoaded, bool async) {
    auto loader = LoaderPool::Instance().GetLoader<LevelLoader>();
    // Init sets the path and mode that Load() reads, and StartLoad may call Load() immediately.
    loader->Init(name, std::move(onLoaded), async);
    StartLoad(loader, async);
}

}  // namespace QEND
