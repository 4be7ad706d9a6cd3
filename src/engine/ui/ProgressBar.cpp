/*
 * Stores the clamped value, shows it and only then raises `onChange`, so listeners find the bar up
 * to date.
 */
#include "engine/ui/ProgressBar.h"

#include <algorithm>

#include "engine/ui/Image.h"

namespace engine {

void ProgressBar::Describe(Type<ProgressBar>& type) {
    type.Base<Component>()
        .Property("value", &ProgressBar::Value, &ProgressBar::SetValue)
        .SettableInContent()
        .Fields<&ProgressBar::onChange, &ProgressBar::fill>();
}

void ProgressBar::SetValue(float value) {
    value = value > 0 ? std::min(value, 1.0f) : 0;  // NaN counts as 0
    if (value_ == value) return;
    value_ = value;
    // Outside the game the value is only stored; OnEnabled shows it later, without raising
    // `onChange`.
    if (!InGame()) return;
    UpdateDisplay();
    onChange->Invoke(value_);
}

void ProgressBar::UpdateDisplay() {
    if (!fill) return;
    // At 0.25 a partly filled image is given that amount; otherwise the right anchor moves to a
    // quarter of the parent's width.
    if (auto* image = fill->GetComponent<Image>(); image && image->GetFillDirection() != Image::Fill::Whole)
        image->SetFillAmount(value_);
    else
        fill->SetAnchors({0, fill->AnchorMin().y}, {value_, fill->AnchorMax().y});
}

}  // namespace engine
