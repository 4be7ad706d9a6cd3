// The memory that the program takes, in bytes.
#pragma once

#include <cstddef>

#include "engine/assets/Asset.h"

namespace engine {

class SceneObject;

struct Memory {
    size_t reserved = 0;  // all memory that the program holds now
    size_t unused = 0;    // the free part of the heap, which will be used again
    size_t heap = 0;      // taken from the system for everything that is made while the program runs
    size_t heapUsed = 0;  // the part of the heap that is in use

    static Memory Now();
};

// The size of an asset with its content, or of an object with its components, but without the objects below it.
size_t OwnMemorySizeOf(const Asset& asset);
size_t OwnMemorySizeOf(const SceneObject& object);

}  // namespace engine
