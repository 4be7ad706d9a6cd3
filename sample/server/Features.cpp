#include "server/Feature.h"

#include "server/Arena.h"
#include "server/Chat.h"
#include "server/Day.h"
#include "server/Quests.h"
#include "server/Wanted.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat, &quests, &wanted, &day, &arena};
    return features;
}

}  // namespace sample
