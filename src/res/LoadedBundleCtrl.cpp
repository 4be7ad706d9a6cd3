/*
 * Holds the bundles in memory by name and counts their users through LoadedBundle. Dropping a
 * reference never removes a bundle; ClearNoneRefBundle or HandRemoveBundle does that later, so a
 * bundle asked for again in between needs no new read. Removal unloads the bundle, which in turn
 * lowers the counts of its dependencies.
 */
#include "res/LoadedBundleCtrl.h"

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "res/FileHelper.h"

namespace QEND {

void LoadedBundleCtrl::Describe(engine::Type<LoadedBundleCtrl>& type) {
    using Self = LoadedBundleCtrl;
    type.StaticProperties<&Self::Instance>()
        .Methods<&Self::SetPersistentBundles, &Self::AddLoadedBundle, &Self::ReferenceLoadedBundle,
                 &Self::UnReferenceLoadedBundle, &Self::RemoveLoadedBundle, &Self::HandRemoveBundle,
                 &Self::ClearNoneRefBundle>();
}

LoadedBundleCtrl& LoadedBundleCtrl::Instance() { return engine::Shared<LoadedBundleCtrl>(); }

engine::Ptr<LoadedBundle> LoadedBundleCtrl::Find(const std::string& abName) const {
    return engine::Find(m_loadedBundles, abName);
}

void LoadedBundleCtrl::SetPersistentBundles(const std::vector<std::string>& names) {
    m_persistentBundles.clear();
    for (const std::string& name : names) {
        std::string abName = FileHelper::CheckBundleName(name);
        // A bundle in memory gets the mark now; one that is loaded later gets it in
        // AddLoadedBundle.
        if (auto bundle = Find(abName)) bundle->SetPersistent(true);
        m_persistentBundles.insert(std::move(abName));
    }
}

void LoadedBundleCtrl::AddLoadedBundle(const engine::Ptr<LoadedBundle>& bundle) {
    const std::string& name = bundle->Name();
    if (auto old = Find(name)) {
        log::Warning("已经有同名的资源包加载完了: {0}，不应该出现该情况，将被新的覆盖", name);
        // Done whatever its count is; the references on the old object are not carried over to the
        // new one.
        old->Unload();
    }
    bundle->SetPersistent(m_persistentBundles.contains(name));
    m_loadedBundles[name] = bundle;
}

engine::Ptr<LoadedBundle> LoadedBundleCtrl::ReferenceLoadedBundle(const std::string& abName) {
    auto bundle = Find(abName);
    if (bundle) bundle->SetReferencedCount(bundle->ReferencedCount() + 1);
    return bundle;
}

engine::Ptr<LoadedBundle> LoadedBundleCtrl::UnReferenceLoadedBundle(const std::string& abName) {
    auto bundle = Find(abName);
    if (bundle)
        bundle->SetReferencedCount(bundle->ReferencedCount() - 1);
    else
        log::Warning("卸载包失败，不存在该包： " + abName);
    return bundle;
}

// Doesn't look at the reference count; callers that care check IsCanRemove first.
void LoadedBundleCtrl::RemoveLoadedBundle(const std::string& abName) {
    auto bundle = Find(abName);
    if (!bundle) return log::Warning("移除加载完的包失败，不存在该包：" + abName);
    bundle->Unload();
    m_loadedBundles.erase(abName);
}

void LoadedBundleCtrl::HandRemoveBundle(const std::string& abName) {
    auto bundle = Find(abName);
    if (bundle && bundle->IsCanRemove()) return RemoveLoadedBundle(abName);
    log::Warning((bundle ? "手动移除包失败，该包还被引用中： " : "移除加载完的包失败，不存在该包： ") + abName);
}

size_t LoadedBundleCtrl::ClearNoneRefBundle(bool onlyTimeout) {
    // The names are copied because RemoveLoadedBundle erases from the map during the loop.
    std::vector<std::string> names;
    for (const auto& [name, bundle] : m_loadedBundles) names.push_back(name);
    size_t countBefore = m_loadedBundles.size();
    for (const std::string& name : names) {
        auto bundle = Find(name);
        // Removing a bundle can free its dependencies during the pass: without onlyTimeout, one
        // whose turn is still to come can go too, while an earlier one waits for the next call.
        // With onlyTimeout it stays, as its idle time has just begun anew.
        if (bundle->IsCanRemove() && (!onlyTimeout || bundle->IsTimeOut())) RemoveLoadedBundle(name);
    }
    return countBefore - m_loadedBundles.size();
}

}  // namespace QEND
