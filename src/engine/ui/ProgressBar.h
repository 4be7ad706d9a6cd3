// A bar that is filled from the left by a value from 0 to 1.
#pragma once

#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class ProgressBar : public Component {
public:
    static void Describe(Type<ProgressBar>& type);
    void OnEnabled() override { UpdateDisplay(); }

    float Value() const { return value_; }
    // Values are clamped to 0 to 1. Raises `onChange` when the value changes.
    void SetValue(float value);
    Ptr<UiEvent<float>> onChange = New<UiEvent<float>>();

    // Shows the value: an image whose `fill` isn't `Whole` is filled up to it; anything else is stretched from the left
    // edge of its parent.
    Ref<RectTransform> fill;

protected:
    virtual void UpdateDisplay();

private:
    float value_ = 0;
};

}  // namespace engine
