/*
 * Shows the change of an attribute as a text that flies along curves. ItemFlyAttr::Init writes the
 * texts and then starts FlyAttrCurve, which waits for its delay, plays, and hands the item to
 * FlyAttrManager at the end. Init resets the whole flight, so an item can be used again.
 */
#include "hud/ItemFlyAttr.h"

#include <algorithm>

#include "core/Clock.h"
#include "hud/FlyAttrManager.h"

namespace QEND {
namespace {

void SetWidth(const engine::Ref<engine::RectTransform>& rect, int64_t width) {
    if (rect) rect->SetSizeDelta({static_cast<float>(width), rect->SizeDelta().y});
}

}  // namespace

// --- The curve

void FlyAttrCurve::Describe(engine::Type<FlyAttrCurve>& type) {
    type.Base<TipCurve>()
        .Fields<&FlyAttrCurve::AlphaShow, &FlyAttrCurve::SelfRT>()
        .Methods<&FlyAttrCurve::Init, &FlyAttrCurve::Evaluate>();
}

void FlyAttrCurve::Init(float x, float y, float delay) {
    mStart = {x, y};
    mDuration = GetAnimationTime();
    mCount = 0;
    mEnd = false;
    mDelay = delay;
    Evaluate(0);
    // Has to follow Evaluate, which sets the scale too. A text that still waits is scaled to 0 and
    // so can't be seen.
    const float scale = delay > 0 ? 0 : 1;
    GetTransform().SetLocalScale({scale, scale, scale});
}

// A missing curve means no shift, full size and full opacity. With a start of 40, a PosUnit.x of
// 200 and a curve value of 0.5, x becomes 140.
void FlyAttrCurve::Evaluate(float time) {
    if (SelfRT)
        SelfRT->SetAnchoredPosition({mStart.x + PosUnit.x * CurveUtil::EvaluateOr(PosXCurve, time, 0),
                                     mStart.y + PosUnit.y * CurveUtil::EvaluateOr(PosYCurve, time, 0)});
    const float scale = CurveUtil::EvaluateOr(ScaleCurve, time, 1);
    GetTransform().SetLocalScale({scale, scale, 1});
    if (AlphaShow) AlphaShow->alpha = CurveUtil::EvaluateOr(AlphaCurve, time, 1);
}

void FlyAttrCurve::OnFrame() {
    if (mEnd) return;
    const auto step = FrameTime();
    if (mDelay > 0) {
        mDelay -= step;
        // The flight starts at 0 whatever is left of the step: with 0.1 to wait and a step of
        // 0.12, the extra 0.02 is dropped.
        if (mDelay <= 0) Evaluate(0);
        return;
    }
    mCount += step;
    Evaluate(mCount);
    if (mCount <= mDuration) return;
    // Set before the call, so that an Init during it would not have its new flight ended here.
    mEnd = true;
    if (FlyAttrManager* manager = FlyAttrManager::flyAttr()) manager->RemoveFlyAttr(GetComponent<ItemFlyAttr>());
}

// --- The text

void ItemFlyAttr::Describe(engine::Type<ItemFlyAttr>& type) {
    using Self = ItemFlyAttr;
    type.Base<engine::Component>()
        .Fields<&Self::NameText, &Self::ValueText, &Self::AniCurve, &Self::Scroll, &Self::ChangeText, &Self::EffectFire,
                &Self::Effect, &Self::PowerBackLeft, &Self::PowerBackRight>()
        .ScriptOnlyFields<&Self::ShowType, &Self::mType>()
        .Methods<&Self::Init>();
}

void ItemFlyAttr::Init(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float x, float y, float delay) {
    // Subtracts without a sign, because overflow of signed numbers is undefined. From 100 to 70
    // still gives -30; only a gain needs its "+" added.
    const auto difference = static_cast<int64_t>(static_cast<uint64_t>(newValue) - static_cast<uint64_t>(oldValue));
    const std::string changeText = (difference > 0 ? "+" : "") + std::to_string(difference);
    if (type == BasicAttrEnum::Power) {
        ShowPower(oldValue, newValue, changeText);
    } else {
        if (NameText) NameText->SetText(BaseAttr::GetBasicAttrName(type));
        if (ValueText) ValueText->SetText(changeText);
    }
    mType = type;
    if (AniCurve) AniCurve->Init(x, y, delay);
}

void ItemFlyAttr::ShowPower(int64_t oldValue, int64_t newValue, const std::string& changeText) {
    constexpr int64_t digitWidth = 30;
    if (Scroll) {
        // Puts the old number there at once, so that the second call scrolls from it to the new
        // one.
        Scroll->SetValue(oldValue, false);
        Scroll->SetValue(newValue, true);
    }
    if (ChangeText) ChangeText->SetText(changeText);
    // The larger number sets the width, so the background fits both ends of the scroll, such as
    // 9990 and 10020.
    const int64_t largest = std::max(oldValue, newValue);
    const std::string shownText =
        NumberScrollPower::GetPowerTextFromScripts(static_cast<double>(largest)).value_or(std::to_string(largest));
    // Letters, not bytes: scripts may write a unit behind the number.
    const auto letters = std::ranges::count_if(shownText, [](char c) { return (c & 0xC0) != 0x80; });
    const int64_t width = digitWidth * letters;
    if (Scroll) SetWidth(&engine::RectTransform::GetOrConvert(Scroll->Owner()), width);
    // If 10020 is shown in plain digits after a gain of 30, the width is 150, the left part 75 +
    // 100 = 175, and the right part 90 + 75 + 70 = 235, which leaves room for "+30".
    SetWidth(PowerBackLeft, width / 2 + 100);
    SetWidth(PowerBackRight, digitWidth * static_cast<int64_t>(changeText.size()) + width / 2 + 70);
    if (EffectFire) EffectFire->Play();
}

}  // namespace QEND
