// The bundles in memory, by name. A bundle that has had no users for a while is removed.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "engine/text/OrderedMap.h"
#include "res/LoadedBundle.h"

namespace QEND {

class LoadedBundleCtrl : public engine::Record {
public:
    static void Describe(engine::Type<LoadedBundleCtrl>& type);

    static LoadedBundleCtrl& Instance();

    // Sets which bundles are never unloaded, in place of those that were set before.
    void SetPersistentBundles(const std::vector<std::string>& names);
    // Adds a bundle, in place of an older one with this name.
    void AddLoadedBundle(const engine::Ptr<LoadedBundle>& bundle);

    // Returns null when the bundle isn't in memory.
    engine::Ptr<LoadedBundle> Find(const std::string& abName) const;
    // Adds a reference to the bundle. Returns null when it isn't in memory.
    engine::Ptr<LoadedBundle> ReferenceLoadedBundle(const std::string& abName);
    // Removes a reference from the bundle. Returns null when it isn't in memory.
    engine::Ptr<LoadedBundle> UnReferenceLoadedBundle(const std::string& abName);

    void RemoveLoadedBundle(const std::string& abName);
    // Removes the bundle, unless somebody uses it.
    void HandRemoveBundle(const std::string& abName);
    // Removes the bundles without users, or only those that have been unused for long enough. Returns how many were
    // removed.
    size_t ClearNoneRefBundle(bool onlyTimeout);

    size_t Count() const { return m_loadedBundles.size(); }

private:
    engine::OrderedMap<std::string, engine::Ptr<LoadedBundle>> m_loadedBundles;
    std::unordered_set<std::string> m_persistentBundles;
};

}  // namespace QEND
