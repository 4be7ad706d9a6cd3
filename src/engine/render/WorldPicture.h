// How finely the world is drawn, as the player can afford it. The UI over it has all pixels of the window in any case.
// `Shared<WorldPicture>()`.
#pragma once

#include <cstdint>

namespace engine {

struct WorldPicture {
    float share = 1;  // of the window's rows and of its columns
    // Of each pixel, which make edges smooth: 1, 2 or 4. None of it with a lesser share, and only 4 count where the
    // processor draws: there each costs as much as a pixel.
    int32_t samples = 2;
    bool shadows = true;      // that the sun throws
    bool softShadows = true;  // with soft edges, which cost more
};

}  // namespace engine
