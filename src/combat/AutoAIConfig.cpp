/*
 * Keeps the options of the automatic fight in memory and writes each one back to the role's
 * preferences when it is set. Reads come from the fields alone, so preferences that change by
 * another way are seen only after a new `LoadConfig`.
 */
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
    // Fills the fields directly: the setters would write every value back to the preferences. The
    // second arguments repeat the initial values in the header, so change both together.
    auto config = engine::New<AutoAIConfig>();
    config->m_KeepLifePercent = RoleUtility::GetFloat(KEY_KEEPLIFE_PERCENT, 0.5f);
    config->m_BuyPotion = RoleUtility::GetBool(KEY_BUY_POTION, false);
    config->m_Relive = RoleUtility::GetBool(KEY_RELIVE, false);
    config->m_UseSpecialSkill = RoleUtility::GetBool(KEY_USE_SPECIAL_SKILL, false);
    return config;
}

// Stores the share without a clamp. With 0, `AutoAICheckLife` never asks for a potion; with 1, it
// asks after the first scratch.
void AutoAIConfig::SetKeepLifePercent(float share) {
    m_KeepLifePercent = share;
    RoleUtility::SetFloat(KEY_KEEPLIFE_PERCENT, share);
}
void AutoAIConfig::SetBuyPotion(bool enabled) {
    m_BuyPotion = enabled;
    RoleUtility::SetBool(KEY_BUY_POTION, enabled);
}
void AutoAIConfig::SetRelive(bool enabled) {
    m_Relive = enabled;
    RoleUtility::SetBool(KEY_RELIVE, enabled);
}
void AutoAIConfig::SetUseSpecialSkill(bool enabled) {
    m_UseSpecialSkill = enabled;
    RoleUtility::SetBool(KEY_USE_SPECIAL_SKILL, enabled);
}

}  // namespace QEND::AutoAI
