// The chat, in channels and between two players, and notices of the server.
#pragma once

#include <string>
#include <string_view>

namespace sample {

struct Feature;
struct Role;
struct World;

extern const Feature chat;

// Says something to all who play, in every map. "{item:2}" shows an item.
void SayToWorld(World& world, const Role& speaker, std::string_view text);
// Says something to the speaker's team.
void SayToTeam(World& world, const Role& speaker, std::string_view text);

// Sends one player a row of the game's system notices. Parameters are "type,value" each, with "#" between them.
void Inform(const Role& role, int32_t notice, const std::string& parameters = {});
// Like `Inform`, and gives the player back what he has typed for this request.
void InformAndRestoreTypedText(const Role& role, int32_t notice, const std::string& parameters = {});
// Tells somebody in a team or a guild who leads it now.
void InformOfNewLeader(const Role& role, const Role& leader);
// Sends everybody a row of the game's notices.
void Announce(World& world, int32_t notice, const std::string& parameters = {});
// Returns a role's name as a parameter of a notice.
std::string NameForNotice(const Role& role);

// Rows of ConfigData.CommonConfig.SysNotice. The server logs at its start which of these the content lacks.
enum SystemNotice : int32_t {
    NOTICE_NOT_HERE = 2,
    NOTICE_NO_TEAM = 3,
    NOTICE_NO_GUILD = 4,
    NOTICE_NOBODY = 5,
    NOTICE_NOT_POSSIBLE = 6,
    NOTICE_LETTER_NOT_SENT = 7,
    NOTICE_LETTER_SENT = 8,
    NOTICE_TOO_POOR = 9,
    NOTICE_NO_ROOM = 10,
    NOTICE_REFUSES = 11,
    NOTICE_ASKED = 12,
    NOTICE_ALLIANCE_WANTED = 13,
    NOTICE_GUILD_WANTED = 14,
    NOTICE_FRIENDS = 15,
    NOTICE_FRIENDSHIP_ENDED = 16,
    NOTICE_NEW_TEAMMATE = 17,
    NOTICE_LEFT_TEAM = 18,
    NOTICE_REMOVED_FROM_TEAM = 19,
    NOTICE_LEADS = 20,
    NOTICE_JOINED_GUILD = 21,
    NOTICE_LEFT_GUILD = 22,
    NOTICE_GUILD_OVER = 23,
    NOTICE_NEW_GUILD_RANK = 24,
    NOTICE_ALLIED = 25,
    NOTICE_ALLIANCE_ENDED = 26,
    NOTICE_GONE_AHEAD = 27,
    NOTICE_LEFT_DUNGEON = 28,
    NOTICE_WON = 29,
    NOTICE_BEATEN = 30,
    NOTICE_HAS_TEAM_OR_GUILD = 31,
    NOTICE_LEADER_INVITES = 32,
    NOTICE_STAYS = 33,
    NOTICE_TOO_SOON = 34,
    NOTICE_LIST_FULL = 35,
    NOTICE_NOT_SAVED = 36,
    NOTICE_YOU_LEAD = 37,
    NOTICE_YOU_STAY = 38,
    NOTICE_HAS_WON = 39,
    NOTICE_LOOKS_FOR_MATES = 40,
    NOTICE_REMOVED_FROM_GUILD = 41,
    NOTICE_IN_GUILD = 42,
    NOTICES_END
};
enum Notice : int32_t { NOTICE_WELCOME = 1, NOTICE_GUILD = 2 };

}  // namespace sample
