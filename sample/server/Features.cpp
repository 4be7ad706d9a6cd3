#include "server/Feature.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr std::array<const Feature*, 0> features;
    return features;
}

}  // namespace sample
