// The tables of monsters, non-player characters, morphs, professions and levels.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

#define ACTOR_TABLES(TABLE)                                             \
    TABLE(m_CacheMonsterConfig, "t_monster", GetMonsterConfig)          \
    TABLE(m_CacheNPCConfig, "t_npc", GetNPCConfig)                      \
    TABLE(m_CacheChangeConfig, "t_change", GetChangeConfig)             \
    TABLE(m_CachePlayerInfoConfig, "t_playerinfo", GetPlayerInfoConfig) \
    TABLE(m_CacheLevelUpConfig, "t_lvup", GetLevelUpConfig)             \
    TABLE(m_CacheDianFengConfig, "t_dianfenglvup", GetDianFengConfig)   \
    TABLE(m_CacheWorlBossConfig, "t_worldboss")                         \
    TABLE(m_CacheMagicGardenConfig, "t_magicgarden")                    \
    TABLE(m_CacheCollectionConfig, "t_collection", GetCollectionConfig) \
    TABLE(m_CachetEquipEnumConfig, "t_equipenum", GetEquipEnumConfig)

class ActorConfig : public engine::Record {
public:
    static void Describe(engine::Type<ActorConfig>& type);
    ActorConfig();

    const ConfigRows& MonsterConfig() const { return m_CacheMonsterConfig; }
    const ConfigRows& NPCConfig() const { return m_CacheNPCConfig; }
    std::string GetWorldBossName(int32_t id) const;
    // What grows or lives at a place of the garden.
    std::string GetMagicGardenName(int32_t id) const;

    CONFIG_MEMBERS(ACTOR_TABLES)
};

}  // namespace QEND
