/*
 * Turns pointer events into clicks and a pressed look, and lets a button rest for a while. Rest
 * and Wait work through the shared PointerInput, which holds the clicks, while the button itself
 * keeps only the end of its rest and its full size during a press.
 */
#include "engine/ui/Button.h"

#include "engine/object/Runtime.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/RectTransform.h"

namespace engine {

void Button::Describe(Type<Button>& type) {
    type.Base<Component>()
        .Fields<&Button::onClick, &Button::pressedScale>()
        .Property("clickedAt", &Button::LastClickFromPivot)
        .Property("rests", &Button::IsResting, &Button::SetBrieflyResting)
        .Constant("onItsWay", reactionSeconds)
        .Methods<&Button::Rest, &Button::Tap>()
        .Statics<&Button::Wait>();
}

// The comparison is strict, so Rest(0), which sets the end to the present time, ends the rest at
// once.
bool Button::IsResting() const { return Runtime::Current().Time().unscaledTime < restsUntil_; }

void Button::Rest(double seconds) {
    restsUntil_ = Runtime::Current().Time().unscaledTime + seconds;
    if (seconds > 0) Shared<PointerInput>().CancelCurrentClickWithin(Owner());
}

void Button::Wait(const Ref<SceneObject>& clicked, double maxSeconds) {
    Shared<PointerInput>().SetClickBusy(clicked, maxSeconds);
}

void Button::Tap() { Shared<PointerInput>().Tap(&Owner(), RectTransform::GetOrConvert(Owner()).MiddleOnScreen()); }

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button != MouseButton::Left) return;
    // If the point can't be converted, clickedAt_ keeps the place of an earlier click, and onClick
    // is still invoked.
    if (auto at = RectTransform::GetOrConvert(Owner()).ScreenToLocal(event.position, event.pressCamera.Get()))
        clickedAt_ = *at;
    onClick->Invoke();
}

void Button::OnPointerDown(PointerEvent& event) {
    // A second press before the release must not store the reduced scale as the full one: 0.94
    // would become 0.94 * 0.94, about 0.88, and never return to 1.
    if (event.button != MouseButton::Left || scaleBefore_) return;
    scaleBefore_ = GetTransform().LocalScale();
    GetTransform().SetLocalScale(*scaleBefore_ * pressedScale);
}

// The original may be held down, and so drawn smaller. The copy remembers the full size and returns to it when it is
// enabled.
void Button::CopyUndescribedData(const Component& original) {
    scaleBefore_ = static_cast<const Button&>(original).scaleBefore_;
}

void Button::RestoreScale() {
    // The exchange empties scaleBefore_, so a release followed by disabling restores the scale
    // only once.
    if (auto scale = std::exchange(scaleBefore_, std::nullopt)) GetTransform().SetLocalScale(*scale);
}

}  // namespace engine
