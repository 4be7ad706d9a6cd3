#include "config/ActorConfig.h"

namespace QEND {

void ActorConfig::Describe(engine::Type<ActorConfig>& type) {
    type.Method("GetMonsterConfig", &ActorConfig::GetMonsterConfig)
        .Method("GetNPCConfig", &ActorConfig::GetNPCConfig)
        .Method("GetChangeConfig", &ActorConfig::GetChangeConfig)
        .Method("GetPlayerInfoConfig", &ActorConfig::GetPlayerInfoConfig)
        .Method("GetLevelUpConfig", &ActorConfig::GetLevelUpConfig)
        .Method("GetDianFengConfig", &ActorConfig::GetDianFengConfig)
        .Method("GetCollectionConfig", &ActorConfig::GetCollectionConfig)
        .Method("GetEquipEnumConfig", &ActorConfig::GetEquipEnumConfig)
        .Property("MonsterConfig", &ActorConfig::MonsterConfig)
        .Property("NPCConfig", &ActorConfig::NPCConfig)
        .Method("GetWorldBossName", &ActorConfig::GetWorldBossName)
        .Method("GetMagicGardenName", &ActorConfig::GetMagicGardenName);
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
