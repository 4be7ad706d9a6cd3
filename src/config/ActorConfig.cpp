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
    const ConfigRow& place = FindRow(m_CacheMagicGardenConfig, id);
    if (!place) return {};
    int32_t thing = Column<int32_t>(place, "id");
    bool monster = Column<int32_t>(place, "type") == 1;
    return Column<std::string>(monster ? GetMonsterConfig(thing) : GetCollectionConfig(thing), "name");
}

}  // namespace QEND
