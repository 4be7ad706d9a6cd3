// Remembers the poses, layers and switches that a copy has from its template, of all its objects. Back in its pool it
// has them again, but for places of UI.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace engine {

class AsMade : public Component {
public:
    static void Describe(Type<AsMade>& type) { type.Base<Component>(); }

    // Of a fresh copy, before its hooks run.
    static void Remember(SceneObject& copy);
    // First calls "OnReturned" on all its parts that have it, so that they drop what was still to happen to them.
    // Whether the copy itself is active is left to the pool. False when it can't serve again: something in it is made
    // once.
    static bool Restore(SceneObject& copy);

private:
    struct Part {
        Ref<SceneObject> object;
        Vec3 position, scale;
        Quat rotation;
        int32_t layer;
        bool active;
    };

    void Add(SceneObject& object);

    std::vector<Part> parts_;  // the object itself first
    bool isMadeOnce_ = false;
};

}  // namespace engine
