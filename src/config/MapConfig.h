// The tables of maps and of what stands on them.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

#define MAP_TABLES(TABLE)                                               \
    TABLE(m_CacheMapConfig, "t_map", GetMapConfig)                      \
    TABLE(m_CacheCollectionConfig, "t_collection", GetCollectionConfig) \
    TABLE(m_CachePortalConfig, "t_portal", GetPortalConfig)             \
    TABLE(m_CacheTrapConfig, "t_trap", GetTrapConfig)                   \
    TABLE(m_CachePositionConfig, "t_position", GetPositionConfig)

class MapConfig : public engine::Record {
public:
    static void Describe(engine::Type<MapConfig>& type);
    MapConfig();

    const ConfigRows& Maps() const { return m_CacheMapConfig; }
    const ConfigRows& CacheCollectionConfig() const { return m_CacheCollectionConfig; }
    const ConfigRows& CachePortalConfig() const { return m_CachePortalConfig; }
    std::string GetMapName(int32_t id) const { return Column<std::string>(GetMapConfig(id), "name"); }
    // The first map of that name, 0 without one.
    int32_t GetMapID(const std::string& name) const;

    CONFIG_MEMBERS(MAP_TABLES)
    std::unordered_map<std::string, int32_t> m_NameToID;
};

}  // namespace QEND
