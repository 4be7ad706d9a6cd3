// Calls a callback for each kind of pointer event on a part of the UI. The events go no further: a list does not scroll
// when the drag starts on a listener.
//
//     UIEventListener::Get(button)->onPointerClick = {this, &Shop::Buy};
#pragma once

#include "engine/type/Callback.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/PointerEvent.h"

namespace QEND {

class UIEventListener : public engine::EventTrigger {
public:
    // All callbacks get the object of the listener.
    using VoidDelegate = engine::Callback<void(engine::SceneObject* go)>;
    using PointerEventDelegate = engine::Callback<void(engine::SceneObject* go, engine::PointerEvent* data)>;
    using AxisEventDelegate = engine::Callback<void(engine::SceneObject* go, engine::AxisEvent* data)>;

    static void Describe(engine::Type<UIEventListener>& type);

    // Returns the listener of the object, and adds it if need be.
    static UIEventListener* Get(engine::SceneObject* go);

    PointerEventDelegate onDrag;
    PointerEventDelegate onDrop;
    AxisEventDelegate onMove;
    VoidDelegate onPointerClick;
    VoidDelegate onPointerClickSelf;  // not when a child was hit
    VoidDelegate onPointerDown;
    VoidDelegate onPointerEnter;
    VoidDelegate onPointerExit;
    VoidDelegate onPointerUp;
    VoidDelegate onScroll;
    VoidDelegate onSelect;
    VoidDelegate onSubmit;
    VoidDelegate onUpdateSelected;
    VoidDelegate onDragOut;  // the end of a drag
    VoidDelegate onDragBegin;

    void OnPointerEnter(engine::PointerEvent&) override { InvokeCallback(onPointerEnter); }
    void OnPointerExit(engine::PointerEvent&) override { InvokeCallback(onPointerExit); }
    void OnDrag(engine::PointerEvent& event) override { InvokeCallback(onDrag, &event); }
    void OnDrop(engine::PointerEvent& event) override { InvokeCallback(onDrop, &event); }
    void OnPointerDown(engine::PointerEvent&) override { InvokeCallback(onPointerDown); }
    void OnPointerUp(engine::PointerEvent&) override { InvokeCallback(onPointerUp); }
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnSelect() override { InvokeCallback(onSelect); }
    void OnMove(engine::AxisEvent& event) override { InvokeCallback(onMove, &event); }
    void OnUpdateSelected() override { InvokeCallback(onUpdateSelected); }
    void OnBeginDrag(engine::PointerEvent&) override { InvokeCallback(onDragBegin); }
    void OnEndDrag(engine::PointerEvent&) override { InvokeCallback(onDragOut); }
    void OnScroll(engine::PointerEvent&) override { InvokeCallback(onScroll); }
    void OnSubmit() override { InvokeCallback(onSubmit); }

private:
    // Calls a copy: the callback may put another one into its place.
    template <class Slot, class... A>
    void InvokeCallback(const Slot& slot, A... data) {
        if (Slot callback = slot) callback(&Owner(), data...);
    }
};

}  // namespace QEND
