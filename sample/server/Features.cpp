#include "server/Feature.h"

#include "server/Arena.h"
#include "server/Chat.h"
#include "server/Day.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Quests.h"
#include "server/Teams.h"
#include "server/Wanted.h"

namespace sample {

extern const Feature commands;

std::span<const Feature* const> Features() {
    static constexpr const Feature* features[] = {&chat,    &commands, &friends, &teams, &guilds,
                                                  &letters, &quests,   &wanted,  &day,   &arena};
    return features;
}

}  // namespace sample
