#include "server/Feature.h"

#include "server/Chat.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat};
    return features;
}

}  // namespace sample
