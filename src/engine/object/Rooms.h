// Memory for scene objects and components: those of one size stand side by side, in whole lines of the processor's
// cache, and what one leaves the next gets. Any thread may take and give.
#pragma once

#include <cstddef>

namespace engine {

class Rooms {
public:
    static void* Take(size_t size);
    static void GiveBack(void* memory, size_t size);
    // How large the room is that was taken.
    static size_t SizeOf(const void* memory);
};

}  // namespace engine
