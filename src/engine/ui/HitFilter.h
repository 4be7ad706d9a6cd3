// A base for components that let pointers pass through some places of the graphics on and below their object.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

class Camera;

class HitFilter {
public:
    // Returns false to let a pointer at this point of the screen pass on to the graphics behind. `camera` draws the
    // canvas; null when the canvas has none.
    virtual bool IsRaycastLocationValid(Vec2 screen, Camera* camera) = 0;

protected:
    ~HitFilter() = default;
};

}  // namespace engine
