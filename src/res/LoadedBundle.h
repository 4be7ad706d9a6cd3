// A bundle in memory: who holds it, and the assets that it has given so far. When it has given them all, its file is
// closed early. One that had to do without another, whose package is still to come, is read anew once that is here.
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
    // Seconds that a bundle which nobody holds stays.
    static constexpr double IdleTime = 30;

    static void Describe(engine::Type<LoadedBundle>& type);
    // `dependencies` have a reference each for this bundle; `missing` names those that are still to come.
    LoadedBundle(std::string abName, engine::Ptr<engine::Bundle> bundle, int32_t refCount,
                 const std::vector<engine::Ptr<LoadedBundle>>& dependencies = {},
                 std::vector<std::string> missing = {});

    const std::string& Name() const { return m_abName; }
    // None once its file is closed.
    const engine::Ptr<engine::Bundle>& Bundle() const { return m_bundle; }
    int32_t AssetCount() const { return m_bundle ? m_bundle->AssetCount() : 0; }

    int32_t ReferencedCount() const { return m_referencedCount; }
    void SetReferencedCount(int32_t count);
    bool Persistent() const { return m_persistent; }
    void SetPersistent(bool persistent) { m_persistent = persistent; }
    bool IsCanRemove() const { return !m_persistent && m_referencedCount <= 0; }
    bool IsTimeOut() const;
    // Whether everything that it needs is there.
    bool IsWhole() const;
    // Whether something that it did without has come since.
    bool IsOutdated() const;
    // Goes on as this one, which was read later. Assets that were given stay as they are.
    void Renew(LoadedBundle& later);

    // None when the bundle has no such asset, which is remembered.
    engine::Ptr<engine::Asset> LoadAsset(const std::string& name, const engine::TypeInfo& type);
    template <class T>
    engine::Ptr<T> LoadAsset(const std::string& name) {
        return LoadAsset(name, engine::TypeOf<T>()).template As<T>();
    }
    // To be started on a component.
    engine::Task LoadAssetAsync(std::string name, const engine::TypeInfo& type, LoadedCallback onLoaded);

    // Closes the file if every asset has been taken out of it.
    void UnloadSelf();
    // What was loaded stays usable for those who have it.
    void Unload();
    void UnloadDependencies();

private:
    struct Dependency {
        engine::Ptr<LoadedBundle> bundle;
        int32_t reading;  // its m_reading when this bundle was read
    };
    using AssetKey = std::pair<std::string, const engine::TypeInfo*>;  // the name in lower case

    const engine::Ptr<engine::Asset>* FindLoaded(const AssetKey& key) const;
    void LogClosed(const AssetKey& key) const;
    void Touch();

    std::string m_abName;
    engine::Ptr<engine::Bundle> m_bundle;
    int32_t m_referencedCount;
    std::vector<Dependency> m_dependencies;
    std::vector<std::string> m_missing;
    int32_t m_reading = 0;    // how often it was renewed
    double m_unloadTime = 0;  // of the last use
    bool m_persistent = false;
    std::map<AssetKey, engine::Ptr<engine::Asset>> m_dicAssetCache;
};

}  // namespace QEND
