// A bundle in memory: how many users it has, and the assets that were loaded from it. Once all assets are loaded, its
// file is closed. A bundle that was opened without a dependency, whose package hasn't been downloaded yet, is read
// again once the package is there.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/task/Task.h"
#include "res/LoadedCallback.h"

namespace QEND {

class LoadedBundle : public engine::Record {
public:
    // How many seconds a bundle without users stays in memory.
    static constexpr double IdleTime = 30;

    static void Describe(engine::Type<LoadedBundle>& type);
    // `dependencies` have a reference each for this bundle; `missing` are the names of dependencies that are not yet on
    // this device.
    LoadedBundle(std::string abName, engine::Ptr<engine::Bundle> bundle, int32_t refCount,
                 const std::vector<engine::Ptr<LoadedBundle>>& dependencies = {},
                 std::vector<std::string> missing = {});

    const std::string& Name() const { return m_abName; }
    // Null once the file is closed.
    const engine::Ptr<engine::Bundle>& Bundle() const { return m_bundle; }
    int32_t AssetCount() const { return m_bundle ? m_bundle->AssetCount() : 0; }

    int32_t ReferencedCount() const { return m_referencedCount; }
    // Setting it also counts as a use: the idle time of the bundle begins anew.
    void SetReferencedCount(int32_t count);
    bool Persistent() const { return m_persistent; }
    void SetPersistent(bool persistent) { m_persistent = persistent; }
    // Returns whether the bundle may be removed: nobody uses it, and it is not persistent.
    bool IsCanRemove() const { return !m_persistent && m_referencedCount <= 0; }
    // Returns whether the bundle has been unused for IdleTime.
    bool IsTimeOut() const;
    // Returns whether all dependencies were there when the bundle was opened.
    bool HadAllDependencies() const;
    // Returns whether a missing dependency has arrived since: then the bundle has to be read again.
    bool NeedsReload() const;
    // Takes over the file and the dependencies of `newerBundle`, a newer reading of the same bundle. Assets that were
    // handed out stay as they are.
    void UpdateFrom(LoadedBundle& newerBundle);

    // Returns null when the bundle has no such asset. It isn't searched again then.
    engine::Ptr<engine::Asset> LoadAsset(const std::string& name, const engine::TypeInfo& type);
    template <class T>
    engine::Ptr<T> LoadAsset(const std::string& name) {
        return LoadAsset(name, engine::TypeOf<T>()).template As<T>();
    }
    // Calls back with the asset, or with null. Start it as a task of a component.
    engine::Task LoadAssetAsync(std::string name, const engine::TypeInfo& type, LoadedCallback onLoaded);

    // Closes the file if all its assets are in memory.
    void UnloadSelf();
    // Closes the file, and forgets the assets. They stay usable for those who have them.
    void Unload();
    // Gives back the references to the dependencies.
    void UnloadDependencies();

private:
    struct Dependency {
        engine::Ptr<LoadedBundle> bundle;
        int32_t revision;  // the dependency's m_revision when this bundle was read
    };
    using AssetKey = std::pair<std::string, const engine::TypeInfo*>;  // the name in lower case

    const engine::Ptr<engine::Asset>* FindLoadResult(const AssetKey& key) const;
    void LogAssetOfClosedBundle(const AssetKey& key) const;
    void MarkUsed();

    std::string m_abName;
    engine::Ptr<engine::Bundle> m_bundle;
    int32_t m_referencedCount;
    std::vector<Dependency> m_dependencies;
    std::vector<std::string> m_missingDependencies;
    int32_t m_revision = 0;   // how often UpdateFrom was called
    double m_unloadTime = 0;  // the time of the last use, in UnscaledTime
    bool m_persistent = false;
    std::map<AssetKey, engine::Ptr<engine::Asset>> m_dicAssetCache;
};

}  // namespace QEND
