#include "engine/ui/Button.h"

#include "engine/ui/PointerEvent.h"

namespace engine {

void Button::Describe(Type<Button>& type) { type.Base<Component>().Field("onClick", &Button::onClick); }

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == MouseButton::Left) onClick->Invoke();
}

}  // namespace engine
