// The tables of quests, one for each kind.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

// Values of the column "kind" of t_quest.
enum MainQuestKind : int32_t { TalkQuest = 1, DungeonQuest = 14 };
// The values of "kind" for quests in which the player fights monsters.
constexpr int32_t fightQuestKinds[] = {2, 3, 10, 13};

// Every table is read when a TaskConfig is constructed, by the initializer of its member; the
// getters then only search the rows held here. They return references, not copies.
class TaskConfig : public engine::Record {
public:
    // A getter added below has to be listed here too, or it won't be part of the described type.
    static void Describe(engine::Type<TaskConfig>& type) {
        type.Methods<&TaskConfig::GetMainConfig, &TaskConfig::GetDailyConfig, &TaskConfig::GetAgainstConfig,
                     &TaskConfig::GetGuildConfig, &TaskConfig::GetBranchConfig, &TaskConfig::GetTongjiConfig>();
    }

    const ConfigRow& GetMainConfig(int32_t id) const { return FindRow(m_CacheMainConfig, id); }
    const ConfigRow& GetDailyConfig(int32_t id) const { return FindRow(m_CacheDailyConfig, id); }
    const ConfigRow& GetAgainstConfig(int32_t id) const { return FindRow(m_CacheAgainstConfig, id); }
    const ConfigRow& GetGuildConfig(int32_t id) const { return FindRow(m_CacheGuildConfig, id); }
    const ConfigRow& GetBranchConfig(int32_t id) const { return FindRow(m_CacheBranchConfig, id); }
    const ConfigRow& GetTongjiConfig(int32_t id) const { return FindRow(m_CacheTongjiConfig, id); }

private:
    ConfigRows m_CacheMainConfig = ReadRows("t_quest");
    ConfigRows m_CacheDailyConfig = ReadRows("t_dailyquest");
    ConfigRows m_CacheAgainstConfig = ReadRows("t_againstquest");
    ConfigRows m_CacheGuildConfig = ReadRows("t_guildquest");
    // The names differ here: an id passed to GetBranchConfig is searched in t_questlevel.
    ConfigRows m_CacheBranchConfig = ReadRows("t_questlevel");
    // Likewise, GetTongjiConfig searches t_fengyao, so its ids are those of that table and not of
    // t_quest.
    ConfigRows m_CacheTongjiConfig = ReadRows("t_fengyao");
};

}  // namespace QEND
