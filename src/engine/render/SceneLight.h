// The light and fog of a scene. `Shared<SceneLight>()`; scene files set it, the window reads it.
#pragma once

#include "engine/render/Texture.h"

namespace engine {

struct SceneLight {
    // What light reaches everything from all sides.
    Color ambient{0.4f, 0.4f, 0.45f, 1};
    // The one lamp that is far away. Its angles are those of an object that shines along its forward axis.
    Color sun{1, 0.96f, 0.88f, 1};
    Vec3 sunAngles{50, -30, 0};

    // What cameras with `Clear::Sky` show where nothing is.
    Color sky{0.55f, 0.7f, 0.9f, 1};
    Color horizon{0.85f, 0.9f, 0.95f, 1};

    // Between the two distances from the camera the fog takes over.
    bool fog = false;
    Color fogColor{0.8f, 0.85f, 0.9f, 1};
    float fogStart = 50, fogEnd = 300;
};

void Describe(Type<SceneLight>& type);

}  // namespace engine
