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

    void OnPointerEnter(PointerEvent& event) override { Call(Event::Enter, &event); }
    void OnPointerExit(PointerEvent& event) override { Call(Event::Exit, &event); }
    void OnPointerDown(PointerEvent& event) override { Call(Event::Down, &event); }
    void OnPointerUp(PointerEvent& event) override { Call(Event::Up, &event); }
    void OnPointerClick(PointerEvent& event) override { Call(Event::Click, &event); }
    void OnBeginDrag(PointerEvent& event) override { Call(Event::BeginDrag, &event); }
    void OnDrag(PointerEvent& event) override { Call(Event::Drag, &event); }
    void OnEndDrag(PointerEvent& event) override { Call(Event::EndDrag, &event); }
    void OnDrop(PointerEvent& event) override { Call(Event::Drop, &event); }
    void OnScroll(PointerEvent& event) override { Call(Event::Scroll, &event); }
    void OnSelect() override { Call(Event::Select); }
    void OnDeselect() override { Call(Event::Deselect); }
    void OnUpdateSelected() override { Call(Event::UpdateSelected); }
    void OnMove(AxisEvent& event) override { Call(Event::Move, &event); }
    void OnSubmit() override { Call(Event::Submit); }
    void OnCancel() override { Call(Event::Cancel); }

private:
    void Call(Event event, Record* data = nullptr);
};

void Describe(Type<EventTrigger::Binding>& type);

}  // namespace engine
