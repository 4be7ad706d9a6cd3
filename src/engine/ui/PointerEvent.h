// An event of a pointer, which is a finger or the mouse. Each pointer has one record that serves for all of its events,
// so handlers have to read it during the call.
#pragma once

#include "engine/input/Input.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"

namespace engine {

class PointerEvent : public Record {
public:
    static void Describe(Type<PointerEvent>& type);

    int32_t finger = 0;  // below 0 for the mouse
    MouseButton button = MouseButton::Left;

    Vec2 position;       // in pixels from the bottom left of the screen
    Vec2 movement;       // since the last event
    Vec2 pressPosition;  // where the pointer was pressed, in pixels like `position`
    Vec2 wheel;          // while scrolling; y is above 0 away from the player

    Ref<SceneObject> hit;       // the front-most UI object under the pointer that takes hits; null without one
    Ref<Camera> camera;         // draws `hit`
    Ref<SceneObject> pressHit;  // what `hit` was when the pointer was pressed
    Ref<Camera> pressCamera;    // draws `pressHit`

    bool dragging = false;
    Ref<SceneObject> dragged;  // the object that gets the drag events of this press; null if none does
};

// An arrow key was pressed while an object is selected.
class AxisEvent : public Record {
public:
    static void Describe(Type<AxisEvent>& type);
    explicit AxisEvent(Vec2 direction = {}) : direction(direction) {}
    Vec2 direction;  // length 1: left, right, up or down
};

}  // namespace engine
