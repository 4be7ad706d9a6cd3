// The seed of a random test. It is the same each time, so that what fails comes back; SEED=7 looks further.
#pragma once

#include <cstdlib>

inline unsigned Seed() {
    const char* asked = std::getenv("SEED");
    return asked ? static_cast<unsigned>(std::atoi(asked)) : 1;
}
