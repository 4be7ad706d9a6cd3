// Remembers the pose, layer and activity of each object in a fresh copy of a template. `RestoreForReuse` sets them
// again when the copy returns to its pool, except for places and rotations of UI rectangles, which follow from their
// layout.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace engine {

class PoolSnapshot : public Component {
public:
    static void Describe(Type<PoolSnapshot>& type) { type.Base<Component>(); }

    // Remembers the state of a fresh copy. Has to be called before the copy's hooks run.
    static void SaveState(SceneObject& copy);
    // Restores a copy for its next use. Also calls "OnReturned" on each of its objects, so that components drop what
    // they still had planned. Whether the copy itself is active is left to the pool. Returns false when the copy can't
    // be used again, since one of its components is NotReusable.
    static bool RestoreForReuse(SceneObject& copy);

private:
    struct Part {
        Ref<SceneObject> object;
        Vec3 position, scale;
        Quat rotation;
        int32_t layer;
        bool active;
    };

    void AddObjectTree(SceneObject& object);

    std::vector<Part> parts_;  // the object itself first
    bool isNotReusable_ = false;
};

}  // namespace engine
