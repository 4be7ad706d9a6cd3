/*
 * Applies curves for scale, alpha and position to a UI object. Play() rewinds the clock and shows
 * the first state; OnFrame() advances it through Evaluate() and calls CallBack when the longest
 * curve has ended. Evaluate() skips an inactive object, so OnEnabled() makes up for it as soon as
 * the object appears.
 */
#include "ui/UIAnimationPopup.h"

#include "core/Clock.h"
#include "engine/ui/CanvasScaler.h"

namespace QEND {

void UIAnimationPopup::Describe(engine::Type<UIAnimationPopup>& type) {
    using Self = UIAnimationPopup;
    type.Base<engine::Component>()
        .Fields<&Self::ScaleAnimation, &Self::AlphaAnimation, &Self::PosXAnimation, &Self::PosYAnimaton,
                &Self::originalPos>()
        .ScriptOnlyFields<&Self::CallBack>()
        .Methods<&Self::Play, &Self::Evaluate, &Self::GetAnimationTime>();
}

void UIAnimationPopup::OnCreated() {
    AlphaObj = Owner().GetOrAddComponent<engine::CanvasGroup>();
    Frame = dynamic_cast<engine::RectTransform*>(GetTransform().FindChild("Frame"));
    // Keeps the width from before any scaling. ApplyScale() overwrites the scaler's width, so
    // dividing that one each frame would multiply the scales.
    if (auto* scaler = GetComponent<engine::CanvasScaler>()) scalerWidth = scaler->ReferenceResolution().x;
}

void UIAnimationPopup::ShareCurvesOf(const UIAnimationPopup& other) {
    ScaleAnimation = other.ScaleAnimation;
    AlphaAnimation = other.AlphaAnimation;
    PosXAnimation = other.PosXAnimation;
    PosYAnimaton = other.PosYAnimaton;
}

float UIAnimationPopup::GetAnimationTime() const {
    // All four curves are read without a test, so each must be set, even if it has no keys.
    return std::max({0.0f, ScaleAnimation->LastTime(), AlphaAnimation->LastTime(), PosXAnimation->LastTime(),
                     PosYAnimaton->LastTime()});
}

void UIAnimationPopup::Play() {
    mDuration = GetAnimationTime();
    mElapsedTime = 0;
    Evaluate(0);
    // Even with a duration of 0 the end comes in OnFrame(), so CallBack doesn't run inside Play().
    bPlaying = true;
}

void UIAnimationPopup::OnEnabled() {
    if (bPlaying) Evaluate(mElapsedTime);
}

void UIAnimationPopup::OnFrame() {
    if (!bPlaying) return;
    mElapsedTime += FrameTime();
    Evaluate(mElapsedTime);
    if (mElapsedTime < mDuration) return;
    bPlaying = false;  // the callback may start the next one
    // Calls a copy, because the callback may assign a new CallBack for the next play.
    if (auto ended = CallBack) ended();
}

void UIAnimationPopup::Evaluate(float time) {
    auto* rectangle = dynamic_cast<engine::RectTransform*>(&GetTransform());
    if (!Owner().ActiveInHierarchy() || !rectangle) return;
    if (AlphaObj && !AlphaAnimation->Keys().empty()) AlphaObj->alpha = AlphaAnimation->Evaluate(time);
    // Starts from the present place, so an axis whose curve has no keys stays where it is and
    // ignores originalPos.
    engine::Vec2 position = rectangle->AnchoredPosition();
    if (!PosXAnimation->Keys().empty()) position.x = PosXAnimation->Evaluate(time) + originalPos.x;
    if (!PosYAnimaton->Keys().empty()) position.y = PosYAnimaton->Evaluate(time) + originalPos.y;
    rectangle->SetAnchoredPosition(position);
    if (!ScaleAnimation->Keys().empty()) ApplyScale(ScaleAnimation->Evaluate(time));
}

// A panel's canvas always fills the screen, so its content is scaled instead.
void UIAnimationPopup::ApplyScale(float scale) {
    if (Frame) return Frame->SetLocalScale({scale, scale, 1});
    // A wider reference makes the content smaller: a width of 1000 at scale 0.5 becomes 2000. The
    // lower bound avoids a division by zero at scale 0.
    if (auto* scaler = GetComponent<engine::CanvasScaler>())
        return scaler->SetReferenceResolution(
            {scalerWidth / std::max(0.00001f, scale), scaler->ReferenceResolution().y});
    GetTransform().SetLocalScale({scale, scale, 1});
}

}  // namespace QEND
