/*
 * Shows on the screen what JoyStickMgr works out, and keeps the stick loaded while the panel is
 * shown: OnShow connects the listeners and the drawing callback, OnHide takes them back. The
 * events for down and up lead to SetStickPushed, which swaps the resting picture for the three
 * moving parts and pauses the automatic fight. UpdateJoystick then places these parts, by the
 * positions it is given or, when only keys push the stick, by their direction.
 */
#include "hud/JoystickPanel.h"

#include <cmath>

#include "combat/AutoAIMgr.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/tween/Tweens.h"
#include "engine/ui/RectTransform.h"
#include "hud/JoyStickMgr.h"
#include "platform/SDKMgr.h"

namespace QEND {

using engine::Vec2;

void JoystickPanel::Describe(engine::Type<JoystickPanel>& type) {
    type.Base<PanelBase>().Fields<&JoystickPanel::AniShowX, &JoystickPanel::AniHideX, &JoystickPanel::AniDuration>();
}

void JoystickPanel::Init() {
    // `backImg` also marks that the parts have been found: OnShow calls this each time, but only
    // the first call has work to do.
    if (backImg) return;
    thumb = GetTransform().FindChild("Thumb");
    backImg = GetTransform().FindChild("Background");
    direction = GetTransform().FindChild("Direction");
    staticTran = GetTransform().FindChild("Static");
    Vec2 size = engine::RectTransform::GetOrConvert(backImg->Owner()).Size();
    // Half the mean of width and height: a picture of 200 x 180 gives a radius of 95.
    backRadius = (size.x + size.y) / 4;
}

void JoystickPanel::OnShow() {
    Init();
    UpdateStickPushed();
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GameEvent::GE_JOYSTICK_DOWN, {this, &JoystickPanel::GE_JOYSTICK_DOWN});
    events->AddListener(GameEvent::GE_JOYSTICK_UP, {this, &JoystickPanel::GE_JOYSTICK_UP});
    events->AddListener(GE_JOYSTICK_STATE, {this, &JoystickPanel::OnJoyStickState});
    auto stick = CoreEntry::gJoystickMgr();
    stick->SetPositionUpdateCallback({this, &JoystickPanel::UpdateJoystick});
    // Load calls UpdateJoystick through RestJoystick and may end an old touch, so the parts have
    // to be found before.
    stick->Load();
    // The listener was away while the panel was hidden, so the present state is asked for and
    // shown without a slide.
    SlideStick(stick->IsShow(), 0);
}

void JoystickPanel::OnHide() {
    auto stick = CoreEntry::gJoystickMgr();
    stick->Unload();
    // Comes after Unload, whose GE_JOYSTICK_UP may lead to UpdateStickPushed and leave the parts
    // shown for a key that is held. It also lets the automatic fight go on.
    SetStickPushed(false);  // keys may still push the stick
    stick->SetPositionUpdateCallback(nullptr);
    auto events = CoreEntry::gEventMgr();
    events->RemoveListener(GameEvent::GE_JOYSTICK_DOWN, {this, &JoystickPanel::GE_JOYSTICK_DOWN});
    events->RemoveListener(GameEvent::GE_JOYSTICK_UP, {this, &JoystickPanel::GE_JOYSTICK_UP});
    events->RemoveListener(GE_JOYSTICK_STATE, {this, &JoystickPanel::OnJoyStickState});
}

void JoystickPanel::GE_JOYSTICK_DOWN(GameEvent, EventParameter*) {
    // Has to come before UpdateJoystick, which returns at once while `isPress` is false.
    SetStickPushed(true);
    // Shows the push of keys, which push the stick already in this frame; the place of a finger comes right after.
    UpdateJoystick({}, {});
    SDKMgr::Instance().TrackGameOptLog(2, 1);
}

void JoystickPanel::GE_JOYSTICK_UP(GameEvent, EventParameter*) { UpdateStickPushed(); }

// A finger and keys can both push the stick: when one lets go, the other may go on.
void JoystickPanel::UpdateStickPushed() {
    const auto stick = CoreEntry::gJoystickMgr();
    SetStickPushed(stick->IsTouch() || stick->KeyDirection() != Vec2());
}

// While the player steers, the automatic fight is paused.
void JoystickPanel::SetStickPushed(bool isPushed) {
    isPress = isPushed;
    staticTran->Owner().SetActive(!isPushed);
    for (const auto& part : {thumb, direction, backImg}) part->Owner().SetActive(isPushed);
    if (auto fighter = CoreEntry::gAutoAIMgr()) fighter->SetPaused(AutoAIMgr::Steering, isPushed);
}

void JoystickPanel::OnJoyStickState(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    SlideStick(parameter->intParameter == 0, parameter->intParameter1 == 1 ? AniDuration : 0);
}

void JoystickPanel::SlideStick(bool show, float seconds) {
    // A slide that is still under way would go on pulling the picture to its own end.
    engine::Tweens::Cancel(staticTran->Owner());
    engine::Tweens::LocalPositionX(staticTran->Owner(), show ? AniShowX : AniHideX, seconds);
}

void JoystickPanel::UpdateJoystick(Vec2 thumbPos, Vec2 stickCenterPos) {
    if (!isPress) return;
    const auto& panel = engine::RectTransform::GetOrConvert(Owner());
    auto thumbPosition = panel.ScreenToLocal(thumbPos, Canvas()->GetCamera());
    auto middle = panel.ScreenToLocal(stickCenterPos, Canvas()->GetCamera());
    if (!thumbPosition || !middle) return;
    // A finger goes before the keys. For keys alone the thumb is drawn at 0.6 of the radius: with
    // a radius of 95 and the direction (1, 0) it lies 57 to the right of the middle.
    if (auto stick = CoreEntry::gJoystickMgr(); !stick->IsTouch() && stick->KeyDirection() != Vec2()) {
        // Keys push the stick at its place of rest.
        const engine::Transform* restPicture = staticTran->Child(0);
        const engine::Vec3 at = GetTransform().PointToLocal((restPicture ? *restPicture : *staticTran).Position());
        middle = Vec2{at.x, at.y};
        thumbPosition = *middle + stick->KeyDirection() * (backRadius * 0.6f);
    }
    auto setPosition = [](const auto& part, Vec2 at) { part->SetLocalPosition({at.x, at.y, 0}); };
    setPosition(thumb, *thumbPosition);
    setPosition(backImg, *middle);

    // The mark moves outwards when the thumb is pulled far.
    Vec2 push = *thumbPosition - *middle;
    // The mark leaves the rim once the push is longer than about 34.6, whose square is 1200. A
    // push of 60 puts it (3600 - 1200) * 0.005 = 12 beyond the rim.
    float radius = backRadius + std::max(SquaredLength(push) - 1200, 0.f) * 0.005f;
    // Without a push atan2 gives 0, and the mark points to the right.
    float angle = std::atan2(push.y, push.x);
    setPosition(direction, *middle + Vec2{std::cos(angle), std::sin(angle)} * radius);
    direction->SetLocalRotation(engine::FromEuler({0, 0, engine::ToDegrees(angle)}));
}

}  // namespace QEND
