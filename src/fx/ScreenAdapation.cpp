/*
 * Moves elements of the UI at the left or right edge out of the way of a screen's cutout, and fits
 * an element to the size of a canvas. ScreenAdapation notes the edge and the starting place once;
 * Check then compares the orientation and the offset with those handled last, and calls SetView
 * only when one has changed. All of it rests on CheckSwitchScreen, which tells whether there is a
 * cutout and how far to move.
 */
#include "fx/ScreenAdapation.h"

#include "engine/object/Runtime.h"
#include "engine/ui/Canvas.h"
#include "fx/CheckSwitchScreen.h"

namespace QEND {
namespace {

struct Switch {
    bool on = true;
};

bool HasCutout() {
    auto checker = CheckSwitchScreen::instance();
    return checker && checker->liuHai;
}

}  // namespace

void ScreenAdapation::Describe(engine::Type<ScreenAdapation>& type) {
    using Self = ScreenAdapation;
    type.Base<engine::Component>()
        .StaticField<&Self::AdapationEnable>("AdapationEnable")
        .ScriptOnlyFields<&Self::anchorType, &Self::screenOrientationKind, &Self::rec, &Self::startX, &Self::startPos>()
        .Methods<&Self::Check, &Self::SetView>();
}

bool& ScreenAdapation::AdapationEnable() { return engine::Shared<Switch>().on; }

void ScreenAdapation::OnCreated() {
    rec = dynamic_cast<engine::RectTransform*>(&GetTransform());
    // Only an element anchored to a single point can belong to an edge: x = 0 is the left one and
    // x = 1 the right one. A stretched element gets no anchor type here.
    if (rec && rec->AnchorMin() == rec->AnchorMax()) {
        float edge = rec->AnchorMin().x;
        anchorType = edge == 0 ? AnchorType::Left : edge == 1 ? AnchorType::Right : AnchorType::None;
        startPos = rec->AnchoredPosition();
        startX = startPos.x;
    }
    Check();
}

void ScreenAdapation::Check() {
    if (!AdapationEnable() || !HasCutout() || anchorType == AnchorType::None) return;
    engine::Orientation now = engine::Shared<engine::Device>().ScreenOrientation();
    // HasCutout has made sure above that the instance exists.
    const float offset = CheckSwitchScreen::instance()->getOffset(this);
    if (now == screenOrientationKind && offset == depth) return;
    screenOrientationKind = now;
    depth = offset;
    SetView();
}

void ScreenAdapation::SetView() {
    bool isCutoutLeft = screenOrientationKind == engine::Orientation::LandscapeLeft;
    if (!rec || !HasCutout() || (!isCutoutLeft && screenOrientationKind != engine::Orientation::LandscapeRight)) return;
    // Each move starts from the first place, so that offsets don't add up. With a startX of 20 and
    // a depth of 80, an element on the left stands at 100 in LandscapeLeft, and is back at 20 in
    // LandscapeRight.
    startPos.x = startX;
    if (isCutoutLeft && anchorType == AnchorType::Left) startPos.x += depth;
    if (!isCutoutLeft && anchorType == AnchorType::Right) startPos.x -= depth;
    rec->SetAnchoredPosition(startPos);
}

void ScreenMatchSize::Describe(engine::Type<ScreenMatchSize>& type) {
    type.Base<engine::Component>()
        .Fields<&ScreenMatchSize::mCans, &ScreenMatchSize::mTargetObj>()
        .Statics<&ScreenMatchSize::GetUIScreenSize>()
        .Methods<&ScreenMatchSize::Resize>();
}

engine::Vec2 ScreenMatchSize::GetUIScreenSize(const engine::Ref<engine::Canvas>& canvas) {
    const auto& device = engine::Shared<engine::Device>();
    engine::Vec2 screen{static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
    const auto* scaler = canvas ? canvas->Owner().GetComponent<engine::CanvasScaler>() : nullptr;
    // Without a canvas or a scaler, the size is in pixels.
    return scaler ? scaler->SizeInUnits(screen) : screen;
}

void ScreenMatchSize::Resize() {
    if (!mCans || !mTargetObj) return;
    engine::Vec2 screen = GetUIScreenSize(mCans), size = mTargetObj->Size();
    const auto* scaler = mCans->Owner().GetComponent<engine::CanvasScaler>();
    // The sizes are divisors below, so an element without an extent is left alone.
    if (size.x <= 0 || size.y <= 0) return;
    if (scaler && scaler->MatchWidthOrHeight() != 0)
        mTargetObj->SetSize({screen.x / (size.y / screen.y), screen.y});
    else
        mTargetObj->SetSize({screen.x, screen.y / (size.x / screen.x)});
}

}  // namespace QEND
