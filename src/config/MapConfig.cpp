#include "config/MapConfig.h"

#include "engine/base/Find.h"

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

MapConfig::MapConfig() {
    BuildIndex("t_map", m_CacheMapConfig, [&](int32_t id, const ConfigRow& map) {
        auto name = map->Get<std::string>("name");
        if (!name.empty()) m_NameToID.try_emplace(std::move(name), id);
    });
}

int32_t MapConfig::GetMapID(const std::string& name) const { return engine::Lookup(m_NameToID, name); }

}  // namespace QEND
