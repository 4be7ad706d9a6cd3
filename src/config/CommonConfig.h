// The tables that many parts of the game share: models, notices, sounds, activities, and which functions are open.
#pragma once

#include <set>

#include "config/ConfigTables.h"

namespace QEND {

#define COMMON_TABLES(TABLE)                                                                     \
    TABLE(m_CacheSystemNoticeConfig, "ConfigData.CommonConfig.SysNotice", GetSystemNoticeConfig) \
    TABLE(m_CacheNoticeConfig, "ConfigData.ChatConfig.Notice", GetNoticeConfig)                  \
    TABLE(m_CacheActivityConfig, "ConfigData.ActivityConfig.Activity")                           \
    TABLE(m_CrownCfg, "ConfigData.CrownConfig.CrownCfg", GetCrownConfig)                         \
    TABLE(m_CacheCampConfig, "ConfigData.CommonConfig.Camp", GetCampConfig)                      \
    TABLE(m_CacheAudioConfig, "ConfigData.CommonConfig.AudioDesc", GetAudioConfig)               \
    TABLE(m_CacheAnimationConfig, "ConfigData.CommonConfig.Animation", GetAnimationConfig)       \
    TABLE(m_CacheTeamTargetConfig, "ConfigData.CommonConfig.TeamTarget", GetTeamTargetConfig)    \
    TABLE(m_PanelIndexCfg, "t_panelindex", GetPanelIndexConfig)                                  \
    TABLE(m_FuncOpen, "ConfigData.CommonConfig.FuncOpen")                                        \
    TABLE(m_levelFuncOpen, "ConfigData.CommonConfig.LevelFuncOpen")                              \
    TABLE(m_CacheModelConfig, "ConfigData.NpcConfig.Model", GetModelConfig)                      \
    TABLE(m_CacheHorseConfig, "ConfigData.HorseConfig.Horse", GetHorseConfig)                    \
    TABLE(m_CacheZhanNuConfig, "ConfigData.ZhanNuConfig.ZhanNu", GetZhanNuConfig)                \
    TABLE(m_CacheZhanNuShiZhuangConfig, "ConfigData.ZhanNuConfig.ShiZhuang", GetZhanNuShiZhuangConfig)

class CommonConfig : public engine::Record {
public:
    static void Describe(engine::Type<CommonConfig>& type);
    CommonConfig();

    std::optional<std::string> GetEmoji(int32_t id) const;
    // Whether one of them has this picture.
    bool IsEmoji(std::string_view picture) const;
    std::string GetActivityName(int32_t id) const {
        return Column<std::string>(FindRow(m_CacheActivityConfig, id), "name");
    }
    // What starts a cutscene.
    const ConfigRows& Animations() const { return m_CacheAnimationConfig; }
    const ConfigRows& TeamTarget() const { return m_CacheTeamTargetConfig; }

    // The functions of the game in the order in which they open.
    const std::vector<int32_t>& FuncOpenOrder() const { return m_FuncOpenOrder; }
    bool IsDefaultOpen(int32_t id) const { return m_DefaultOpen.contains(id); }
    // Whether the main player's level alone opens it.
    bool IsLevelOpen(int32_t id) const;
    // The row that tells when a function opens.
    const ConfigRow& GetLevelOpen(int32_t id) const;

    CONFIG_MEMBERS(COMMON_TABLES)
    engine::OrderedMap<int32_t, std::string> m_CacheEmojiConfig;
    std::vector<int32_t> m_FuncOpenOrder;
    std::set<int32_t> m_DefaultOpen;
};

}  // namespace QEND
