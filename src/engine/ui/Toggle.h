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
    // All toggles below this object that have it as their group switch each other off. A click on the one that is on
    // changes nothing; only code can switch all of them off.
    Ref<SceneObject> group;

    void OnPointerClick(PointerEvent& event) override;

private:
    void UpdateMark();
    std::vector<Ref<Toggle>> OtherTogglesInGroup() const;

    bool on_ = false;
};

}  // namespace engine
