// The guilds as the server keeps them, and the functions that all features for guilds share. Joining and leaving is in
// Guilds.cpp, what a guild owns and its members learn in GuildGrowth.cpp, alliances in Alliances.cpp.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "data/GuildData.h"
#include "engine/text/Json.h"
#include "server/World.h"

namespace sample {

enum GuildResult : int8_t {
    GUILD_OK = 0,
    GUILD_REFUSED = 1,
    GUILD_NAME_TAKEN = 2,
    GUILD_TOO_POOR = 3,
    GUILD_FULL = 4,
    GUILD_HAS_ONE = 5
};

constexpr int32_t guildSkills = 8;

struct GuildMember {
    int64_t id = 0;
    int32_t pos = QEND::GUILD_POS_MEM;
    int32_t contribution = 0, totalContribution = 0;
    int64_t joinedAt = 0;
};

struct GuildNews {
    int32_t kind = 0;
    int64_t time = 0;
    std::string text;
};

struct Guild {
    int64_t id = 0;
    std::string name, notice;
    int32_t level = 1;
    double capital = 0;
    bool open = false;  // everybody may join
    int32_t openFromLevel = 1;
    std::array<int32_t, guildSkills> skills{};  // the level up to which its members may learn each skill
    std::vector<GuildMember> members = {};
    std::vector<int64_t> applicants = {}, allianceApplicants = {};  // roles, and guilds that want an alliance
    int64_t ally = 0;
    std::vector<GuildNews> news = {};
};

struct Guilds {
    std::vector<Guild> all;
    int64_t nextId = 2;  // by 0 and 1 the game asks for its own guild
};

// Everything that a role has from its guilds.
struct RoleGuildGrowth {
    std::array<int32_t, guildSkills> skills{};
    std::array<int64_t, 3> lastPrayerDays{};  // the day of the last prayer of each kind
    std::array<int32_t, 4> aid{}, offeredAid{};
    int32_t aidLevel = 0;
    int64_t lastRewardDay = 0;
};

// Return null when there is no such guild, or the role belongs to none.
Guild* FindGuild(World& world, int64_t id);
Guild* FindGuildOfRole(World& world, int64_t roleId);
// Returns the role's guild if it has at least this position there, else null.
Guild* FindGuildOfOfficer(World& world, const Role& role, int32_t minPosition);

GuildMember* MemberOf(Guild& guild, int64_t roleId);
// Also finds a master who does not play now.
Role* FindGuildMaster(World& world, const Guild& guild);
size_t MemberLimit(const Guild& guild);
int64_t PowerOf(World& world, const Guild& guild);
// Returns a guild's name as a parameter of a notice.
std::string NameForNotice(const Guild& guild);

// Adds a line to the guild's news.
void AddNews(Guild& guild, int32_t kind, const std::string& text);

// Write and read the guilds of the accounts file.
engine::Json WriteGuilds(const World& world);
void ReadGuilds(World& world, const engine::Json& json);

}  // namespace sample
