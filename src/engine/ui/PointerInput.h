// Turns touches, mouse and keys into the events of the UI, once a frame. `Shared<PointerInput>()` exists together with
// the first canvas.
#pragma once

#include "engine/ui/PointerEvent.h"

namespace engine {

class PointerInput {
public:
    PointerInput();

    // What hears of the keys, or none.
    SceneObject* Selected() const { return selected_.Get(); }
    void Select(SceneObject* object);

    // A finger or the mouse holds this object or something on it.
    bool Presses(const SceneObject& object) const;
    // The present press on this object, or below it, was meant for something else: it leads to no click.
    void IgnoreClick(const SceneObject& object);
    // Clicks like a finger, if that would meet this object there.
    void Tap(const Ref<SceneObject>& clicked, Vec2 position);

    // Whether a press there is meant for what it hits. For a third of a second after a click only the same button
    // answers in its place, and the world doesn't: the finger may have set out for what lay there before. That time
    // begins when the click no longer waits for what it has begun.
    bool IsMeant(SceneObject* hit, Vec2 position) const;
    // What the click on this object has begun takes so many seconds more, at most; 0 when it is over. Touches meanwhile
    // are kept, and then told one by one, each when the one before is over. Does nothing once something else was
    // clicked.
    void Wait(const Ref<SceneObject>& clicked, double seconds);
    bool IsWaiting(const SceneObject& clicked) const;

    // Pixels that a press may stray before it becomes a drag.
    static float DragThreshold();

private:
    struct Pointer {
        int32_t finger;
        Ptr<PointerEvent> event;
        bool pressed = false;
        // Where the events of the present press go.
        Ref<SceneObject> hovered = {}, pressTarget = {}, clickTarget = {};
        bool seen = false;  // in this frame

        bool Presses(const SceneObject& object) const;
    };

    struct Click {
        Ref<SceneObject> target;
        std::string method;  // that it has called by name
        Vec2 position;
        double over = -1;
        int kept = 0;  // touches
    };

    void Step();
    void TapAgain();
    void StepTouches();
    void StepMouse();
    void StepKeys();
    Pointer& Find(int32_t finger);
    // So soon after the latest click and in its place.
    bool FollowsClick(Vec2 position) const;
    void Aim(Pointer& pointer);
    void Hover(Pointer& pointer, SceneObject* target);
    void Move(Pointer& pointer, Vec2 position);
    void Press(Pointer& pointer);
    void Release(Pointer& pointer, bool cancelled);
    void TellClick(const Pointer& pointer);

    std::vector<Pointer> pointers_;
    Ref<SceneObject> selected_;
    Click click_;  // the latest
    bool mouseUsed_ = false;
};

}  // namespace engine
