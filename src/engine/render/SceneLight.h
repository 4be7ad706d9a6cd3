// The light and fog of a scene: a component that the scene's file sets like any other.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

struct LightValues {
    // Light that reaches everything from all sides.
    Color ambient{0.4f, 0.4f, 0.45f, 1};
    // The light of the sun. It shines along the forward axis of an object that is turned by `sunAngles`, in degrees.
    Color sun{1, 0.96f, 0.88f, 1};
    Vec3 sunAngles{50, 330, 0};

    // The colours that cameras with `Clear::Sky` show behind everything, high up and at the horizon.
    Color sky{0.55f, 0.7f, 0.9f, 1};
    Color horizon{0.85f, 0.9f, 0.95f, 1};

    // Whether there is fog. It gets thicker from `fogStart` to `fogEnd` units from the camera.
    bool fog = false;
    Color fogColor{0.8f, 0.85f, 0.9f, 1};
    float fogStart = 50, fogEnd = 300;
};

class SceneLight : public Component, public LightValues {
public:
    static void Describe(Type<SceneLight>& type);

    // The values of the SceneLight that was enabled last, or the defaults above.
    static const LightValues& Current();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
