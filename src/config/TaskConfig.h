// The tables of quests, one for each kind.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define TASK_TABLES(TABLE)                                          \
    TABLE(m_CacheMainConfig, "t_quest", GetMainConfig)              \
    TABLE(m_CacheDailyConfig, "t_dailyquest", GetDailyConfig)       \
    TABLE(m_CacheAgainstConfig, "t_againstquest", GetAgainstConfig) \
    TABLE(m_CacheGuildConfig, "t_guildquest", GetGuildConfig)       \
    TABLE(m_CacheBranchConfig, "t_questlevel", GetBranchConfig)     \
    TABLE(m_CacheTongjiConfig, "t_fengyao", GetTongjiConfig)

class TaskConfig : public engine::Record {
public:
    static void Describe(engine::Type<TaskConfig>& type) {
        using Self = TaskConfig;
        TASK_TABLES(CONFIG_DESCRIBE)
    }
    TaskConfig(){TASK_TABLES(CONFIG_READ)}

    CONFIG_MEMBERS(TASK_TABLES)
};

}  // namespace QEND
