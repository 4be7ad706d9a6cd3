// Answers every pointer and key event of its object, so that none of them reaches an ancestor: a scroll view does not
// scroll when the drag starts on an object with a trigger. Derive from it and override the handlers that you need, or
// bind methods in a content file.
//
//     {"class": "EventTrigger",
//      "bindings": [{"event": "Drag", "target": "Touch:FreeCameraControl", "method": "OnDrag"}]}
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "engine/ui/MethodBinding.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerHandlers.h"

namespace engine {

class EventTrigger : public Component,
                     public HoverHandler,
                     public PressHandler,
                     public ClickHandler,
                     public DragHandler,
                     public DropHandler,
                     public ScrollHandler,
                     public SelectHandler {
public:
    static void Describe(Type<EventTrigger>& type);

    enum class Event : uint8_t {
        Enter,
        Exit,
        Down,
        Up,
        Click,
        BeginDrag,
        Drag,
        EndDrag,
        Drop,
        Scroll,
        Select,
        Deselect,
        UpdateSelected,
        Move,
        Submit,
        Cancel
    };
    struct Binding : MethodBinding {
        Event event = Event::Click;
    };
    // The methods to call, in this order. A method that takes an argument gets the PointerEvent, or the AxisEvent of
    // `Move`.
    std::vector<Binding> bindings;

    void OnPointerEnter(PointerEvent& event) override { CallBindings(Event::Enter, &event); }
    void OnPointerExit(PointerEvent& event) override { CallBindings(Event::Exit, &event); }
    void OnPointerDown(PointerEvent& event) override { CallBindings(Event::Down, &event); }
    void OnPointerUp(PointerEvent& event) override { CallBindings(Event::Up, &event); }
    void OnPointerClick(PointerEvent& event) override { CallBindings(Event::Click, &event); }
    void OnBeginDrag(PointerEvent& event) override { CallBindings(Event::BeginDrag, &event); }
    void OnDrag(PointerEvent& event) override { CallBindings(Event::Drag, &event); }
    void OnEndDrag(PointerEvent& event) override { CallBindings(Event::EndDrag, &event); }
    void OnDrop(PointerEvent& event) override { CallBindings(Event::Drop, &event); }
    void OnScroll(PointerEvent& event) override { CallBindings(Event::Scroll, &event); }
    void OnSelect() override { CallBindings(Event::Select); }
    void OnDeselect() override { CallBindings(Event::Deselect); }
    void OnUpdateSelected() override { CallBindings(Event::UpdateSelected); }
    void OnMove(AxisEvent& event) override { CallBindings(Event::Move, &event); }
    void OnSubmit() override { CallBindings(Event::Submit); }
    void OnCancel() override { CallBindings(Event::Cancel); }

private:
    void CallBindings(Event event, Record* data = nullptr);
};

void Describe(Type<EventTrigger::Binding>& type);

}  // namespace engine
