// The light and fog of a scene: a component that the scene's file sets like any other.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

struct LightValues {
    // What light reaches everything from all sides.
    Color ambient{0.4f, 0.4f, 0.45f, 1};
    // The one lamp that is far away. Its angles are those of an object that shines along its forward axis.
    Color sun{1, 0.96f, 0.88f, 1};
    Vec3 sunAngles{50, 330, 0};

    // What cameras with `Clear::Sky` show where nothing is.
    Color sky{0.55f, 0.7f, 0.9f, 1};
    Color horizon{0.85f, 0.9f, 0.95f, 1};

    // Between the two distances from the camera the fog takes over.
    bool fog = false;
    Color fogColor{0.8f, 0.85f, 0.9f, 1};
    float fogStart = 50, fogEnd = 300;
};

class SceneLight : public Component, public LightValues {
public:
    static void Describe(Type<SceneLight>& type);

    // Those of the one that was enabled last, or the values above.
    static const LightValues& Current();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
