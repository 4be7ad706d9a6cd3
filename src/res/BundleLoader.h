// Loads a bundle: first its dependencies, then its own file. A further request for a bundle that is being loaded joins
// this loader. Only a request that can't wait loads the bundle at once; those who wait get that bundle, too.
#pragma once

#include <vector>

#include "engine/assets/BundleRequest.h"
#include "res/LoadedBundle.h"
#include "res/Loader.h"

namespace QEND {

class BundleLoader : public Loader {
public:
    static constexpr LoaderType Kind = BUNDLE;
    BundleLoader() : Loader(Kind) {}

    // `path` is the bundle's file. The callback may be empty; `parent`, a loader that needs this bundle, may be null. A
    // manifest's bundle has no dependencies.
    void Init(std::string path, std::string abName, LoadedCallback refCallback, bool async,
              const engine::Ptr<BundleLoader>& parent, bool manifest = false);
    void AddHandleCallBack(LoadedCallback callback);
    void AddParent(const engine::Ptr<BundleLoader>& parent);
    // Called when a dependency has been loaded, with a reference for this bundle. `child` is null when it can't be
    // loaded: then this bundle is loaded without it.
    void ChildLoadEnd(const std::string& abName, const engine::Ptr<LoadedBundle>& child);

    void Load() override;
    void Update() override;
    void Reset() override;

private:
    void StartLoad();
    void OnLoaded(const engine::Ptr<engine::Bundle>& bundle);
    // Returns whether a loader of that bundle waits for this one, directly or through others.
    bool IsDependencyOf(const std::string& parentName) const;

    std::string m_abName;
    engine::Ptr<engine::BundleRequest> m_abRequest;
    double m_startTime = 0;
    std::vector<engine::Ptr<BundleLoader>> m_parents;
    std::vector<std::string> m_childs;  // dependencies that are still being loaded
    bool allChildsPassed = false;       // all dependencies have been requested
    std::vector<engine::Ptr<LoadedBundle>> m_dependencies;
    std::vector<std::string> m_missingDependencies;  // dependencies that are not yet on this device
    std::vector<LoadedCallback> m_onRefLoaded;
};

}  // namespace QEND
