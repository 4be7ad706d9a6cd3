/*
 * Maps a bundle's name to the loader at work on it, so that further requests can join that loader.
 * BundleLoader enters itself in Init and leaves in OnLoaded.
 */
#include "res/BundleLoaderCtrl.h"

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "res/BundleLoader.h"

namespace QEND {

BundleLoaderCtrl& BundleLoaderCtrl::Instance() { return engine::Shared<BundleLoaderCtrl>(); }

void BundleLoaderCtrl::AddBundleLoader(const std::string& abName, engine::Ptr<BundleLoader> loader) {
    // If the name is taken, try_emplace keeps the first loader and the new one is only logged.
    if (!m_BundleLoaders.try_emplace(abName, std::move(loader)).second)
        log::Error("包已经在加载中了，你又重复加载了，包名：" + abName);
}

void BundleLoaderCtrl::RemoveBundleLoader(const std::string& abName) {
    if (m_BundleLoaders.erase(abName) == 0) log::Error("移出失败，包不在在加载队列中，包名：" + abName);
}

engine::Ptr<BundleLoader> BundleLoaderCtrl::GetBundleLoader(const std::string& abName) const {
    return engine::Find(m_BundleLoaders, abName);
}

}  // namespace QEND
