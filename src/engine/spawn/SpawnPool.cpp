/*
 * Lends out copies of template objects by name. Spawn moves a copy from a pool's `idle` list to
 * `inUse`, making one with CopySource when none is idle, and Despawn resets it and puts it back.
 * `poolByInstance_` lets Despawn find the pool from the instance alone. OnFrame thins out pools
 * that keep too many idle copies.
 */
#include "engine/spawn/SpawnPool.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/spawn/PoolSnapshot.h"
#include "engine/tween/Tweens.h"

namespace engine {

void SpawnPool::Describe(Type<SpawnPool>& type) {
    type.Base<Component>()
        .Methods<&SpawnPool::HasPool>()
        .Methods<&SpawnPool::Spawn>()
        .Defaults(Value())
        .Methods<&SpawnPool::IsOut, &SpawnPool::Despawn>();
}

SceneObject* SpawnPool::CopySource(Pool& pool) {
    if (!pool.source) return nullptr;
    Runtime& runtime = Runtime::Current();
    SceneObject* instance = runtime.CopyDetached(pool.source.Get());
    // The snapshot comes first, so that it holds the copy as the template made it, before it is
    // switched off and moved below the pool.
    PoolSnapshot::SaveState(*instance);
    instance->SetActive(false);
    instance->GetTransform().SetParent(&GetTransform(), false);
    return instance;
}

void SpawnPool::CreatePool(const SceneObject& source, const Settings& settings, const std::string& name) {
    Pool& pool = pools_[name.empty() ? source.Name() : name];
    pool.source = const_cast<SceneObject*>(&source);
    pool.settings = settings;
    // A limit of 5 cuts a preparedCount of 8 to 5; a limit of 0 means none, so all 8 are made.
    // Copies already idle under this name count, too.
    int32_t count = settings.limit > 0 ? std::min(settings.preparedCount, settings.limit) : settings.preparedCount;
    while (static_cast<int32_t>(pool.idle.size()) < count) pool.idle.push_back(CopySource(pool));
}

SceneObject* SpawnPool::Spawn(std::string_view name, Transform* parent) {
    auto found = pools_.find(name);
    if (found == pools_.end()) return nullptr;
    Pool& pool = found->second;
    std::erase_if(pool.idle, [](const Ref<SceneObject>& instance) { return !instance; });
    // Destroyed instances have to leave both the list and the map, or they would still count
    // towards the limit.
    std::erase_if(pool.inUse, [this](const Ref<SceneObject>& instance) {
        return !instance && (poolByInstance_.erase(instance), true);
    });
    if (pool.settings.limit > 0 && static_cast<int32_t>(pool.inUse.size()) >= pool.settings.limit) {
        if (!pool.settings.reuseOldest) return nullptr;
        // Spawn appends to `inUse`, so the front is the oldest. If it can't be reused, Despawn
        // destroys it, and a new copy is made below when none is idle.
        Despawn(pool.inUse.front());
    }
    if (pool.idle.empty()) {
        SceneObject* newInstance = CopySource(pool);
        if (!newInstance) return nullptr;
        pool.idle.push_back(newInstance);
    }
    // The copy that came back last goes out first, while OnFrame culls from the front, so those
    // idle the longest are destroyed.
    Ref<SceneObject> instance = pool.idle.back();
    pool.idle.pop_back();
    pool.inUse.push_back(instance);
    SetPoolOfInstance(instance, pool);
    if (parent) instance->GetTransform().SetParent(parent, false);
    instance->SetActive(true);
    return instance.Get();
}

// Refills a map node that Despawn has extracted, which saves an allocation. The map keeps a
// pointer to the pool, so the elements of `pools_` must not move while instances are out.
void SpawnPool::SetPoolOfInstance(const Ref<SceneObject>& instance, Pool& pool) {
    if (spareEntries_.empty()) {
        poolByInstance_[instance] = &pool;
        return;
    }
    spareEntries_.back().key() = instance;
    spareEntries_.back().mapped() = &pool;
    poolByInstance_.insert(std::move(spareEntries_.back()));
    spareEntries_.pop_back();
}

bool SpawnPool::IsOut(const Ref<SceneObject>& instance) const { return instance && poolByInstance_.contains(instance); }

void SpawnPool::Despawn(const Ref<SceneObject>& given) {
    auto entry = poolByInstance_.find(given);
    if (!given || entry == poolByInstance_.end()) return;
    Ref<SceneObject> instance = given;  // `given` may be an element of the lists that change here
    Pool& pool = *entry->second;
    // The instance leaves the map and the list before any hook runs, so a hook that despawns it
    // again does nothing.
    spareEntries_.push_back(poolByInstance_.extract(entry));
    std::erase(pool.inUse, instance);
    Tweens::CancelBelow(*instance);
    Ref<SpawnPool> self = this;
    instance->SetActive(false);
    // The hooks may have destroyed the instance or the pool.
    if (!instance) return;
    if (!self || !PoolSnapshot::RestoreForReuse(*instance)) return Runtime::Current().Destroy(instance);
    instance->GetTransform().SetParent(&GetTransform(), false);
    pool.idle.push_back(instance);
}

void SpawnPool::OnFrame() {
    double now = Runtime::Current().Time().time;
    for (auto& [name, pool] : pools_) {
        int32_t surplus = static_cast<int32_t>(pool.idle.size()) - pool.settings.maxIdle;
        if (pool.settings.maxIdle < 0 || surplus <= 0) {
            pool.cullAt = -1;
        } else if (pool.cullAt < 0) {
            // With maxIdle 5, cullCount 3 and 12 idle copies, the surplus of 7 has to last for
            // cullDelay. Then 3 are destroyed, and the remaining surplus of 4 waits anew. A cullAt
            // of -1 means that no wait is running.
            pool.cullAt = now + pool.settings.cullDelay;
        } else if (now >= pool.cullAt) {
            for (int32_t i = std::min(surplus, pool.settings.cullCount); i > 0; --i) {
                Runtime::Current().Destroy(pool.idle.front());
                pool.idle.erase(pool.idle.begin());
            }
            pool.cullAt = -1;
        }
    }
}

void SpawnPool::OnDestroyed() {
    for (auto& [name, pool] : pools_) {
        // Covers idle copies only. Those in use are just forgotten when the map is cleared below.
        for (const auto& instance : pool.idle) Runtime::Current().DestroyNow(instance);
    }
    pools_.clear();
    poolByInstance_.clear();
}

}  // namespace engine
