// The options of the present role for the automatic fight. Each change is saved at once with the role's own
// preferences.
#pragma once

#include "engine/type/Type.h"

namespace QEND::AutoAI {

class AutoAIConfig : public engine::Record {
public:
    static constexpr const char* KEY_KEEPLIFE_PERCENT = "AUTOAI_KEEPLIFE_PERCENT";
    static constexpr const char* KEY_BUY_POTION = "AUTOAI_BUY_POTION";
    static constexpr const char* KEY_RELIVE = "AUTOAI_RELIVE";
    static constexpr const char* KEY_USE_SPECIAL_SKILL = "AUTOAI_USE_SPECIAL_SKILL";

    static void Describe(engine::Type<AutoAIConfig>& type);
    static engine::Ptr<AutoAIConfig> LoadConfig();

    // The share of his health, from 0 to 1, below which the player drinks a potion.
    float KeepLifePercent() const { return m_KeepLifePercent; }
    void SetKeepLifePercent(float share);
    bool BuyPotion() const { return m_BuyPotion; }
    void SetBuyPotion(bool enabled);
    // Whether the player revives by himself when he dies in an automatic fight.
    bool Relive() const { return m_Relive; }
    void SetRelive(bool enabled);
    bool UseSpecialSkill() const { return m_UseSpecialSkill; }
    void SetUseSpecialSkill(bool enabled);
    // Whether a player who is hurt while he is idle strikes back.
    bool AutoStrikeBack() const { return true; }
    float StrikeBackGapWithIdle() const { return 5; }  // seconds since the last touch

private:
    float m_KeepLifePercent = 0.5f;
    bool m_BuyPotion = false;
    bool m_Relive = false;
    bool m_UseSpecialSkill = false;
};

}  // namespace QEND::AutoAI
