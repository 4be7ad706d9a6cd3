// A progress bar whose value the player can set.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/ProgressBar.h"

namespace engine {

class Slider : public ProgressBar, public PressHandler, public DragHandler {
public:
    static void Describe(Type<Slider>& type);

    // Placed where the filled part ends.
    Ref<RectTransform> handle;

    void OnPointerDown(PointerEvent& event) override { SetValueFromPointer(event); }
    void OnDrag(PointerEvent& event) override { SetValueFromPointer(event); }

protected:
    void UpdateDisplay() override;

private:
    void SetValueFromPointer(const PointerEvent& event);
};

}  // namespace engine
