/*
 * Resets returned loaders and stores them by type in one shared pool.
 */
#include "res/LoaderPool.h"

#include "engine/object/Runtime.h"

namespace QEND {

LoaderPool& LoaderPool::Instance() { return engine::Shared<LoaderPool>(); }

void LoaderPool::RecycleLoader(const engine::Ptr<Loader>& loader) {
    loader->Reset();
    m_idle[loader->Type()].push_back(loader);
}

}  // namespace QEND
