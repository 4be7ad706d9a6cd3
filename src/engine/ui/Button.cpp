#include "engine/ui/Button.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

void Button::Describe(Type<Button>& type) {
    type.Base<Component>().Field("onClick", &Button::onClick).Field("pressedScale", &Button::pressedScale);
}

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == MouseButton::Left) onClick->Invoke();
}

void Button::OnPointerDown(PointerEvent& event) {
    if (event.button != MouseButton::Left || scaleBefore_) return;
    scaleBefore_ = GetTransform().LocalScale();
    GetTransform().SetLocalScale(*scaleBefore_ * pressedScale);
}

void Button::LetGo() {
    if (auto scale = std::exchange(scaleBefore_, std::nullopt)) GetTransform().SetLocalScale(*scale);
}

}  // namespace engine
