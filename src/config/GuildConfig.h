// The tables of guilds.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

class GuildConfig : public engine::Record {
public:
    static void Describe(engine::Type<GuildConfig>& type) {
        type.Methods<&GuildConfig::GetPrayConfig, &GuildConfig::GetTitleName>();
    }

    // Returns the title of a member with this rank.
    std::string GetTitleName(int32_t pos) const {
        return Column<std::string>(FindRow(m_CacheTitleConfig, pos), "posname");
    }

    const ConfigRow& GetPrayConfig(int32_t id) const { return FindRow(m_CachePrayConfig, id); }

private:
    ConfigRows m_CachePrayConfig = ReadRows("t_guildpray");
    ConfigRows m_CacheTitleConfig = ReadRows("t_guildtitle");
};

}  // namespace QEND
