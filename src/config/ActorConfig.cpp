/*
 * Describes ActorConfig for scripts and finds two kinds of names that take two lookups. A row of
 * the first table gives the id of a row in a second one, and that row's "name" is the result.
 */
#include "config/ActorConfig.h"

namespace QEND {

void ActorConfig::Describe(engine::Type<ActorConfig>& type) {
    using Self = ActorConfig;
    type.Methods<&Self::GetMonsterConfig, &Self::GetNPCConfig, &Self::GetChangeConfig, &Self::GetPlayerInfoConfig,
                 &Self::GetLevelUpConfig, &Self::GetDianFengConfig, &Self::GetCollectionConfig,
                 &Self::GetEquipEnumConfig>()
        .Properties<&Self::MonsterConfig, &Self::NPCConfig>()
        .Methods<&Self::GetWorldBossName, &Self::GetMagicGardenName>();
}

std::string ActorConfig::GetWorldBossName(int32_t id) const {
    const ConfigRow& boss = FindRow(m_CacheWorlBossConfig, id);
    return Column<std::string>(GetMonsterConfig(Column<int32_t>(boss, "monster")), "name");
}

std::string ActorConfig::GetMagicGardenName(int32_t id) const {
    const ConfigRow& gardenRow = FindRow(m_CacheMagicGardenConfig, id);
    // Ends here for an unknown place, before its missing type could select a table.
    if (!gardenRow) return {};
    int32_t rowId = Column<int32_t>(gardenRow, "id");
    // Type 1 means the id belongs to t_monster, any other type that it belongs to t_collection. A
    // row with id 30 and type 1 is thus named by row 30 of t_monster.
    bool isMonster = Column<int32_t>(gardenRow, "type") == 1;
    return Column<std::string>(isMonster ? GetMonsterConfig(rowId) : GetCollectionConfig(rowId), "name");
}

}  // namespace QEND
