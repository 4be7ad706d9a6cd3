/*
 * Sets the value from a pointer's place along the track, as a share of its width, and keeps the
 * handle's anchors at the value.
 */
#include "engine/ui/Slider.h"

#include "engine/ui/PointerEvent.h"

namespace engine {

void Slider::Describe(Type<Slider>& type) { type.Base<ProgressBar>().Fields<&Slider::handle>(); }

void Slider::UpdateDisplay() {
    ProgressBar::UpdateDisplay();
    if (handle) handle->SetAnchors({Value(), handle->AnchorMin().y}, {Value(), handle->AnchorMax().y});
}

void Slider::SetValueFromPointer(const PointerEvent& event) {
    // The handle runs along its parent.
    RectTransform* track = handle ? dynamic_cast<RectTransform*>(handle->Parent()) : nullptr;
    if (!track) track = &RectTransform::GetOrConvert(Owner());
    auto point = track->ScreenToLocal(event.position, event.pressCamera.Get());
    Rect area = track->Area();
    // On a track that is 200 wide and starts at x -100, a pointer at x 50 gives 0.75.
    if (point && area.width > 0) SetValue((point->x - area.x) / area.width);
}

}  // namespace engine
