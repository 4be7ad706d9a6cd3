// How the present role wants to be fought for. Each change is kept at once among the role's own preferences.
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

    // A potion is wanted below this part of his health.
    float KeepLifePercent() const { return m_KeepLifePercent; }
    void SetKeepLifePercent(float part);
    bool BuyPotion() const { return m_BuyPotion; }
    void SetBuyPotion(bool buys);
    // He gets up again by himself.
    bool Relive() const { return m_Relive; }
    void SetRelive(bool revives);
    bool UseSpecialSkill() const { return m_UseSpecialSkill; }
    void SetUseSpecialSkill(bool uses);
    // Who is hurt while he stands idle hits back.
    bool AutoStrikeBack() const { return true; }
    float StrikeBackGapWithIdle() const { return 5; }  // seconds since the last touch

private:
    float m_KeepLifePercent = 0.5f;
    bool m_BuyPotion = false;
    bool m_Relive = false;
    bool m_UseSpecialSkill = false;
};

}  // namespace QEND::AutoAI
