/*
 * Adds small behaviours to UI objects: buttons that pass on clicks, bars that fill over time,
 * margins for screen cutouts, touch filters and rows of stars. The components don't depend on each
 * other; each works on its own object, on the objects assigned to it and on shared managers. The
 * bars and the cutout margin work by polling: a setter or a stored state gives the goal, and
 * OnFrame() applies it until nothing is left to change. Assigned images, labels and stars may be
 * empty and are then skipped.
 */
#include "ui/SmallControls.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptTable.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"
#include "fx/CheckSwitchScreen.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MainPanelMgr.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

// An empty path gives null, which callers pass on as "no sprite" without asking the manager.
engine::Ptr<engine::Sprite> SpriteOf(const std::string& path) {
    return path.empty() ? nullptr : engine::Shared<AtlasSpriteManager>().GetSprite(path);
}

}  // namespace

// --- Buttons and pages

void ButtonRule::Describe(engine::Type<ButtonRule>& type) {
    type.Base<engine::Component>().Fields<&ButtonRule::m_RuleId>().Methods<&ButtonRule::OnRuleClick>();
}

void ButtonRule::OnFirstFrame() {
    if (auto* button = GetComponent<engine::Button>()) button->onClick->Add({this, &ButtonRule::OnRuleClick});
}

// The rule id reaches the dialog through its script function "ShowInfo". If the panel, its script
// table or that function is missing, the id is simply not passed on.
void ButtonRule::OnRuleClick() {
    const PanelBase* panel = MainPanelMgr::Instance()->ShowDialog("UIRule", true, 0);
    auto script = panel ? panel->GetEnvTable() : nullptr;
    auto show = script ? script->Get<engine::Callback<void(int32_t)>>("ShowInfo") : nullptr;
    if (show) show(m_RuleId);
}

void ChapterMono::Describe(engine::Type<ChapterMono>& type) {
    type.Base<engine::Component>()
        .Methods<&ChapterMono::ShowOpenAnimation, &ChapterMono::ShowCloseAnimation, &ChapterMono::CloseClick>();
}

void ChapterMono::Play(const char* state) {
    if (auto* animator = GetComponent<engine::Animator>()) animator->Play(state);
}

void ChapterMono::CloseClick() {
    auto panels = MainPanelMgr::Instance();
    if (panels->ReturnPrePanel(true)) panels->ShowPanel("UIMain", true, nullptr);
}

void CommonUIButton::Describe(engine::Type<CommonUIButton>& type) {
    using Self = CommonUIButton;
    type.Base<engine::Component>()
        .Fields<&Self::mLabel, &Self::mUiSprite, &Self::mUiSprite_2, &Self::mIndex>()
        .Method("SetClickCallBack",
                static_cast<void (Self::*)(const ButtonClickDelegate&, const engine::Value&)>(&Self::SetClickCallBack))
        .Method("SetClickCallBack",
                static_cast<void (Self::*)(const engine::Callback<void()>&)>(&Self::SetClickCallBack))
        .Methods<&Self::SetLabel, &Self::SetSprite, &Self::BtnClick, &Self::OnClick_>();
}

void CommonUIButton::OnCreated() { UIEventListener::Get(&Owner())->onPointerClick = {this, &CommonUIButton::BtnClick}; }

// Leaves the callback without a value in place, so a button can have both kinds; OnClick_() then
// calls the one with the value first.
void CommonUIButton::SetClickCallBack(const ButtonClickDelegate& clickCallBack, const engine::Value& value) {
    ButtonClickCallBack = clickCallBack;
    CallBackValue = value;
}

void CommonUIButton::SetLabel(const std::string& text) {
    if (mLabel) mLabel->SetText(text);
}

void CommonUIButton::SetSprite(const std::string& spritePath) {
    if (mUiSprite) mUiSprite->SetSprite(SpriteOf(spritePath));
}

void CommonUIButton::OnClick_() {
    // Calls copies: each callback may change the other one.
    const auto withValue = ButtonClickCallBack;
    const auto plain = ButtonClickCallBackWithoutValue;
    if (withValue) withValue(CallBackValue);
    if (plain) plain();
}

// --- Bars

