// The table of the statues that stand on the maps.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define STATUE_TABLES(TABLE) TABLE(m_CacheStatueConfig, "t_statue", GetStatueConfig)

class StatueConfig : public engine::Record {
public:
    static void Describe(engine::Type<StatueConfig>& type) {
        using Self = StatueConfig;
        STATUE_TABLES(CONFIG_DESCRIBE)
    }
    StatueConfig(){STATUE_TABLES(CONFIG_READ)}

    CONFIG_MEMBERS(STATUE_TABLES)
};

}  // namespace QEND
