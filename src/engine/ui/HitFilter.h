// For components that let pointers through some places of the graphics on and below their object.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

class Camera;

class HitFilter {
public:
    // False lets a pointer at this point of the screen pass on to what lies beneath. `camera` draws the canvas; none
    // when the canvas has no camera.
    virtual bool IsRaycastLocationValid(Vec2 screen, Camera* camera) = 0;

protected:
    ~HitFilter() = default;
};

}  // namespace engine
