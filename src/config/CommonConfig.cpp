/*
 * Fills the shared tables while the object is built and answers later lookups from them. The
 * initialisers in the header read the tables of rows first; the constructor then adds the emoji
 * texts, the opening order and the set of functions that are open by default. Questions about
 * functions draw on two tables, m_FuncOpen and m_levelFuncOpen, and on the player's level at the
 * moment of the call.
 */
#include "config/CommonConfig.h"

#include <algorithm>

#include "data/PlayerData.h"

namespace QEND {

void CommonConfig::Describe(engine::Type<CommonConfig>& type) {
    using Self = CommonConfig;
    type.Methods<&Self::GetSystemNoticeConfig, &Self::GetNoticeConfig, &Self::GetCrownConfig, &Self::GetCampConfig,
                 &Self::GetAudioConfig, &Self::GetAnimationConfig, &Self::GetTeamTargetConfig,
                 &Self::GetPanelIndexConfig, &Self::GetModelConfig, &Self::GetHorseConfig, &Self::GetZhanNuConfig,
                 &Self::GetZhanNuShiZhuangConfig, &Self::GetEmoji, &Self::GetActivityName>()
        .Properties<&Self::Animations, &Self::TeamTarget, &Self::FuncOpenOrder>()
        .Methods<&Self::IsDefaultOpen, &Self::IsLevelOpen, &Self::GetLevelOpen>();
}

CommonConfig::CommonConfig() {
    ForEachNumberedItem("ConfigData.ChatConfig.Emoji", [&](int32_t id, const engine::Value& emoji) {
        // An emoji is a plain text, not a row, so ReadRows would refuse it. Items of another kind
        // are skipped without a log line.
        if (emoji.GetKind() == engine::Value::Kind::Text) m_CacheEmojiConfig.try_emplace(id, emoji.Text());
    });
    m_FuncOpenOrder = ReadNumbers("ConfigData.CommonConfig.FuncOrder");
    // Needs m_FuncOpen, which its initialiser has filled by now. The set is a snapshot: if scripts
    // change defaultOpen later, it does not follow.
    ForEachRowOrLog("FuncOpen", m_FuncOpen, [&](int32_t id, const ConfigRow& function) {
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
    // A missing row gives open_type 0, so the player isn't even asked. With open_type 1 and
    // open_level 30, level 29 gives false and level 30 gives true.
    return Column<int32_t>(function, "open_type") == 1 &&
           PlayerData::Instance().BaseAttr->Level() >= Column<int32_t>(function, "open_level");
}

const ConfigRow& CommonConfig::GetLevelOpen(int32_t id) const {
    const ConfigRow& function = FindRow(m_FuncOpen, id);
    // A row in m_FuncOpen takes precedence; the level table only fills the gaps. If neither has
    // the id, the result is FindRow's null row.
    return function ? function : FindRow(m_levelFuncOpen, id);
}

}  // namespace QEND
