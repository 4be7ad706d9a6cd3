// Answers every pointer and key event of its object, so that none of them reaches an ancestor: a scroll view does not
// scroll when the drag starts on an object with a trigger. Derive from it and override what you want to hear.
#pragma once

#include "engine/object/Component.h"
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

    void OnPointerClick(PointerEvent& event) override { (void)event; }
    void OnDrop(PointerEvent& event) override { (void)event; }
    void OnScroll(PointerEvent& event) override { (void)event; }
};

}  // namespace engine
