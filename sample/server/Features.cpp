#include "server/Chat.h"
#include "server/Equipment.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Profile.h"
#include "server/Teams.h"
#include "server/Training.h"

namespace sample {

extern const Feature commands;

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {
        &chat, &commands, &equipment, &friends, &guilds, &letters, &profile, &teams, &training,
    };
    return features;
}

}  // namespace sample