void CommonProgress::Describe(engine::Type<CommonProgress>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&CommonProgress::Instance>()
        .Fields<&CommonProgress::sliderImage>()
        .Methods<&CommonProgress::SetInfo>();
}

namespace {

struct LastProgress {
    engine::Ref<CommonProgress> bar;
};

}  // namespace

// Creating the component is enough to fill `bar`, because OnCreated() stores the new object there;
// the dereference below relies on that. A bar that comes with a panel registers in the same way,
// and the one created last is returned.
CommonProgress& CommonProgress::Instance() {
    auto& bar = engine::Shared<LastProgress>().bar;
    if (!bar) engine::Runtime::Current().Create("CommonProgress")->AddComponent<CommonProgress>();
    return *bar;
}

void CommonProgress::OnCreated() { engine::Shared<LastProgress>().bar = this; }

// Starts the time anew, even if a bar is still running. 1500 becomes 1.5 seconds, as dividing by
// 1000.0 keeps the fraction. With 0 or less, OnFrame() stays idle and no event is sent.
void CommonProgress::SetInfo(int32_t milliseconds) {
    delTime = milliseconds / 1000.0;
    dt = RealTime();
}

void CommonProgress::OnFrame() {
    if (delTime <= 0) return;
    const double passed = RealTime() - dt;
    if (passed <= delTime) {
        // After 0.3 of 1.5 seconds the bar is filled to 0.2.
        if (sliderImage) sliderImage->SetFillAmount(static_cast<float>(passed / delTime));
        return;
    }
    // Cleared before the event, so that the event is sent once, and so that a handler can call
    // SetInfo() for the next run without having its time overwritten.
    delTime = 0;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_SliderTimeOver, EventParameter::Get());
}

void CommonProgressSlider::Describe(engine::Type<CommonProgressSlider>& type) {
    type.Base<engine::Component>()
        .Fields<&CommonProgressSlider::Image, &CommonProgressSlider::interal>()
        .Methods<&CommonProgressSlider::SetValue>();
}

void CommonProgressSlider::SetValue(float start, float end) {
    startValue = start;
    endValue = end;
    // The speed covers the distance in `interal`: from 0.2 to 0.8 with 2 it is 0.3. With 0 or less
    // it is 1000 distances per unit of time, which also avoids dividing by zero.
    Speed = interal > 0 ? std::abs(end - start) / interal : std::abs(end - start) * 1000;
    bMove = true;
}

void CommonProgressSlider::OnFrame() {
    if (!bMove) return;
    // Only a rise is animated. If the start is at or above the end, the bar shows the end at once
    // and stops. A rise ends the same way: startValue may pass the end, std::min() hides that, and
    // the next frame sets the exact end.
    bMove = startValue < endValue;
    if (bMove) startValue += Speed * FrameTime();
    if (Image) Image->SetFillAmount(bMove ? std::min(startValue, endValue) : endValue);
}

// --- The screen's shape

void AdjustCutout::Describe(engine::Type<AdjustCutout>& type) {
    type.Base<engine::Component>().Fields<&AdjustCutout::anchorSide>();
}

void AdjustCutout::OnCreated() {
    const auto& rect = engine::RectTransform::GetOrConvert(Owner());
    // Keeps the margin from before any shift, so it has to be read before OnFrame() can move the
    // edge. SetView() always counts from it; otherwise the shifts would add up with each rotation.
    anchorValue = anchorSide == AdjustCutoutSide::Right ? rect.OffsetMax().x : rect.OffsetMin().x;
    OnFrame();
}

void AdjustCutout::OnFrame() {
    const auto screen = CheckSwitchScreen::instance();
    if (!screen || !screen->liuHai) return;
    const engine::Orientation now = engine::Shared<engine::Device>().ScreenOrientation();
    const float offset = screen->getOffset(this);
    // Checked in each frame, but the layout is touched only when the orientation or the depth has
    // changed.
    if (screenOrientationKind == now && offset == cutoutDepth) return;
    screenOrientationKind = now;
    cutoutDepth = offset;
    SetView();
}

