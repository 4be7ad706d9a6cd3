#include "config/CommonConfig.h"

#include <algorithm>

#include "data/PlayerData.h"

namespace QEND {

void CommonConfig::Describe(engine::Type<CommonConfig>& type) {
    type.Method("GetSystemNoticeConfig", &CommonConfig::GetSystemNoticeConfig)
        .Method("GetNoticeConfig", &CommonConfig::GetNoticeConfig)
        .Method("GetCrownConfig", &CommonConfig::GetCrownConfig)
        .Method("GetCampConfig", &CommonConfig::GetCampConfig)
        .Method("GetAudioConfig", &CommonConfig::GetAudioConfig)
        .Method("GetAnimationConfig", &CommonConfig::GetAnimationConfig)
        .Method("GetTeamTargetConfig", &CommonConfig::GetTeamTargetConfig)
        .Method("GetPanelIndexConfig", &CommonConfig::GetPanelIndexConfig)
        .Method("GetModelConfig", &CommonConfig::GetModelConfig)
        .Method("GetHorseConfig", &CommonConfig::GetHorseConfig)
        .Method("GetZhanNuConfig", &CommonConfig::GetZhanNuConfig)
        .Method("GetZhanNuShiZhuangConfig", &CommonConfig::GetZhanNuShiZhuangConfig)
        .Method("GetEmoji", &CommonConfig::GetEmoji)
        .Method("GetActivityName", &CommonConfig::GetActivityName)
        .Property("Animations", &CommonConfig::Animations)
        .Property("TeamTarget", &CommonConfig::TeamTarget)
        .Property("FuncOpenOrder", &CommonConfig::FuncOpenOrder)
        .Method("IsDefaultOpen", &CommonConfig::IsDefaultOpen)
        .Method("IsLevelOpen", &CommonConfig::IsLevelOpen)
        .Method("GetLevelOpen", &CommonConfig::GetLevelOpen);
}

CommonConfig::CommonConfig() {
    ForEachRow("ConfigData.ChatConfig.Emoji", [&](int32_t id, const engine::Value& emoji) {
        if (emoji.GetKind() == engine::Value::Kind::Text) m_CacheEmojiConfig.try_emplace(id, emoji.Text());
    });
    m_FuncOpenOrder = ReadNumbers("ConfigData.CommonConfig.FuncOrder");
    BuildIndex("FuncOpen", m_FuncOpen, [&](int32_t id, const ConfigRow& function) {
        if (function->Get<bool>("defaultOpen")) m_DefaultOpen.insert(id);
    });
}

std::optional<std::string> CommonConfig::GetEmoji(int32_t id) const {
    auto found = m_CacheEmojiConfig.find(id);
    return found == m_CacheEmojiConfig.end() ? std::nullopt : std::optional(found->second);
}

bool CommonConfig::IsEmoji(std::string_view picture) const {
    return std::ranges::any_of(m_CacheEmojiConfig, [&](const auto& emoji) { return emoji.second == picture; });
}

bool CommonConfig::IsLevelOpen(int32_t id) const {
    const ConfigRow& function = FindRow(m_levelFuncOpen, id);
    return Column<int32_t>(function, "open_type") == 1 &&
           PlayerData::Instance().BaseAttr->Level() >= Column<int32_t>(function, "open_level");
}

const ConfigRow& CommonConfig::GetLevelOpen(int32_t id) const {
    const ConfigRow& function = FindRow(m_FuncOpen, id);
    return function ? function : FindRow(m_levelFuncOpen, id);
}

}  // namespace QEND
