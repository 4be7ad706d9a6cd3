// Components that want to hear of pointers derive from these beside Component and override what they need:
//
//     class Lever : public engine::Component, public engine::DragHandler { ... };
//
// An event goes to the object under the pointer, or to its nearest ancestor that has an enabled handler of the kind.
#pragma once

namespace engine {

class AxisEvent;
class PointerEvent;

class HoverHandler {
public:
    virtual void OnPointerEnter(PointerEvent& event) { (void)event; }
    virtual void OnPointerExit(PointerEvent& event) { (void)event; }

protected:
    ~HoverHandler() = default;
};

class PressHandler {
public:
    virtual void OnPointerDown(PointerEvent& event) { (void)event; }
    // Wherever the pointer is by then.
    virtual void OnPointerUp(PointerEvent& event) { (void)event; }

protected:
    ~PressHandler() = default;
};

class ClickHandler {
public:
    // Pressed and released here, without a drag in between.
    virtual void OnPointerClick(PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

class DragHandler {
public:
    // Once the pointer has gone some way from where it was pressed.
    virtual void OnBeginDrag(PointerEvent& event) { (void)event; }
    virtual void OnDrag(PointerEvent& event) { (void)event; }
    virtual void OnEndDrag(PointerEvent& event) { (void)event; }

protected:
    ~DragHandler() = default;
};

class DropHandler {
public:
    // A drag ended here; `event.dragged` is what was dragged.
    virtual void OnDrop(PointerEvent& event) = 0;

protected:
    ~DropHandler() = default;
};

class ScrollHandler {
public:
    // The wheel was turned over it.
    virtual void OnScroll(PointerEvent& event) = 0;

protected:
    ~ScrollHandler() = default;
};

// A press selects the nearest object with such a handler, or none. The selected object hears of the keys.
class SelectHandler {
public:
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    // In each frame while selected.
    virtual void OnUpdateSelected() {}
    virtual void OnMove(AxisEvent& event) { (void)event; }
    // Return and Escape.
    virtual void OnSubmit() {}
    virtual void OnCancel() {}

protected:
    ~SelectHandler() = default;
};

}  // namespace engine
