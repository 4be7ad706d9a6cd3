/*
 * Gathers the features of the server in one fixed table and hands it out as a span.
 */
#include "server/Activities.h"
#include "server/Arena.h"
#include "server/Chat.h"
#include "server/Crowns.h"
#include "server/Day.h"
#include "server/Dungeons.h"
#include "server/Equipment.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Profile.h"
#include "server/Quests.h"
#include "server/Teams.h"
#include "server/Training.h"
#include "server/Wanted.h"

namespace sample {

// These two are declared here, the others by the headers above.
extern const Feature commands, shop;

std::span<const Feature* const> Features() {
    // Static, since the span that is returned merely points at the array and must outlive the
    // call.
    static constexpr const Feature* features[] = {
        &activities, &alliances, &arena,      &chat,        &commands,   &crowns, &day,     &departures,
        &dungeons,   &equipment, &friends,    &guildGrowth, &guildLists, &guilds, &letters, &profile,
        &quests,     &shop,      &teamSearch, &teams,       &training,   &wanted,
    };
    return features;
}

}  // namespace sample
