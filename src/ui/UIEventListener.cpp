/*
 * Registers the listener for scripts and holds the two methods that do more than forward one event
 * to one callback. Get() finds or adds the component, and the caller then fills its slots. A click
 * runs through two slots, first onPointerClickSelf, then onPointerClick.
 */
#include "ui/UIEventListener.h"

namespace QEND {

void UIEventListener::Describe(engine::Type<UIEventListener>& type) {
    using Self = UIEventListener;
    type.Base<engine::EventTrigger>()
        .Statics<&Self::Get>()
        .ScriptOnlyFields<&Self::onDrag, &Self::onDrop, &Self::onMove, &Self::onPointerClick, &Self::onPointerClickSelf,
                          &Self::onPointerDown, &Self::onPointerEnter, &Self::onPointerExit, &Self::onPointerUp,
                          &Self::onScroll, &Self::onSelect, &Self::onSubmit, &Self::onUpdateSelected, &Self::onDragOut,
                          &Self::onDragBegin>()
        .Methods<&Self::OnPointerEnter, &Self::OnPointerExit, &Self::OnDrag, &Self::OnDrop, &Self::OnPointerDown,
                 &Self::OnPointerUp, &Self::OnPointerClick, &Self::OnSelect, &Self::OnMove, &Self::OnUpdateSelected,
                 &Self::OnBeginDrag, &Self::OnEndDrag>();
}

UIEventListener* UIEventListener::Get(engine::SceneObject* go) {
    return go ? go->GetOrAddComponent<UIEventListener>() : nullptr;
}

void UIEventListener::OnPointerClick(engine::PointerEvent& event) {
    // Turns null if the component is destroyed, which the test below relies on.
    engine::Ref<UIEventListener> self = this;
    // A failure in this callback is only logged, so onPointerClick still gets its turn.
    if (event.pressHit == &Owner())
        engine::RunAndLogFailure("onPointerClickSelf", [&] { InvokeCallback(onPointerClickSelf); });
    if (self) InvokeCallback(onPointerClick);  // the first callback may have destroyed the panel
}

}  // namespace QEND
