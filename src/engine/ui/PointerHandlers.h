// Components that react to pointers derive from these classes, beside Component, and override the methods that they
// need:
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
    // Called on the object that was pressed, wherever the pointer is released.
    virtual void OnPointerUp(PointerEvent& event) { (void)event; }

protected:
    ~PressHandler() = default;
};

class ClickHandler {
public:
    // Called when the pointer was pressed and released on this object, without a drag in between.
    virtual void OnPointerClick(PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

class DragHandler {
public:
    // Called once the pressed pointer has moved further than `PointerInput::DragThresholdPixels`.
    virtual void OnBeginDrag(PointerEvent& event) { (void)event; }
    virtual void OnDrag(PointerEvent& event) { (void)event; }
    virtual void OnEndDrag(PointerEvent& event) { (void)event; }

protected:
    ~DragHandler() = default;
};

class DropHandler {
public:
    // Called when a drag ends over this object; `event.dragged` is the object that was dragged.
    virtual void OnDrop(PointerEvent& event) = 0;

protected:
    ~DropHandler() = default;
};

class ScrollHandler {
public:
    // Called when the wheel is turned over this object.
    virtual void OnScroll(PointerEvent& event) = 0;

protected:
    ~ScrollHandler() = default;
};

// A press selects the nearest object with such a handler, or none: the one under the pointer, or an ancestor. The
// selected object gets the key events.
class SelectHandler {
public:
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    // Called in each frame while the object is selected.
    virtual void OnUpdateSelected() {}
    virtual void OnMove(AxisEvent& event) { (void)event; }
    // Called for Return and for Escape.
    virtual void OnSubmit() {}
    virtual void OnCancel() {}

protected:
    ~SelectHandler() = default;
};

}  // namespace engine
