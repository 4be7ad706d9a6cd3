// The seed of random tests. It is always 1, so that a failure can be repeated, unless the environment variable SEED
// gives another number.
#pragma once

#include <cstdlib>

inline unsigned Seed() {
    const char* setting = std::getenv("SEED");
    return setting ? static_cast<unsigned>(std::atoi(setting)) : 1;
}