void AdjustCutout::SetView() {
    auto& rect = engine::RectTransform::GetOrConvert(Owner());
    // The cutout is at the phone's top, which points to the left or to the right.
    if (anchorSide == AdjustCutoutSide::Right) {
        const bool isCutoutOpposite = screenOrientationKind == engine::Orientation::LandscapeLeft;
        // With a margin of -20 and a depth of 80 the right edge goes to -100, and in LandscapeLeft
        // back to -20. In any other orientation the depth applies as well.
        rect.SetOffsetMax({anchorValue - (isCutoutOpposite ? 0 : cutoutDepth), rect.OffsetMax().y});
    } else {
        const bool isCutoutOpposite = screenOrientationKind == engine::Orientation::LandscapeRight;
        // Mirrors the right side: here the depth is added, so 20 becomes 100, and LandscapeRight
        // is the orientation without a shift.
        rect.SetOffsetMin({anchorValue + (isCutoutOpposite ? 0 : cutoutDepth), rect.OffsetMin().y});
    }
}

void UIAnchorUpdate::Describe(engine::Type<UIAnchorUpdate>& type) {
    type.Base<engine::Component>().Fields<&UIAnchorUpdate::SetCount>();
}

void UIAnchorUpdate::OnFirstFrame() { StartTask(RefreshSeveralTimes()); }

// Uses up the field itself: 3 gives three refreshes, half a second apart, and leaves 0. The canvas
// is looked up each time, so a change of parent between two refreshes is followed.
engine::Task UIAnchorUpdate::RefreshSeveralTimes() {
    for (; SetCount > 0; --SetCount) {
        if (auto canvas = Owner().FindAbove<engine::Canvas>()) canvas->UpdateRectangle();
        co_await engine::Seconds(0.5);
    }
}

void Slant::Describe(engine::Type<Slant>& type) { type.Base<engine::MeshEffect>().Fields<&Slant::Ratio>(); }

void Slant::ModifyMesh(engine::UiMesh& mesh) {
    // Moves each corner sideways in proportion to its height. With a Ratio of 0.2, a corner at y =
    // 50 moves by 10, one at -50 by -10, and one at 0 stays.
    for (engine::UiVertex& corner : mesh) corner.position.x += corner.position.y * Ratio;
}

// --- Touches

void EventPenetrate::Describe(engine::Type<EventPenetrate>& type) {
    type.Base<engine::Component>()
        .Fields<&EventPenetrate::target, &EventPenetrate::active>()
        .Methods<&EventPenetrate::IsRaycastLocationValid>();
}

// Cuts a hole the size of `target` into the area that takes touches: a point inside gives false.
// With no target, with `active` off, or with a target that has no RectTransform, every point is
// valid.
bool EventPenetrate::IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera* eventCamera) {
    const auto* hole = target && active ? dynamic_cast<engine::RectTransform*>(&target->GetTransform()) : nullptr;
    return !hole || !hole->ContainsScreenPoint(screenPoint, eventCamera);
}

void KeyBoardIOS::Describe(engine::Type<KeyBoardIOS>& type) {
    type.Base<engine::InputField>().Methods<&KeyBoardIOS::OnPointerClick, &KeyBoardIOS::onClickInput>();
}

void KeyBoardIOS::OnPointerClick(engine::PointerEvent& eventData) {
    if (eventData.button == engine::MouseButton::Left) InputField::OnPointerClick(eventData);
}

void LevelUpGuildTouch::Describe(engine::Type<LevelUpGuildTouch>& type) { type.Base<engine::Component>(); }

// Removes its object at the first press that hits nothing tagged "levelupGuild". A press on empty
// space counts too, since none_of() is true for an empty list. A touch that began in this frame
// goes before the mouse.
void LevelUpGuildTouch::OnFrame() {
    const auto& input = engine::Shared<engine::Input>();
    const auto touch = std::ranges::find(input.Touches(), engine::TouchPhase::Began, &engine::Touch::phase);
    const bool touched = touch != input.Touches().end();
    if (!touched && !input.WentDown(engine::MouseButton::Left)) return;
    const auto hits = engine::Shared<engine::Ui>().HitTest(touched ? touch->position : input.MousePosition());
    if (std::ranges::none_of(hits, [](const auto& hit) { return hit.object->Tag() == "levelupGuild"; }))
        engine::Runtime::Current().Destroy(&Owner());
}

