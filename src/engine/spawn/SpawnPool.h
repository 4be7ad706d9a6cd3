// Keeps instances of templates for reuse; unused ones are below its own object. Each instance that it gives out has the
// poses, layers and activity of its template. Fields of components and places of UI are not put back: components that
// need this do it in their own hooks (OnEnabled, OnDisabled, "OnReturned"). An instance with a component that is made
// only once, such as a script, is not reused.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Find.h"
#include "engine/object/Component.h"

namespace engine {

class SpawnPool : public Component {
public:
    static void Describe(Type<SpawnPool>& type);

    struct Settings {
        int32_t preparedCount = 0;  // inactive, so that their creation hooks wait for the first use
        int32_t limit = 0;          // most instances in use at a time; 0 = no limit
        bool reuseOldest = false;   // at the limit, take back the instance that has been out longest
        // Unused instances beyond this number are destroyed, `cullCount` of them every `cullDelay` seconds; -1 = none.
        int32_t maxIdle = -1;
        double cullDelay = 90;
        int32_t cullCount = 5;
    };

    // Creates a pool for copies of this template, under the template's own name unless another is given.
    void CreatePool(const SceneObject& source, const Settings& settings, const std::string& name = {});
    bool HasPool(std::string_view name) const { return pools_.find(name) != pools_.end(); }

    // Returns an active instance; null when there is no such pool, or when its limit is reached and it does not
    // `reuseOldest`.
    SceneObject* Spawn(std::string_view name, Transform* parent = nullptr);
    // Returns whether the instance comes from this pool and is in use.
    bool IsOut(const Ref<SceneObject>& instance) const;
    // Takes an instance back. Does nothing when it is not in use.
    void Despawn(const Ref<SceneObject>& instance);

    void OnFrame() override;
    // Destroys the unused instances. Those in use live on as plain objects.
    void OnDestroyed() override;

private:
    struct Pool {
        Ref<SceneObject> source;
        Settings settings;
        std::vector<Ref<SceneObject>> idle;   // the last one returned is used first
        std::vector<Ref<SceneObject>> inUse;  // oldest first
        double cullAt = -1;
    };

    SceneObject* CopySource(Pool& pool);

    using PoolByInstance = std::unordered_map<Ref<SceneObject>, Pool*>;

    void SetPoolOfInstance(const Ref<SceneObject>& instance, Pool& pool);

    TextMap<Pool> pools_;
    PoolByInstance poolByInstance_;  // the pool of each instance that is in use
    // Entries taken out of `poolByInstance_`, kept for the next instances.
    std::vector<PoolByInstance::node_type> spareEntries_;
};

}  // namespace engine
