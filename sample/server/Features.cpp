#include "server/Chat.h"
#include "server/Equipment.h"
#include "server/Feature.h"
#include "server/Profile.h"
#include "server/Training.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {
        &chat,
        &equipment,
        &profile,
        &training,
    };
    return features;
}

}  // namespace sample
