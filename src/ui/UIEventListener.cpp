#include "ui/UIEventListener.h"

namespace QEND {

void UIEventListener::Describe(engine::Type<UIEventListener>& type) {
    type.Base<engine::EventTrigger>()
        .Static("Get", &UIEventListener::Get)
        .State("onDrag", &UIEventListener::onDrag)
        .State("onDrop", &UIEventListener::onDrop)
        .State("onMove", &UIEventListener::onMove)
        .State("onPointerClick", &UIEventListener::onPointerClick)
        .State("onPointerClickSelf", &UIEventListener::onPointerClickSelf)
        .State("onPointerDown", &UIEventListener::onPointerDown)
        .State("onPointerEnter", &UIEventListener::onPointerEnter)
        .State("onPointerExit", &UIEventListener::onPointerExit)
        .State("onPointerUp", &UIEventListener::onPointerUp)
        .State("onScroll", &UIEventListener::onScroll)
        .State("onSelect", &UIEventListener::onSelect)
        .State("onSubmit", &UIEventListener::onSubmit)
        .State("onUpdateSelected", &UIEventListener::onUpdateSelected)
        .State("onDragOut", &UIEventListener::onDragOut)
        .State("onDragBegin", &UIEventListener::onDragBegin)
        .Method("OnPointerEnter", &UIEventListener::OnPointerEnter)
        .Method("OnPointerExit", &UIEventListener::OnPointerExit)
        .Method("OnDrag", &UIEventListener::OnDrag)
        .Method("OnDrop", &UIEventListener::OnDrop)
        .Method("OnPointerDown", &UIEventListener::OnPointerDown)
        .Method("OnPointerUp", &UIEventListener::OnPointerUp)
        .Method("OnPointerClick", &UIEventListener::OnPointerClick)
        .Method("OnSelect", &UIEventListener::OnSelect)
        .Method("OnMove", &UIEventListener::OnMove)
        .Method("OnUpdateSelected", &UIEventListener::OnUpdateSelected)
        .Method("OnBeginDrag", &UIEventListener::OnBeginDrag)
        .Method("OnEndDrag", &UIEventListener::OnEndDrag);
}

UIEventListener* UIEventListener::Get(engine::SceneObject* go) {
    return go ? go->GetOrAddComponent<UIEventListener>() : nullptr;
}

void UIEventListener::OnPointerClick(engine::PointerEvent& event) {
    engine::Ref<UIEventListener> self = this;
    if (event.pressHit == &Owner()) engine::Guard("onPointerClickSelf", [&] { Tell(onPointerClickSelf); });
    if (self) Tell(onPointerClick);  // the first one may have closed the panel for good
}

}  // namespace QEND
