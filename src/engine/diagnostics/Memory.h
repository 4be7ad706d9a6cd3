// What the program takes in memory, in bytes.
#pragma once

#include <cstddef>

#include "engine/assets/Asset.h"

namespace engine {

class SceneObject;

struct Memory {
    size_t reserved = 0;  // held by the program now
    size_t unused = 0;    // the part of it that waits to be used again
    size_t heap = 0;      // taken from the system for all that is made while running
    size_t heapUsed = 0;

    static Memory Now();
};

// An asset with its content; an object with its components, but not with what lies below it.
size_t SizeOf(const Asset& asset);
size_t SizeOf(const SceneObject& object);

}  // namespace engine
