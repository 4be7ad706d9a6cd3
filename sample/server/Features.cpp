#include "server/Feature.h"

#include "server/Chat.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Teams.h"

namespace sample {

extern const Feature commands;

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat, &commands, &friends, &teams, &guilds, &letters};
    return features;
}

}  // namespace sample