void UIEventReceiver::Describe(engine::Type<UIEventReceiver>& type) { type.Base<engine::Graphic>(); }

// --- Stars

void UIStar::Describe(engine::Type<UIStar>& type) {
    type.Base<engine::Component>()
        .Fields<&UIStar::strStarEffect, &UIStar::strDefaultImg, &UIStar::strStarImg, &UIStar::starEffect,
                &UIStar::mStartArr>()
        .Property<&UIStar::CurValue, &UIStar::SetCurValue>()
        .Methods<&UIStar::SetCurValue, &UIStar::SetEffectCurValue>();
}

void UIStar::SetCurValue(int32_t litCount) {
    if (starEffect) starEffect->SetActive(false);
    m_curValue = litCount;
    const auto count = static_cast<int32_t>(mStartArr.size());
    const auto lit = SpriteOf(strStarImg), dark = SpriteOf(strDefaultImg);
    for (int32_t i = 0; i < count; ++i) {
        // With 5 stars, 3 lights the first three. A number above the count, such as 6, lights
        // none.
        if (const auto& star = mStartArr[static_cast<size_t>(i)])
            star->SetSprite(litCount <= count && i < litCount ? lit : dark);
    }
}

// Numbers count from 1, so 3 means index 2; others are ignored. SetCurValue() hides the effect, so
// it has to be called before this, not after.
void UIStar::SetEffectCurValue(int32_t starNumber) {
    if (starNumber < 1 || static_cast<size_t>(starNumber) > mStartArr.size()) return;
    const auto& star = mStartArr[static_cast<size_t>(starNumber - 1)];
    // One effect object serves all stars: it is made at the first use and then moved from star to
    // star.
    if (!starEffect) starEffect = CoreEntry::gResLoader()->ClonePre(strStarEffect);
    if (!starEffect || !star) return;
    engine::Transform& transform = starEffect->GetTransform();
    transform.SetParent(&star->GetTransform());
    transform.SetLocalPosition({});
    transform.SetLocalScale({1, 1, 1});
    CommonTools::SetLayer(starEffect.Get(), star->Owner().Layer());
    // Switching it off first makes the activation a real change, so an effect that is active
    // already starts again.
    starEffect->SetActive(false);
    starEffect->SetActive(true);
}

void UIEquipStar::Describe(engine::Type<UIEquipStar>& type) {
    type.Base<engine::Component>()
        .Fields<&UIEquipStar::IconList, &UIEquipStar::mStartArr>()
        .Property<&UIEquipStar::CurValue, &UIEquipStar::SetCurValue>()
        .Methods<&UIEquipStar::SetCurValue>();
}

void UIEquipStar::SetCurValue(int32_t points) {
    m_curValue = points;
    const auto count = static_cast<int32_t>(mStartArr.size());
    // Each tier fills all stars once. With 5 stars, 7 points give (7 - 1) / 5 + 1 = 2, and the "-
    // 1" keeps 5 points in tier 1. No points give tier 0.
    const int32_t tier = count > 0 && points > 0 ? (points - 1) / count + 1 : 0;
    // A tier without an icon leaves the stars as they are, although m_curValue has the new number
    // already. With 5 stars and 3 icons that begins at 16 points.
    if (static_cast<size_t>(tier) > IconList.size()) return;
    const auto icon = [&](int32_t iconTier) {
        return iconTier > 0 ? SpriteOf(IconList[static_cast<size_t>(iconTier - 1)]) : nullptr;
    };
    const auto upperIcon = icon(tier), lowerIcon = icon(tier - 1);
    for (int32_t i = 0; i < count; ++i) {
        const auto& star = mStartArr[static_cast<size_t>(i)];
        if (!star) continue;
        // With 7 points in tier 2, 7 - 1 * 5 = 2 stars get the upper icon and the other three that
        // of tier 1. In tier 1 the remaining stars have tier 0 and are switched off.
        const int32_t starTier = i < points - (tier - 1) * count ? tier : tier - 1;
        star->SetEnabled(starTier > 0);
        if (starTier > 0) star->SetSprite(starTier == tier ? upperIcon : lowerIcon);
    }
}

}  // namespace QEND
