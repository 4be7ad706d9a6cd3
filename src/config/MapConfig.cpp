#include "config/MapConfig.h"

namespace QEND {

void MapConfig::Describe(engine::Type<MapConfig>& type) {
    using Self = MapConfig;
    type.Methods<&Self::GetMapConfig, &Self::GetCollectionConfig, &Self::GetPortalConfig, &Self::GetTrapConfig,
                 &Self::GetPositionConfig>()
        .Properties<&Self::Maps, &Self::CacheCollectionConfig, &Self::CachePortalConfig>()
        .Methods<&Self::GetMapName, &Self::GetMapID>();
}

// Searches the rows each time, since their names change with the language.
int32_t MapConfig::GetMapID(const std::string& name) const {
    if (name.empty()) return 0;
    for (const auto& [id, map] : m_CacheMapConfig) {
        if (map->Get<std::string>("name") == name) return id;
    }
    return 0;
}

}  // namespace QEND
