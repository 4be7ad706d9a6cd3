#include "server/Equipment.h"
#include "server/Feature.h"
#include "server/Training.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {
        &equipment,
        &training,
    };
    return features;
}

}  // namespace sample
