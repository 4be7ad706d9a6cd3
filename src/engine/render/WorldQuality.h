// Sets how finely the world is drawn: slower devices need fewer pixels. The UI has all pixels of the screen
// (`Device::screenWidth`), which are fewer than the window's if the game has set them so. Use `Shared<WorldQuality>()`.
#pragma once

#include <cstdint>

namespace engine {

struct WorldQuality {
    float resolutionScale = 1;  // rows and columns of the world's picture, compared with those of the screen
    // The number of samples for each pixel, which make edges smooth: 1, 2 or 4. With a `resolutionScale` below 1 it is
    // always 1. Where the processor draws instead of a graphics card, 2 counts as 1, since there each sample costs as
    // much as the first.
    int32_t samples = 2;
    bool shadows = true;      // the sun throws shadows
    bool softShadows = true;  // with soft edges, which cost more
};

}  // namespace engine
