// The tables of maps and of what stands on them.
#pragma once

#include "config/ConfigTables.h"

namespace QEND {

// Values of the column "type" of t_map: the purpose of a map.
enum ESceneType : int32_t {
    SCENE_TYPE_WORLD = 1,
    SCENE_TYPE_INSTANCE = 2,
    // Here and in SCENE_TYPE_BATTLE a dead player is revived without being asked, when the countdown is over.
    SCENE_TYPE_DUEL = 12,
    SCENE_TYPE_BATTLE = 14,
    SCENE_TYPE_PERSONBOSS = 20,
    SCENE_TYPE_GUILD_WAR = 25,
    SCENE_TYPE_DUNGEON = 31,  // monsters wait until its fight begins
    SCENE_TYPE_ZHIYUANFB = 32,
    SCENE_TYPE_DUNGEON_QUEST = 41,
    SCENE_TYPE_ARENA = 42,
    SCENE_TYPE_CRWON = 43,
    SCENE_TYPE_MOSHEN = 51,  // here the player has one more skill button (SkillCell_Moshen)
    SCENE_TYPE_GARDEN = 62
};

class MapConfig : public engine::Record {
public:
    static void Describe(engine::Type<MapConfig>& type);

    const ConfigRows& Maps() const { return m_CacheMapConfig; }
    const ConfigRows& CacheCollectionConfig() const { return m_CacheCollectionConfig; }
    const ConfigRows& CachePortalConfig() const { return m_CachePortalConfig; }
    std::string GetMapName(int32_t id) const { return Column<std::string>(GetMapConfig(id), "name"); }
    int32_t GetSceneType(int32_t mapId) const { return Column<int32_t>(GetMapConfig(mapId), "type"); }
    // Returns the first map of that name; 0 when there is none.
    int32_t GetMapID(const std::string& name) const;

    const ConfigRow& GetMapConfig(int32_t id) const { return FindRow(m_CacheMapConfig, id); }
    const ConfigRow& GetCollectionConfig(int32_t id) const { return FindRow(m_CacheCollectionConfig, id); }
    const ConfigRow& GetPortalConfig(int32_t id) const { return FindRow(m_CachePortalConfig, id); }
    const ConfigRow& GetTrapConfig(int32_t id) const { return FindRow(m_CacheTrapConfig, id); }
    const ConfigRow& GetPositionConfig(int32_t id) const { return FindRow(m_CachePositionConfig, id); }

private:
    ConfigRows m_CacheMapConfig = ReadRows("t_map");
    ConfigRows m_CacheCollectionConfig = ReadRows("t_collection");
    ConfigRows m_CachePortalConfig = ReadRows("t_portal");
    ConfigRows m_CacheTrapConfig = ReadRows("t_trap");
    ConfigRows m_CachePositionConfig = ReadRows("t_position");
};

}  // namespace QEND
