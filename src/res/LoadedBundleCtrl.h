// The bundles in memory, by name. One that nobody has held for a while goes.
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

    // These bundles are never unloaded.
    void SetPersistentBundles(const std::vector<std::string>& names);
    // Takes the place of an older record of this name.
    void AddLoadedBundle(const engine::Ptr<LoadedBundle>& bundle);

    // None when the bundle is not there.
    engine::Ptr<LoadedBundle> Find(const std::string& abName) const;
    // One reference more, and one less. None when the bundle is not there.
    engine::Ptr<LoadedBundle> ReferenceLoadedBundle(const std::string& abName);
    engine::Ptr<LoadedBundle> UnReferenceLoadedBundle(const std::string& abName);

    void RemoveLoadedBundle(const std::string& abName);
    // Only when nobody holds it.
    void HandRemoveBundle(const std::string& abName);
    // Removes what nobody holds, or only what has been idle for long enough, and tells how many bundles went.
    size_t ClearNoneRefBundle(bool onlyTimeout);

    size_t Count() const { return m_loadedBundles.size(); }

private:
    engine::OrderedMap<std::string, engine::Ptr<LoadedBundle>> m_loadedBundles;
    std::unordered_set<std::string> m_persistentBundles;
};

}  // namespace QEND
