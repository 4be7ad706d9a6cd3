#include "combat/AutoAIConfig.h"

#include "data/RoleUtility.h"

namespace QEND::AutoAI {

void AutoAIConfig::Describe(engine::Type<AutoAIConfig>& type) {
    using Self = AutoAIConfig;
    type.Constructor<>()
        .Constant("KEY_KEEPLIFE_PERCENT", std::string(KEY_KEEPLIFE_PERCENT))
        .Constant("KEY_BUY_POTION", std::string(KEY_BUY_POTION))
        .Constant("KEY_RELIVE", std::string(KEY_RELIVE))
        .Constant("KEY_USE_SPECIAL_SKILL", std::string(KEY_USE_SPECIAL_SKILL))
        .Statics<&Self::LoadConfig>()
        .Property<&Self::KeepLifePercent, &Self::SetKeepLifePercent>()
        .Property<&Self::BuyPotion, &Self::SetBuyPotion>()
        .Property<&Self::Relive, &Self::SetRelive>()
        .Property<&Self::UseSpecialSkill, &Self::SetUseSpecialSkill>()
        .Properties<&Self::AutoStrikeBack, &Self::StrikeBackGapWithIdle>();
}

engine::Ptr<AutoAIConfig> AutoAIConfig::LoadConfig() {
    auto config = engine::New<AutoAIConfig>();
    config->m_KeepLifePercent = RoleUtility::GetFloat(KEY_KEEPLIFE_PERCENT, 0.5f);
    config->m_BuyPotion = RoleUtility::GetBool(KEY_BUY_POTION, false);
    config->m_Relive = RoleUtility::GetBool(KEY_RELIVE, false);
    config->m_UseSpecialSkill = RoleUtility::GetBool(KEY_USE_SPECIAL_SKILL, false);
    return config;
}

void AutoAIConfig::SetKeepLifePercent(float part) {
    m_KeepLifePercent = part;
    RoleUtility::SetFloat(KEY_KEEPLIFE_PERCENT, part);
}
void AutoAIConfig::SetBuyPotion(bool buys) {
    m_BuyPotion = buys;
    RoleUtility::SetBool(KEY_BUY_POTION, buys);
}
void AutoAIConfig::SetRelive(bool revives) {
    m_Relive = revives;
    RoleUtility::SetBool(KEY_RELIVE, revives);
}
void AutoAIConfig::SetUseSpecialSkill(bool uses) {
    m_UseSpecialSkill = uses;
    RoleUtility::SetBool(KEY_USE_SPECIAL_SKILL, uses);
}

}  // namespace QEND::AutoAI
