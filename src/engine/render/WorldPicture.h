// How finely the world is drawn, as the player can afford it. The UI over it has all pixels of the window in any case.
// `Shared<WorldPicture>()`.
#pragma once

#include <cstdint>

namespace engine {

struct WorldPicture {
    float share = 1;  // of the window's rows and of its columns
    // How often each pixel is drawn, so that edges are smooth: 1, 2 or 4 times. With a lesser share it is always once.
    // Where the processor draws, 2 count as 1: there each time costs as much as the first.
    int32_t samples = 2;
    bool shadows = true;      // that the sun throws
    bool softShadows = true;  // with soft edges, which cost more
};

}  // namespace engine
