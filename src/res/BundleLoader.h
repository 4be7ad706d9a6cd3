// Loads a bundle: first those that it depends on, then its own file. Everybody who asks for a bundle while it loads
// joins its loader; only who cannot wait loads it himself, and those who wait then have it, too.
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

    // `path` is the bundle's file. The callback and the parent, which waits for this bundle, may be none. The bundle of
    // a manifest depends on no other.
    void Init(std::string path, std::string abName, LoadedCallback refCallback, bool async,
              const engine::Ptr<BundleLoader>& parent, bool manifest = false);
    void AddHandleCallBack(LoadedCallback callback);
    void AddParent(const engine::Ptr<BundleLoader>& parent);
    // A bundle that this one depends on is there, with a reference for this one, or cannot be had: then this one goes
    // on without it.
    void ChildLoadEnd(const std::string& abName, const engine::Ptr<LoadedBundle>& child);

    void Load() override;
    void Update() override;
    void Reset() override;

private:
    void StartLoad();
    void OnLoaded(const engine::Ptr<engine::Bundle>& bundle);
    // Whether a loader of that bundle waits for this one, directly or through others.
    bool IsAwaitedBy(const std::string& abName) const;

    std::string m_abName;
    engine::Ptr<engine::BundleRequest> m_abRequest;
    double m_startTime = 0;
    std::vector<engine::Ptr<BundleLoader>> m_parents;
    std::vector<std::string> m_childs;  // still awaited
    bool allChildsPassed = false;       // each has been asked for
    std::vector<engine::Ptr<LoadedBundle>> m_dependencies;
    std::vector<std::string> m_missing;  // those whose package is still to come
    std::vector<LoadedCallback> m_onRefLoaded;
};

}  // namespace QEND
