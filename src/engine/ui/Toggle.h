// A switch that each click turns on or off. Those below the group object that they name switch each other off, like
// tabs of a panel.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Toggle : public Component, public ClickHandler {
public:
    static void Describe(Type<Toggle>& type);
    void OnEnabled() override;

    bool IsOn() const { return on_; }
    // Tells the listeners when the state changes.
    void SetIsOn(bool on);
    // With the new state.
    Ptr<UiEvent<bool>> onChange = New<UiEvent<bool>>();

    // Shown while the toggle is on.
    Ref<SceneObject> mark;
    // In a group one stays on.
    Ref<SceneObject> group;

    void OnPointerClick(PointerEvent& event) override;

private:
    void ShowMark();
    std::vector<Ref<Toggle>> Others() const;

    bool on_ = false;
};

}  // namespace engine
