// The panel of a boss, at a fixed place on the screen: health in coloured sections, the portrait, the race, a shield
// that runs out, and the items that the boss may leave behind.
#pragma once

#include "hud/HPBar.h"
#include "ui/TransformAnimation.h"

namespace QEND {

class BaseAttr;
struct MsgData_sObjDeadInfo;
struct MsgData_sRevive;

class HPBarBoss : public HPBar {
public:
    static void Describe(engine::Type<HPBarBoss>& type);

    // Set by the template. `_dropText` has the places "0" to "3", each with an "icon"; `Shield` has "Value", "Time",
    // "ValueText" and "TimeText". `BarSprite` has the pictures of the sections, from the lowest up; they repeat when
    // there are more sections.
    std::vector<engine::Ptr<engine::Sprite>> BarSprite;
    engine::Ref<engine::Image> TopMoveImage, BackImage;  // the fills of the sections above and below
    engine::Ref<engine::Text> LastText;
    engine::Ref<TransformAnimation> HurtAni;
    engine::Ref<engine::Image> IcoImage, BossType;
    engine::Ref<engine::Text> _dropText;
    engine::Ref<engine::SceneObject> Shield;

    void Init(engine::SceneObject* owner, float healthShare, int32_t sectionCount, bool animated) override;
    void SetValue(float healthShare, bool animated) override;
    void UpdateHPShow() override;
    void UpdatePosition() override {}

    // Returns how full the section is in which this share of the health ends, from 0 to 1. `section` gets the number of
    // full sections below it.
    float GetSectionValue(float healthShare, int32_t& section) const;
    void SetProgress(engine::Image* image, float share) { SetFillAmount(image, share); }
    void SetLifeBarImage(int32_t section);
    void SetShield(int32_t value, int32_t secondsLeft);
    void SetDropInfo(int32_t isShowReward, const std::string& warkeyReward);
    void OnBtnDrop(int32_t id);
    void Show(bool visible);
    // Shakes the panel, unless the main player is dead.
    void ShowHurtAnimation();
    void StopHurtAnimation();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    void OnObjectDead(const MsgData_sObjDeadInfo& dead);
    void OnRevive(const MsgData_sRevive& revived);
    void SwitchShield(bool on);
    void ShowShieldTime();
    void ReadShieldStage(const std::string& stages, float healthShare);
    void ShowDrop(engine::Transform& slot, int32_t itemId);

    int32_t m_TotalSection = 1;
    engine::Ptr<BaseAttr> ownAttr;
    engine::Ref<ActorObj> actor;
    bool mainplayerDead = false;

    engine::Ref<engine::Image> ShieldValueImage, ShieldTimeImage;
    engine::Ref<engine::Text> ShieldValueText, ShieldTimeText;
    int32_t lastShieldValue = 0;
    int32_t mShieldLeftTime = 0;  // seconds
    float mShieldCountTime = 0;   // seconds since the present second of the shield began
    bool mShieldCountDownStart = false;
    float cfgValue = 0, cfgTime = 0;  // the value and the seconds of the whole shield
};

}  // namespace QEND
