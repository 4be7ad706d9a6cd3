/*
 * Keeps the guilds in one list inside the world's feature data and answers questions about them,
 * such as which guild a role belongs to, who leads it, how strong it is and how many members it
 * holds. Lookups walk the lists from the front and return pointers into them, so a pointer is good
 * only until guilds or members are added or removed. The writer and the reader for the accounts
 * file use the same keys and the same positions within arrays, so both must change together.
 */
#include "server/GuildBook.h"

#include <algorithm>

#include "data/ChatMessage.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "server/Accounts.h"
#include "server/Guilds.h"

namespace sample {

using engine::Json;

Guild* FindGuild(World& world, int64_t id) {
    return engine::Find(world.featureData.GetOrAdd<Guilds>().all, id, &Guild::id);
}

// Searches the members of one guild after another. The first match wins, so the other functions
// rely on a role being a member of one guild at a time.
Guild* FindGuildOfRole(World& world, int64_t roleId) {
    return engine::FindIf(world.featureData.GetOrAdd<Guilds>().all, [&](const Guild& guild) {
        return engine::Contains(guild.members, roleId, &GuildMember::id);
    });
}

Guild* FindGuildOfOfficer(World& world, const Role& role, int32_t minPosition) {
    Guild* guild = FindGuildOfRole(world, role.id);
    // MemberOf cannot return null here, because the guild was found through this very member.
    // Higher position numbers outrank lower ones.
    return guild && MemberOf(*guild, role.id)->pos >= minPosition ? guild : nullptr;
}

GuildMember* MemberOf(Guild& guild, int64_t roleId) { return engine::Find(guild.members, roleId, &GuildMember::id); }

Role* FindGuildMaster(World& world, const Guild& guild) {
    const GuildMember* master = engine::Find(guild.members, QEND::GUILD_POS_MASTER, &GuildMember::pos);
    // Null has two causes: no member holds the master's position, or the world finds no role for
    // his id.
    return master ? world.FindRole(master->id) : nullptr;
}

// Level 1 gives 30 places, level 5 gives 70.
size_t MemberLimit(const Guild& guild) { return 20 + static_cast<size_t>(guild.level) * 10; }

int64_t PowerOf(World& world, const Guild& guild) {
    double power = 0;
    for (const GuildMember& member : guild.members) {
        // A member whose role is not found adds nothing to the sum.
        if (const Role* role = world.FindRole(member.id)) power += role->Get(QEND::eaPower);
    }
    // Fractions are cut once, after adding: 10.6 and 10.6 give 21, not 20.
    return static_cast<int64_t>(power);
}

std::string NameForNotice(const Guild& guild) {
    return engine::Format("{0},{1},{2}", int32_t{QEND::CHAT_PARAM_GUILD}, guild.id, guild.name);
}

void AddNews(Guild& guild, int32_t kind, const std::string& text) {
    constexpr size_t maxNews = 50;
    guild.news.push_back({kind, World::UnixTime(), text});
    // New lines go to the back, so the front holds the oldest one. The 51st line pushes out the
    // first.
    if (guild.news.size() > maxNews) guild.news.erase(guild.news.begin());
}

Json WriteGuilds(const World& world) {
    Json list = Json::Array();
    // The world is const here, so this looks the guilds up without creating them, and null is
    // written as an empty list.
    const auto* guilds = world.featureData.Find<Guilds>();
    for (const Guild& guild : guilds ? guilds->all : std::vector<Guild>()) {
        Json members = Json::Array(), news = Json::Array();
        // Members and news are written as bare arrays without keys. ReadGuilds takes them apart by
        // position, so the order here is part of the file format.
        for (const GuildMember& member : guild.members)
            members.Add(
                Json::Array({member.id, member.pos, member.contribution, member.totalContribution, member.joinedAt}));
        for (const GuildNews& item : guild.news) news.Add(Json::Array({item.kind, item.time, item.text}));
        list.Add(Json::Object({{"id", guild.id},
                               {"name", guild.name},
                               {"notice", guild.notice},
                               {"level", guild.level},
                               {"capital", guild.capital},
                               {"open", guild.open},
                               {"openFrom", guild.openFromLevel},
                               {"skills", WriteNumbers(guild.skills)},
                               {"members", members},
                               {"applicants", WriteNumbers(guild.applicants)},
                               {"allies", WriteNumbers(guild.allianceApplicants)},
                               {"ally", guild.ally},
                               {"news", news}}));
    }
    return list;
}

void ReadGuilds(World& world, const Json& json) {
    auto& guilds = world.featureData.GetOrAdd<Guilds>();
    for (const Json& entry : json.Items()) {
        Guild guild{.id = entry.At("id").Int(), .name = entry.At("name").Text(), .notice = entry.At("notice").Text()};
        guild.level = ReadRequiredInt(entry, "level");
        guild.capital = entry.At("capital").Number();
        guild.open = entry.At("open").Bool();
        guild.openFromLevel = ReadRequiredInt(entry, "openFrom");
        ReadNumbers(entry.At("skills"), guild.skills);
        guild.ally = entry.At("ally").Int();
        for (const Json& member : entry.At("members").Items()) {
            const auto& numbers = member.Items();
            guild.members.push_back({numbers.at(0).Int(), ReadInt(numbers.at(1)), ReadInt(numbers.at(2)),
                                     ReadInt(numbers.at(3)), numbers.at(4).Int()});
        }
        ReadNumbers(entry.At("applicants"), guild.applicants);
        ReadNumbers(entry.At("allies"), guild.allianceApplicants);
        for (const Json& item : entry.At("news").Items())
            guild.news.push_back({ReadInt(item.Items().at(0)), item.Items().at(1).Int(), item.Items().at(2).Text()});
        // Keeps the next id above each id that was read, in whatever order they come: ids 2, 9 and
        // 4 lead to 3, 10 and 10.
        guilds.nextId = std::max(guilds.nextId, guild.id + 1);
        guilds.all.push_back(std::move(guild));
    }
}

// Returns 0 for a role without a guild.
int64_t GuildIdOf(World& world, const Role& role) {
    const Guild* guild = FindGuildOfRole(world, role.id);
    return guild ? guild->id : 0;
}

std::string GuildNameOf(World& world, const Role& role) {
    const Guild* guild = FindGuildOfRole(world, role.id);
    return guild ? guild->name : "";
}

}  // namespace sample
