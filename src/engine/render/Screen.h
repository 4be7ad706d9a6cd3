// The size of the window's drawing area, or of the one a game without a window pretends to have. `Shared<Screen>()`;
// the window and the tests set it.
#pragma once

#include "engine/math/Vector.h"

namespace engine {

struct Screen {
    int32_t width = 1920, height = 1080;
    Vec2 Size() const { return {float(width), float(height)}; }
};

}  // namespace engine
