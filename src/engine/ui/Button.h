// Something to click on. The graphics on and below its object take the hits.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Button : public Component, public ClickHandler {
public:
    static void Describe(Type<Button>& type);

    Ptr<UiEvent<>> onClick = New<UiEvent<>>();

    // Only the left button of a mouse counts.
    void OnPointerClick(PointerEvent& event) override;
};

}  // namespace engine
