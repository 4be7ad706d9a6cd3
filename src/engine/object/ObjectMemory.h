// Memory for scene objects and components. Those of one size lie side by side, in whole lines of the processor's cache,
// and the memory of a freed object is used for the next one of its size. Any thread may call these functions.
#pragma once

#include <cstddef>

namespace engine {

class ObjectMemory {
public:
    static void* Allocate(size_t size);
    static void Free(void* memory, size_t size);
    // Returns how many bytes were set aside, which may be more than were asked for.
    static size_t SizeOf(const void* memory);
};

}  // namespace engine
