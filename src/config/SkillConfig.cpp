/*
 * Answers lookups of skills from tables read once, on construction. The header's member
 * initialisers load the row tables first, then the constructor body builds the lists by
 * profession. The free functions at the end reach the same tables through ConfigManager.
 */
#include "config/SkillConfig.h"

#include "config/ConfigManager.h"

namespace QEND {

void SkillConfig::Describe(engine::Type<SkillConfig>& type) {
    using Self = SkillConfig;
    type.Methods<&Self::GetSkillConfig, &Self::GetSkillGroupIndexConfig, &Self::GetEffectConfig, &Self::GetBuffConfig,
                 &Self::GetMonsterSkillConfig, &Self::GetSkillActionConfig, &Self::GetSkillLimitConfig,
                 &Self::GetNeigongConfig, &Self::GetSkillGroup, &Self::GetNormalAttack, &Self::GetSkillList>();
}

SkillConfig::SkillConfig() {
    m_NormalAttack = ReadIdsByProfession("ConfigData.SkillConfig.NormalAttack", "id");
    m_SkillList = ReadIdsByProfession("ConfigData.SkillConfig.SkillList", "group_id");
}

SkillConfig::IdsByProfession SkillConfig::ReadIdsByProfession(std::string_view tableName, std::string_view column) {
    IdsByProfession lists;
    ForEachNumberedItem(tableName, [&](int32_t prof, const engine::Value& entries) {
        // emplace makes a list even without entries, so a known profession may have an empty list
        // while an unknown one has nothing.
        auto& ids = lists[prof].emplace();
        for (const auto& entry : ConvertListToRows(tableName, entries)) ids.push_back(Column<int32_t>(entry, column));
    });
    return lists;
}

const SkillConfig::Ids& SkillConfig::FindIds(const IdsByProfession& lists, int32_t prof) {
    // Static, since the caller gets a reference that has to outlive the call.
    static const Ids none;
    auto found = lists.find(prof);
    return found == lists.end() ? none : found->second;
}

int32_t SkillConfig::GetSkillGroup(int32_t id) const {
    // A group of 0 counts as not found, so the passive skills come next; an active skill's group
    // wins if both tables have the id.
    if (int32_t group = Column<int32_t>(GetSkillConfig(id), "group_id")) return group;
    return Column<int32_t>(FindRow(m_CachePassiveSkillConfig, id), "group_id");
}

const ConfigRow& SkillRow(int32_t id) { return ConfigManager::Instance().Skill().GetSkillConfig(id); }
const ConfigRow& EffectRow(int32_t id) { return ConfigManager::Instance().Skill().GetEffectConfig(id); }

}  // namespace QEND
