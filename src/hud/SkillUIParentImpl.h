// All skill buttons of the main screen: a set for the player, another one for the transformed player, and three special
// buttons. Only one of the two sets is on the screen. The buttons of the player's own set open by his level.
#pragma once

#include "hud/SkillButtonImpl.h"

namespace QEND {

class SkillUIParentImpl : public engine::Component {
public:
    static void Describe(engine::Type<SkillUIParentImpl>& type);

    // Set by the template.
    engine::Ref<engine::RectTransform> SillUIHiti, SillUI;  // the set of the transformed player, and his own
    std::vector<engine::Ref<SkillButtonImpl>> SkillButton;  // in the order in which they open
    std::vector<engine::Ref<SkillButtonImpl>> SkillHetiButton;
    engine::Ref<SkillButtonImpl> SkillCell_Morph;
    engine::Ref<SkillButtonImpl> SkillCell_Moshen;      // only shown in some maps
    engine::Ref<SkillButtonImpl> SkillCell_WangzheVip;  // only shown to VIPs
    int32_t offsetX = 400;                              // the x at which the other set waits
    float antiTime = 0.3f;
    float delayTime = 4;  // seconds that the message about an opened button is shown

    // Gives all buttons their skills anew.
    void delayInit();
    void ReBindLock();
    void DelayReBindLock();
    // Returns whether the button belongs to the set that lies beside the screen now.
    bool IsInOffscreenSet(const SkillButtonImpl& button) const;
    // Returns the levels at which the buttons of the player's own set open.
    std::vector<int32_t> GetSkillLockLevel() const;

    void OnEnabled() override;
    void OnDisabled() override { SetListening(false); }

private:
    void SetListening(bool listens);
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void ShowCurrentButtonSet();
    void BindSkills();
    void UpdateVipButton();
    void AnnounceThenUnlockButtons(int32_t previousLevel);

    engine::Ref<engine::RectTransform> m_offscreenSet;  // the set beside the screen
    int32_t m_level = 0;  // the player's level by which buttons are open or locked; 0 until it is known
};

}  // namespace QEND
