// The tables that many parts of the game share: models, notices, sounds, activities, and which functions are open.
#pragma once

#include <set>

#include "config/ConfigTables.h"

namespace QEND {

class CommonConfig : public engine::Record {
public:
    static void Describe(engine::Type<CommonConfig>& type);
    CommonConfig();

    std::optional<std::string> GetEmoji(int32_t id) const;
    bool IsEmoji(std::string_view picture) const;
    std::string GetActivityName(int32_t id) const {
        return Column<std::string>(FindRow(m_CacheActivityConfig, id), "name");
    }
    // Returns the rows of the table "Animation": each says when which cutscene starts.
    const ConfigRows& Animations() const { return m_CacheAnimationConfig; }
    const ConfigRows& TeamTarget() const { return m_CacheTeamTargetConfig; }

    // Returns the ids of the game's functions, in the order in which they open.
    const std::vector<int32_t>& FuncOpenOrder() const { return m_FuncOpenOrder; }
    bool IsDefaultOpen(int32_t id) const { return m_DefaultOpen.contains(id); }
    // Returns whether the function opens by the player's level alone, and he has reached it.
    bool IsLevelOpen(int32_t id) const;
    // Returns the row that tells when a function opens.
    const ConfigRow& GetLevelOpen(int32_t id) const;

    const ConfigRow& GetSystemNoticeConfig(int32_t id) const { return FindRow(m_CacheSystemNoticeConfig, id); }
    const ConfigRow& GetNoticeConfig(int32_t id) const { return FindRow(m_CacheNoticeConfig, id); }
    const ConfigRow& GetCrownConfig(int32_t id) const { return FindRow(m_CrownCfg, id); }
    const ConfigRow& GetCampConfig(int32_t id) const { return FindRow(m_CacheCampConfig, id); }
    const ConfigRow& GetAudioConfig(int32_t id) const { return FindRow(m_CacheAudioConfig, id); }
    const ConfigRow& GetAnimationConfig(int32_t id) const { return FindRow(m_CacheAnimationConfig, id); }
    const ConfigRow& GetTeamTargetConfig(int32_t id) const { return FindRow(m_CacheTeamTargetConfig, id); }
    const ConfigRow& GetPanelIndexConfig(int32_t id) const { return FindRow(m_PanelIndexCfg, id); }
    const ConfigRow& GetModelConfig(int32_t id) const { return FindRow(m_CacheModelConfig, id); }
    const ConfigRow& GetHorseConfig(int32_t id) const { return FindRow(m_CacheHorseConfig, id); }
    const ConfigRow& GetZhanNuConfig(int32_t id) const { return FindRow(m_CacheZhanNuConfig, id); }
    const ConfigRow& GetZhanNuShiZhuangConfig(int32_t id) const { return FindRow(m_CacheZhanNuShiZhuangConfig, id); }

private:
    ConfigRows m_CacheSystemNoticeConfig = ReadRows("ConfigData.CommonConfig.SysNotice");
    ConfigRows m_CacheNoticeConfig = ReadRows("ConfigData.ChatConfig.Notice");
    ConfigRows m_CacheActivityConfig = ReadRows("ConfigData.ActivityConfig.Activity");
    ConfigRows m_CrownCfg = ReadRows("ConfigData.CrownConfig.CrownCfg");
    ConfigRows m_CacheCampConfig = ReadRows("ConfigData.CommonConfig.Camp");
    ConfigRows m_CacheAudioConfig = ReadRows("ConfigData.CommonConfig.AudioDesc");
    ConfigRows m_CacheAnimationConfig = ReadRows("ConfigData.CommonConfig.Animation");
    ConfigRows m_CacheTeamTargetConfig = ReadRows("ConfigData.CommonConfig.TeamTarget");
    ConfigRows m_PanelIndexCfg = ReadRows("t_panelindex");
    ConfigRows m_FuncOpen = ReadRows("ConfigData.CommonConfig.FuncOpen");
    ConfigRows m_levelFuncOpen = ReadRows("ConfigData.CommonConfig.LevelFuncOpen");
    ConfigRows m_CacheModelConfig = ReadRows("ConfigData.NpcConfig.Model");
    ConfigRows m_CacheHorseConfig = ReadRows("ConfigData.HorseConfig.Horse");
    ConfigRows m_CacheZhanNuConfig = ReadRows("ConfigData.ZhanNuConfig.ZhanNu");
    ConfigRows m_CacheZhanNuShiZhuangConfig = ReadRows("ConfigData.ZhanNuConfig.ShiZhuang");
    engine::OrderedMap<int32_t, std::string> m_CacheEmojiConfig;
    std::vector<int32_t> m_FuncOpenOrder;
    std::set<int32_t> m_DefaultOpen;
};

}  // namespace QEND
