// The seed of random tests. It is always 1, so that a failure can be repeated, unless the environment variable SEED
// gives another number.
#pragma once

#include <cstdlib>

inline unsigned Seed() {
    const char* asked = std::getenv("SEED");
    return asked ? static_cast<unsigned>(std::atoi(asked)) : 1;
}
