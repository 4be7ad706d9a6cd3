#include "config/MapConfig.h"

namespace QEND {

void MapConfig::Describe(engine::Type<MapConfig>& type) {
    type.Method("GetMapConfig", &MapConfig::GetMapConfig)
        .Method("GetCollectionConfig", &MapConfig::GetCollectionConfig)
        .Method("GetPortalConfig", &MapConfig::GetPortalConfig)
        .Method("GetTrapConfig", &MapConfig::GetTrapConfig)
        .Method("GetPositionConfig", &MapConfig::GetPositionConfig)
        .Property("Maps", &MapConfig::Maps)
        .Property("CacheCollectionConfig", &MapConfig::CacheCollectionConfig)
        .Property("CachePortalConfig", &MapConfig::CachePortalConfig)
        .Method("GetMapName", &MapConfig::GetMapName)
        .Method("GetMapID", &MapConfig::GetMapID);
}

// Another language changes the names in the rows.
int32_t MapConfig::GetMapID(const std::string& name) const {
    if (name.empty()) return 0;
    for (const auto& [id, map] : m_CacheMapConfig) {
        if (map->Get<std::string>("name") == name) return id;
    }
    return 0;
}

}  // namespace QEND
