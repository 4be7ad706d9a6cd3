// Remembers how a copy was when it had made itself, scripts and all: the poses, layers and switches of all its objects.
// A pool hands it out like that again, whatever its last user has done with it.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace engine {

class AsMade : public Component {
public:
    static void Describe(Type<AsMade>& type) { type.Base<Component>(); }

    // Of a copy of `source` that has been shown and that nobody has used yet. Later ones change nothing.
    static void Remember(SceneObject& copy, const Ref<SceneObject>& source);
    // Nothing happens to an object of which nothing is remembered. Its own switch is the pool's. All its parts are told
    // by "OnReused", if they have that: what they did once, on being made, is to come again.
    static void Restore(SceneObject& copy);

private:
    struct Part {
        Ref<SceneObject> object;
        Vec3 position, scale;
        Quat rotation;
        int32_t layer;
        bool active;
    };

    void Add(SceneObject& object, const Transform* source);

    std::vector<Part> parts_;  // the object itself first
};

}  // namespace engine
