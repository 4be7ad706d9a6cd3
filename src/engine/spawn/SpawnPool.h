// Keeps instances of templates for reuse, idle ones below its own object. Whoever gets one finds the poses, layers and
// switches of its template. Fields of components and places of UI stay as the last user left them: the hooks that run
// at each spawn and despawn see to that. One with something that is made once, such as a script, serves once.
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
        int32_t madeInAdvance = 0;  // inactive, so that their creation hooks wait for the first use
        int32_t limit = 0;          // most that are out at a time; 0 = none
        bool reuseOldest = false;   // at the limit, take back the instance that has been out longest
        int32_t keepIdle = -1;      // surplus idle ones go after `cullDelay` seconds, some at a time; -1 = all stay
        double cullDelay = 90;
        int32_t cullAtOnce = 5;
    };

    // A pool for this template, under the template's own name unless another is given.
    void CreatePool(const SceneObject& source, const Settings& settings, const std::string& name = {});
    bool HasPool(std::string_view name) const { return pools_.find(name) != pools_.end(); }

    // An active instance, or none without such a pool and at its limit.
    SceneObject* Spawn(std::string_view name, Transform* parent = nullptr);
    // Whether this pool gave the instance out and has not got it back.
    bool IsOut(const Ref<SceneObject>& instance) const;
    // Takes an instance back, below the pool's own object; one that is not out is left alone.
    void Despawn(const Ref<SceneObject>& instance);

    void OnFrame() override;
    // Idle instances end with the pool, those that are out live on as plain objects.
    void OnDestroyed() override;

private:
    struct Pool {
        Ref<SceneObject> source;
        Settings settings;
        std::vector<Ref<SceneObject>> idle;  // the last returned goes out first
        std::vector<Ref<SceneObject>> out;   // oldest first
        double cullAt = -1;
    };

    SceneObject* Make(Pool& pool);

    using Users = std::unordered_map<Ref<SceneObject>, Pool*>;

    void Enter(const Ref<SceneObject>& instance, Pool& pool);

    TextMap<Pool> pools_;
    Users users_;                          // which pool an instance belongs to while it is out
    std::vector<Users::node_type> spare_;  // places in there for the next ones
};

}  // namespace engine
