#include "config/ActorConfig.h"

namespace QEND {

void ActorConfig::Describe(engine::Type<ActorConfig>& type) {
    using Self = ActorConfig;
    ACTOR_TABLES(CONFIG_DESCRIBE)
    type.Property("MonsterConfig", &ActorConfig::MonsterConfig)
        .Property("NPCConfig", &ActorConfig::NPCConfig)
        .Method("GetWorldBossName", &ActorConfig::GetWorldBossName)
        .Method("GetMagicGardenName", &ActorConfig::GetMagicGardenName);
}

ActorConfig::ActorConfig(){ACTOR_TABLES(CONFIG_READ)}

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
