// The tables of skills, their effects and buffs, and the skills of each profession.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

#define SKILL_TABLES(TABLE)                                                            \
    TABLE(m_CacheSkillConfig, "t_skill", GetSkillConfig)                               \
    TABLE(m_CachePassiveSkillConfig, "t_passiveskill")                                 \
    TABLE(m_CacheSkillGroupIndexConfig, "t_skillGroupIndex", GetSkillGroupIndexConfig) \
    TABLE(m_CacheEffectConfig, "t_effect", GetEffectConfig)                            \
    TABLE(m_CacheBuffConfig, "t_buff", GetBuffConfig)                                  \
    TABLE(m_CacheMonsterSkillConfig, "t_monsterskill", GetMonsterSkillConfig)          \
    TABLE(m_CacheSkillActionConfig, "t_skill_action", GetSkillActionConfig)            \
    TABLE(m_CacheSkillLimitConfig, "t_skilllimit", GetSkillLimitConfig)                \
    TABLE(m_CacheNeigongConfig, "t_neigong", GetNeigongConfig)

class SkillConfig : public engine::Record {
public:
    static void Describe(engine::Type<SkillConfig>& type);
    SkillConfig();

    // The group of an active or passive skill, 0 for an unknown one.
    int32_t GetSkillGroup(int32_t id) const;
    // The normal attacks and the skill groups of a profession; none for an unknown one.
    using Ids = std::optional<std::vector<int32_t>>;
    const Ids& GetNormalAttack(int32_t prof) const { return Find(m_NormalAttack, prof); }
    const Ids& GetSkillList(int32_t prof) const { return Find(m_SkillList, prof); }

    CONFIG_MEMBERS(SKILL_TABLES)
    using IdsByProfession = std::unordered_map<int32_t, Ids>;
    static IdsByProfession ReadIds(std::string_view source, std::string_view column);
    static const Ids& Find(const IdsByProfession& lists, int32_t prof);

    IdsByProfession m_NormalAttack;
    IdsByProfession m_SkillList;
};

// Of the tables that are loaded; none for an unknown id.
const ConfigRow& SkillRow(int32_t id);
const ConfigRow& EffectRow(int32_t id);

}  // namespace QEND
