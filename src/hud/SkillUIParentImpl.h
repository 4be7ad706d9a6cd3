// All skill buttons of the main screen: a set for the player and another one for what he is transformed into, of which
// one is in view, and three special ones. It opens the buttons of the first set by the player's level.
#pragma once

#include "hud/SkillButtonImpl.h"

namespace QEND {

class SkillUIParentImpl : public engine::Component {
public:
    static void Describe(engine::Type<SkillUIParentImpl>& type);

    // For the template.
    engine::Ref<engine::RectTransform> SillUIHiti, SillUI;  // transformed, and not
    std::vector<engine::Ref<SkillButtonImpl>> SkillButton;  // in the order in which they open
    std::vector<engine::Ref<SkillButtonImpl>> SkillHetiButton;
    engine::Ref<SkillButtonImpl> SkillCell_Morph;
    engine::Ref<SkillButtonImpl> SkillCell_Moshen;      // only in some maps
    engine::Ref<SkillButtonImpl> SkillCell_WangzheVip;  // only for VIPs
    int32_t offsetX = 400;                              // where the other set waits
    float antiTime = 0.3f;
    float delayTime = 4;  // seconds that the news of an open button stays

    // Gives all buttons their skills anew.
    void delayInit();
    void ReBindLock();
    void DelayReBindLock();
    // Whether the button belongs to the set that waits beside the screen, and not to that which stands in its place.
    bool Waits(const SkillButtonImpl& button) const;
    // The levels from which the buttons of the first set are open.
    std::vector<int32_t> GetSkillLockLevel() const;

    void OnEnabled() override;
    void OnDisabled() override { Hear(false); }

private:
    void Hear(bool listens);
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void PlaceSets();
    void BindSkills();
    void ShowVip();
    void OnLevel(int32_t before);

    engine::Ref<engine::RectTransform> m_waits;  // the set beside the screen
    int32_t m_level = 0;                         // by which they are open or locked; 0 until it is known
};

}  // namespace QEND
