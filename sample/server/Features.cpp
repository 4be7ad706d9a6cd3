#include "server/Feature.h"

#include <array>

namespace sample {

// Each stands in a file of its own name.
extern const Feature commands;

std::span<const Feature* const> Features() {
    static constexpr std::array features{&commands};
    return features;
}

}  // namespace sample
