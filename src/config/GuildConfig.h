// The tables of guilds.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define GUILD_TABLES(TABLE)                                \
    TABLE(m_CachePrayConfig, "t_guildpray", GetPrayConfig) \
    TABLE(m_CacheTitleConfig, "t_guildtitle")

class GuildConfig : public engine::Record {
public:
    static void Describe(engine::Type<GuildConfig>& type) {
        using Self = GuildConfig;
        GUILD_TABLES(CONFIG_DESCRIBE)
        type.Method("GetTitleName", &GuildConfig::GetTitleName);
    }
    GuildConfig(){GUILD_TABLES(CONFIG_READ)}

    // What a member in this position is called.
    std::string GetTitleName(int32_t pos) const {
        return Column<std::string>(FindRow(m_CacheTitleConfig, pos), "posname");
    }

    CONFIG_MEMBERS(GUILD_TABLES)
};

}  // namespace QEND
