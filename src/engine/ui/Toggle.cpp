/*
 * Holds an on/off state that a left click flips and the mark shows. In the game, switching on
 * first switches off the rest of the group, then raises the event.
 */
#include "engine/ui/Toggle.h"

#include "engine/ui/PointerEvent.h"

namespace engine {

void Toggle::Describe(Type<Toggle>& type) {
    type.Base<Component>()
        .Property("isOn", &Toggle::IsOn, &Toggle::SetIsOn)
        .SettableInContent()
        .Fields<&Toggle::onChange, &Toggle::mark, &Toggle::group>();
}

void Toggle::OnEnabled() { UpdateMark(); }

void Toggle::UpdateMark() {
    if (mark) mark->SetActive(on_);
}

std::vector<Ref<Toggle>> Toggle::OtherTogglesInGroup() const {
    std::vector<Ref<Toggle>> others;
    if (!group) return others;
    for (Toggle* toggle : group->FindAllBelow<Toggle>(true)) {
        if (toggle != this && toggle->group == group) others.push_back(toggle);
    }
    return others;
}

void Toggle::SetIsOn(bool on) {
    if (on_ == on) return;
    on_ = on;
    UpdateMark();
    if (!InGame()) return;
    if (on) {
        // `on_` is already set, and switching off leaves the group alone, so these calls can't go
        // in circles. Their handlers may destroy toggles, hence the check.
        for (const Ref<Toggle>& other : OtherTogglesInGroup()) {
            if (other) other->SetIsOn(false);
        }
    }
    onChange->Invoke(on_);
}

void Toggle::OnPointerClick(PointerEvent& event) {
    if (event.button != MouseButton::Left || (on_ && group)) return;
    SetIsOn(!on_);
}

}  // namespace engine
