/*
 * Keeps one opened bundle file together with the assets read from it, and answers later requests
 * from that cache even after the file is closed. Both ways of loading share the cache, so
 * whichever finishes first serves the other. A bundle holds a counted reference on each dependency
 * and remembers its revision; re-reading a bundle raises the revision, which tells its users up
 * the chain that they are out of date.
 */
#include "res/LoadedBundle.h"

#include <algorithm>
#include <set>

#include "core/Clock.h"
#include "core/Log.h"
#include "engine/text/Text.h"
#include "res/LoadModule.h"

namespace QEND {

void LoadedBundle::Describe(engine::Type<LoadedBundle>& type) {
    using Load = engine::Ptr<engine::Asset> (LoadedBundle::*)(const std::string&, const engine::TypeInfo&);
    type.Properties<&LoadedBundle::Name, &LoadedBundle::Bundle, &LoadedBundle::AssetCount>()
        .Property<&LoadedBundle::ReferencedCount, &LoadedBundle::SetReferencedCount>()
        .Property<&LoadedBundle::Persistent, &LoadedBundle::SetPersistent>()
        .Properties<&LoadedBundle::IsCanRemove, &LoadedBundle::IsTimeOut>()
        .Method("LoadAsset", static_cast<Load>(&LoadedBundle::LoadAsset))
        .Methods<&LoadedBundle::LoadAssetAsync, &LoadedBundle::UnloadSelf, &LoadedBundle::Unload,
                 &LoadedBundle::UnloadDependencies>();
}

LoadedBundle::LoadedBundle(std::string abName, engine::Ptr<engine::Bundle> bundle, int32_t refCount,
                           const std::vector<engine::Ptr<LoadedBundle>>& dependencies, std::vector<std::string> missing)
    : m_abName(std::move(abName)),
      m_bundle(std::move(bundle)),
      m_referencedCount(refCount),
      m_missingDependencies(std::move(missing)) {
    for (const auto& other : dependencies) m_dependencies.push_back({other, other->m_revision});
}

void LoadedBundle::MarkUsed() { m_unloadTime = UnscaledTime(); }

bool LoadedBundle::IsTimeOut() const { return UnscaledTime() - m_unloadTime >= IdleTime; }

bool LoadedBundle::HadAllDependencies() const {
    // A recorded revision of 0 against a dependency now at 1 means that it was read again after
    // this bundle, so the answer is false even if nothing is missing here. The check goes down
    // through all dependencies.
    return m_missingDependencies.empty() && std::ranges::all_of(m_dependencies, [](const auto& other) {
               return other.revision == other.bundle->m_revision && other.bundle->HadAllDependencies();
           });
}

bool LoadedBundle::NeedsReload() const {
    return std::ranges::any_of(m_missingDependencies,
                               [](const auto& name) { return !LoadModule::Instance()->IsAwaitingDownload(name); }) ||
           std::ranges::any_of(m_dependencies, [](const auto& other) {
               return other.revision != other.bundle->m_revision || other.bundle->NeedsReload();
           });
}

void LoadedBundle::UpdateFrom(LoadedBundle& newerBundle) {
    if (m_bundle) m_bundle->Close();
    m_bundle = std::exchange(newerBundle.m_bundle, nullptr);
    // Must come before the new list is taken, or the old references would never be given back. The
    // newer reading holds references of its own: a dependency in both lists goes from 2 to 1, not
    // to 0.
    UnloadDependencies();
    // Emptied in the newer bundle, so that its UnloadDependencies can't return the same references
    // again.
    m_dependencies = std::exchange(newerBundle.m_dependencies, {});
    m_missingDependencies = std::move(newerBundle.m_missingDependencies);
    m_dicAssetCache.clear();
    // Makes users that recorded the former number report NeedsReload, and a running LoadAssetAsync
    // try again.
    ++m_revision;
}

void LoadedBundle::SetReferencedCount(int32_t count) {
    m_referencedCount = count;
    MarkUsed();
    if (count < 0) log::Error(m_abName + " 引用计数为负   " + std::to_string(count));
}

// Null means that the asset has to be loaded; a pointer to an empty Ptr means that an earlier
// search found nothing, which is final until the cache is cleared.
const engine::Ptr<engine::Asset>* LoadedBundle::FindLoadResult(const AssetKey& key) const {
    auto found = m_dicAssetCache.find(key);
    // An asset that its user has released meanwhile is loaded again.
    bool isCached = found != m_dicAssetCache.end() && (found->second || !found->second.Stored());
    return isCached ? &found->second : nullptr;
}

void LoadedBundle::LogAssetOfClosedBundle(const AssetKey& key) const {
    log::Error("AssetBundle:{0} is null, load asset:{1},type:{2}, fail!!", m_abName, key.first, key.second->Name());
}

engine::Ptr<engine::Asset> LoadedBundle::LoadAsset(const std::string& name, const engine::TypeInfo& type) {
    // Lower case makes "Icon" and "icon" one entry, while the same name asked for with two types
    // gets two.
    AssetKey key(engine::LowerCase(name), &type);
    const auto* loaded = FindLoadResult(key);
    if (!loaded && !m_bundle) {
        LogAssetOfClosedBundle(key);
        return nullptr;
    }
    MarkUsed();
    if (loaded) return *loaded;
    return m_dicAssetCache[key] = m_bundle->Load(name, type);
}

engine::Task LoadedBundle::LoadAssetAsync(std::string name, const engine::TypeInfo& type, LoadedCallback onLoaded) {
    engine::Ptr<LoadedBundle> self(this);  // keeps this bundle until the task ends
    AssetKey key(engine::LowerCase(name), &type);
    while (!FindLoadResult(key) && m_bundle) {
        // Taken before the wait, since UpdateFrom can replace the file during it.
        const int32_t revision = m_revision;
        engine::Ptr<engine::AssetRequest> request = m_bundle->LoadInBackground(key.first, type);
        co_await request;
        // A synchronous load may have brought the asset by now. If the bundle was opened anew meanwhile, the asset is
        // loaded again from there; if it has been closed, the old asset will do.
        if (!FindLoadResult(key) && (revision == m_revision || !m_bundle)) m_dicAssetCache[key] = request->Result();
    }
    engine::Ptr<engine::Asset> asset;
    if (const auto* loaded = FindLoadResult(key)) {
        asset = *loaded;
    } else {
        LogAssetOfClosedBundle(key);
        co_await engine::NextFrame();
    }
    MarkUsed();
    onLoaded(engine::ToValue(asset));
}

void LoadedBundle::UnloadSelf() {
    // Names that weren't found don't count, and neither does a second name of an asset.
    if (!m_bundle || m_persistent || m_dicAssetCache.size() < static_cast<size_t>(AssetCount())) return;
    // With 3 assets, two loaded ones and one null entry pass the count above but give a set of 2,
    // so the file stays open.
    std::set<const engine::Asset*> loadedAssets;
    for (const auto& [key, asset] : m_dicAssetCache) {
        if (asset) loadedAssets.insert(asset.Get());
    }
    if (loadedAssets.size() < static_cast<size_t>(AssetCount())) return;
    m_bundle->Close();
    m_bundle = nullptr;
    log::Info("=============UnloadSelf ab....: {0}", m_abName);
}

void LoadedBundle::Unload() {
    log::Info("Unload---- {0}", m_abName);
    if (m_bundle)
        m_bundle->Close();
    else
        log::DebugWarning("Bundle is null: " + m_abName);  // all assets have been loaded, so the file is closed
    m_bundle = nullptr;
    UnloadDependencies();
    m_dicAssetCache.clear();
}

void LoadedBundle::UnloadDependencies() {
    // The list is emptied first, so a second call gives nothing back. Setting the count also
    // restarts the dependency's idle time.
    for (const auto& other : std::exchange(m_dependencies, {}))
        other.bundle->SetReferencedCount(other.bundle->ReferencedCount() - 1);
}

}  // namespace QEND
