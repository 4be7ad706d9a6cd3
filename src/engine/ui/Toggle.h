// A switch that each click turns on or off. Toggles with the same `group` switch each other off, like tabs of a panel.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Toggle : public Component, public ClickHandler {
public:
    static void Describe(Type<Toggle>& type);
    void OnEnabled() override;

    bool IsOn() const { return on_; }
    // Raises `onChange` when the state changes.
    void SetIsOn(bool on);
    // Raised with the new state.
    Ptr<UiEvent<bool>> onChange = New<UiEvent<bool>>();

    // Shown while the toggle is on.
    Ref<SceneObject> mark;
    // All toggles below this object that have it as their group switch each other off. A click never switches one of
    // them off, code can.
    Ref<SceneObject> group;

    void OnPointerClick(PointerEvent& event) override;

private:
    void ShowMark();
    std::vector<Ref<Toggle>> Others() const;

    bool on_ = false;
};

}  // namespace engine
