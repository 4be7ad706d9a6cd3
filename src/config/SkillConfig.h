// The tables of skills, their effects and buffs, and the skills of each profession.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

// Values of the column "showtype" of t_skill.
enum SkillKind : int32_t {
    NormalAttackSkill = 2,
    MagicKeySkill = 63,
    SpiritSkill = 69,
    SpecialSkill = 73,
    MorphSkill = 93,
    EquipmentSkill = 96,
    PetSkill = 100
};
// Values of the column "subtype" of t_skill.
enum SkillSubtype : int32_t {
    UnannouncedSkill = 2,     // without a warning before it, and without its name
    UninterruptibleSkill = 6  // goes on while its caster walks or is hit
};
// Values of the column "faction_limit" of t_skill.
enum FactionLimit : int32_t { FriendlySkill = 2, StaggeringSkill = 4 };
// Values of the columns "e_type_1" to "e_type_3" of t_skill, one for each effect of the skill.
enum SkillEffectType : int32_t { AreaEffect = 1, SelfEffect = 2, MoveEffect = 3 };
// Values of the column "range" of t_effect.
enum EffectShape : int32_t { SingleTarget = 1, AroundTarget = 2, Fan = 3, RectangleArea = 4, AroundCaster = 5 };

class SkillConfig : public engine::Record {
public:
    static void Describe(engine::Type<SkillConfig>& type);
    SkillConfig();

    // Returns the group of an active or passive skill; 0 for an unknown one.
    int32_t GetSkillGroup(int32_t id) const;
    using Ids = std::optional<std::vector<int32_t>>;
    // Returns the normal attacks of a profession; nothing for an unknown one.
    const Ids& GetNormalAttack(int32_t prof) const { return FindIds(m_NormalAttack, prof); }
    // Returns the skill groups of a profession; nothing for an unknown one.
    const Ids& GetSkillList(int32_t prof) const { return FindIds(m_SkillList, prof); }

    const ConfigRow& GetSkillConfig(int32_t id) const { return FindRow(m_CacheSkillConfig, id); }
    const ConfigRow& GetSkillGroupIndexConfig(int32_t id) const { return FindRow(m_CacheSkillGroupIndexConfig, id); }
    const ConfigRow& GetEffectConfig(int32_t id) const { return FindRow(m_CacheEffectConfig, id); }
    const ConfigRow& GetBuffConfig(int32_t id) const { return FindRow(m_CacheBuffConfig, id); }
    const ConfigRow& GetMonsterSkillConfig(int32_t id) const { return FindRow(m_CacheMonsterSkillConfig, id); }
    const ConfigRow& GetSkillActionConfig(int32_t id) const { return FindRow(m_CacheSkillActionConfig, id); }
    const ConfigRow& GetSkillLimitConfig(int32_t id) const { return FindRow(m_CacheSkillLimitConfig, id); }
    const ConfigRow& GetNeigongConfig(int32_t id) const { return FindRow(m_CacheNeigongConfig, id); }

private:
    ConfigRows m_CacheSkillConfig = ReadRows("t_skill");
    ConfigRows m_CachePassiveSkillConfig = ReadRows("t_passiveskill");
    ConfigRows m_CacheSkillGroupIndexConfig = ReadRows("t_skillGroupIndex");
    ConfigRows m_CacheEffectConfig = ReadRows("t_effect");
    ConfigRows m_CacheBuffConfig = ReadRows("t_buff");
    ConfigRows m_CacheMonsterSkillConfig = ReadRows("t_monsterskill");
    ConfigRows m_CacheSkillActionConfig = ReadRows("t_skill_action");
    ConfigRows m_CacheSkillLimitConfig = ReadRows("t_skilllimit");
    ConfigRows m_CacheNeigongConfig = ReadRows("t_neigong");
    using IdsByProfession = std::unordered_map<int32_t, Ids>;
    static IdsByProfession ReadIdsByProfession(std::string_view tableName, std::string_view column);
    static const Ids& FindIds(const IdsByProfession& lists, int32_t prof);

    IdsByProfession m_NormalAttack;
    IdsByProfession m_SkillList;
};

// Return a row of the loaded tables; null for an unknown id.
const ConfigRow& SkillRow(int32_t id);
const ConfigRow& EffectRow(int32_t id);
inline int32_t GetSkillKind(const ConfigRow& skill) { return Column<int32_t>(skill, "showtype"); }
inline bool IsUninterruptible(const ConfigRow& skill) {
    return Column<int32_t>(skill, "subtype") == UninterruptibleSkill;
}

}  // namespace QEND
