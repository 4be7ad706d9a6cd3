// Draws the stick with which the player steers: "Static" while nobody touches it, else "Background", "Thumb" and
// "Direction", a mark on the rim that points where the thumb is. All four lie right below the panel. Their pictures
// need the tag "UI": others would keep the finger from the stick.
#pragma once

#include "core/EventMgr.h"
#include "ui/PanelBase.h"

namespace QEND {

class JoystickPanel : public PanelBase {
public:
    static void Describe(engine::Type<JoystickPanel>& type);

    // The x of "Static" while the stick is switched on and while it is off, and the seconds in which it slides from one
    // to the other.
    float AniShowX = -468;
    float AniHideX = -768;
    float AniDuration = 0.5f;

    void Init();
    void OnShow() override;
    void OnHide() override;

    void GE_JOYSTICK_DOWN(GameEvent ge, EventParameter* parameter);
    void GE_JOYSTICK_UP(GameEvent ge, EventParameter* parameter);
    // Shows the stick with `intParameter` 0, else hides it. With `intParameter1` 1 it slides.
    void OnJoyStickState(GameEvent ge, EventParameter* parameter);
    void UpdateJoystick(engine::Vec2 thumbPos, engine::Vec2 stickCenterPos);

private:
    void SetStickPushed(bool isPushed);
    void UpdateStickPushed();
    void SlideStick(bool show, float seconds);

    engine::Ref<engine::Transform> thumb, backImg, direction, staticTran;
    float backRadius = 0;
    bool isPress = false;
};

}  // namespace QEND
