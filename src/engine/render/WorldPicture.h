// With how many of the window's pixels the world is drawn. The UI over it has all of them. `Shared<WorldPicture>()`.
#pragma once

namespace engine {

struct WorldPicture {
    float share = 1;  // of the rows and of the columns
};

}  // namespace engine
