#include "server/Feature.h"

namespace sample {

// Each stands in a file of its own name.
extern const Feature chat, commands;

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat, &commands};
    return features;
}

}  // namespace sample
