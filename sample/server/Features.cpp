#include "server/Feature.h"

#include "server/Chat.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Teams.h"

namespace sample {

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat, &friends, &teams, &guilds, &letters};
    return features;
}

}  // namespace sample
