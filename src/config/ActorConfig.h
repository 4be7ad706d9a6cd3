// The tables of monsters, non-player characters, morphs, professions and levels.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

// The profession that holds a piece of its weapon in each hand.
constexpr int32_t dualBladeProfession = 4;

// Reads ten tables while the object is constructed and then answers lookups by id from these
// members, without changing them. Eight tables have a getter for a row; those of the world bosses
// and of the garden serve the two name methods instead, which go on to the monsters or
// collections. The getters return references, so a caller shouldn't keep one longer than this
// object. A row can be missing and is tested like a pointer before it is used directly.
class ActorConfig : public engine::Record {
public:
    static void Describe(engine::Type<ActorConfig>& type);

    // Gives the whole table by reference, for callers that go through the rows instead of asking
    // for one id. Describe offers it as a property.
    const ConfigRows& MonsterConfig() const { return m_CacheMonsterConfig; }
    const ConfigRows& NPCConfig() const { return m_CacheNPCConfig; }
    std::string GetWorldBossName(int32_t id) const;
    // Returns the name of what grows or lives at a place of the garden.
    std::string GetMagicGardenName(int32_t id) const;

    const ConfigRow& GetMonsterConfig(int32_t id) const { return FindRow(m_CacheMonsterConfig, id); }
    const ConfigRow& GetNPCConfig(int32_t id) const { return FindRow(m_CacheNPCConfig, id); }
    const ConfigRow& GetChangeConfig(int32_t id) const { return FindRow(m_CacheChangeConfig, id); }
    const ConfigRow& GetPlayerInfoConfig(int32_t id) const { return FindRow(m_CachePlayerInfoConfig, id); }
    const ConfigRow& GetLevelUpConfig(int32_t id) const { return FindRow(m_CacheLevelUpConfig, id); }
    const ConfigRow& GetDianFengConfig(int32_t id) const { return FindRow(m_CacheDianFengConfig, id); }
    const ConfigRow& GetCollectionConfig(int32_t id) const { return FindRow(m_CacheCollectionConfig, id); }
    const ConfigRow& GetEquipEnumConfig(int32_t id) const { return FindRow(m_CachetEquipEnumConfig, id); }

private:
    // These initializers run for each ActorConfig that is constructed, so another object calls
    // ReadRows for all the tables again.
    ConfigRows m_CacheMonsterConfig = ReadRows("t_monster");
    ConfigRows m_CacheNPCConfig = ReadRows("t_npc");
    ConfigRows m_CacheChangeConfig = ReadRows("t_change");
    ConfigRows m_CachePlayerInfoConfig = ReadRows("t_playerinfo");
    ConfigRows m_CacheLevelUpConfig = ReadRows("t_lvup");
    ConfigRows m_CacheDianFengConfig = ReadRows("t_dianfenglvup");
    ConfigRows m_CacheWorlBossConfig = ReadRows("t_worldboss");
    ConfigRows m_CacheMagicGardenConfig = ReadRows("t_magicgarden");
    ConfigRows m_CacheCollectionConfig = ReadRows("t_collection");
    ConfigRows m_CachetEquipEnumConfig = ReadRows("t_equipenum");
};

}  // namespace QEND
