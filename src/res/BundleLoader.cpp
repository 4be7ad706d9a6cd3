/*
 * Loads a bundle after its dependencies and shares the result among all who asked for it. Init
 * requests each dependency with this loader as the parent; each reports back through ChildLoadEnd,
 * and the last one lets this loader's own file start through LoadModule. OnLoaded then turns the
 * waiting callbacks and parents into references on a LoadedBundle and hands it out. Completion
 * thus climbs from the innermost dependencies to the bundle first requested.
 */
#include "res/BundleLoader.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "res/BundleLoaderCtrl.h"
#include "res/FileHelper.h"
#include "res/LoadModule.h"
#include "res/LoadedBundleCtrl.h"
#include "res/RecordeBundles.h"

namespace QEND {

void BundleLoader::Init(std::string path, std::string abName, LoadedCallback refCallback, bool async,
                        const engine::Ptr<BundleLoader>& parent, bool manifest) {
    Loader::Init(std::move(path), nullptr, async);
    log::Info("Init BundleLoader path:{0}, name:{1}", Path(), abName);
    m_abName = std::move(abName);
    AddHandleCallBack(std::move(refCallback));
    AddParent(parent);
    BundleLoaderCtrl& running = BundleLoaderCtrl::Instance();
    // A loader for a request that can't wait may run beside one that is already registered. It
    // stays unregistered, which is why OnLoaded removes the entry only if it is its own.
    if (!running.GetBundleLoader(m_abName)) running.AddBundleLoader(m_abName, engine::Ptr(this));

    std::vector<std::string> dependencies;
    if (!manifest) dependencies = LoadModule::Instance()->GetDependencies(m_abName);
    for (const std::string& name : dependencies) {
        std::string child = FileHelper::CheckBundleName(name);
        // Bundles that depend on each other must not wait for each other.
        if (child == m_abName || IsDependencyOf(child)) continue;
        // Noted before the request, because the child may finish within that call, and
        // ChildLoadEnd then erases it from this list.
        m_childs.push_back(child);
        LoadModule::Instance()->LoadAssetBundle(child, nullptr, async, engine::Ptr(this));
    }
    // Until now an empty list proved nothing: of two children, the first may have finished before
    // the second was requested. From here on it means that all are done.
    allChildsPassed = true;
    if (m_childs.empty()) StartLoad();
}

void BundleLoader::AddHandleCallBack(LoadedCallback callback) {
    if (callback) m_onRefLoaded.push_back(std::move(callback));
}

void BundleLoader::AddParent(const engine::Ptr<BundleLoader>& parent) {
    if (parent) m_parents.push_back(parent);
}

// Climbs through the waiting parents. If A waits for B and B also needs A, the loader of B finds A
// here and skips it.
bool BundleLoader::IsDependencyOf(const std::string& parentName) const {
    return std::ranges::any_of(m_parents, [&](const auto& parent) {
        return parent->m_abName == parentName || parent->IsDependencyOf(parentName);
    });
}

void BundleLoader::ChildLoadEnd(const std::string& abName, const engine::Ptr<LoadedBundle>& child) {
    if (child)
        m_dependencies.push_back(child);
    else if (LoadModule::Instance()->IsAwaitingDownload(abName))
        m_missingDependencies.push_back(abName);
    // The name must be in the list, as erasing at its end is undefined. It is the checked name
    // that Init stored.
    m_childs.erase(std::ranges::find(m_childs, abName));
    if (allChildsPassed && m_childs.empty()) StartLoad();
}

void BundleLoader::StartLoad() { LoadModule::Instance()->StartLoad(engine::Ptr<Loader>(this), IsAsync()); }

void BundleLoader::Load() {
    Loader::Load();
    m_startTime = RealTime();
    auto loaded = LoadedBundleCtrl::Instance().Find(m_abName);
    // Null means that no file was opened; OnLoaded finds the bundle in memory by itself.
    if (loaded && !loaded->NeedsReload()) return OnLoaded(nullptr);
    RecordeBundles::Instance().Recorde(Path());
    if (IsAsync())
        m_abRequest = engine::Bundle::OpenInBackground(Path());
    else
        OnLoaded(engine::Bundle::Open(Path()));
}

void BundleLoader::Update() {
    if (m_state == LOADING && m_abRequest && m_abRequest->Done()) OnLoaded(m_abRequest->Result());
}

void BundleLoader::OnLoaded(const engine::Ptr<engine::Bundle>& bundle) {
    OnLoadCompleted({});
    BundleLoaderCtrl& running = BundleLoaderCtrl::Instance();
    if (running.GetBundleLoader(m_abName).Get() == this) running.RemoveBundleLoader(m_abName);

    // Each callback and each parent gets a reference.
    auto callbacks = std::exchange(m_onRefLoaded, {});
    // Both lists move into locals, so a callback that adds to this loader can't disturb the loops
    // below.
    auto parents = std::exchange(m_parents, {});
    auto count = static_cast<int32_t>(callbacks.size() + parents.size());
    auto newBundle = engine::New<LoadedBundle>(m_abName, bundle, count, std::exchange(m_dependencies, {}),
                                               std::exchange(m_missingDependencies, {}));
    // A request that couldn't wait may have loaded the bundle meanwhile.
    auto bundleInMemory = LoadedBundleCtrl::Instance().Find(m_abName);
    if (bundleInMemory) {
        bundleInMemory->SetReferencedCount(bundleInMemory->ReferencedCount() + count);
        // This must come before the next line, while the new object still has its dependencies.
        // That object is then dropped, so the references taken for it are given back.
        if (bundle && bundleInMemory->NeedsReload()) bundleInMemory->UpdateFrom(*newBundle);
        newBundle->UnloadDependencies();
    } else if (bundle) {
        double milliseconds = (RealTime() - m_startTime) * 1000;
        log::Info("Load {0} - {1} use {2}ms", Path(), IsAsync(), static_cast<int64_t>(milliseconds));
        LoadedBundleCtrl::Instance().AddLoadedBundle(newBundle);
        bundleInMemory = newBundle;
    } else {
        log::Info("加载包失败 " + Path());  // the reason has been logged already
        newBundle->UnloadDependencies();
    }
    for (const LoadedCallback& callback : callbacks) {
        engine::RunAndLogFailure(m_abName, [&] { callback(engine::ToValue(bundleInMemory)); });
    }
    for (const auto& parent : parents) parent->ChildLoadEnd(m_abName, bundleInMemory);
}

void BundleLoader::Reset() {
    Loader::Reset();
    m_abRequest = nullptr;
    allChildsPassed = false;
}

}  // namespace QEND
