// Turns touches, mouse and keys into the events of the UI, once a frame. `Shared<PointerInput>()` exists together with
// the first canvas.
#pragma once

#include "engine/ui/PointerEvent.h"

namespace engine {

class PointerInput {
public:
    PointerInput();

    // The selected object, which gets the key events, or null.
    SceneObject* Selected() const { return selected_.Get(); }
    void Select(SceneObject* object);

    // Returns whether a finger or the mouse is pressed on this object or on one below it.
    bool IsPressingWithin(const SceneObject& object) const;
    // The present press on this object, or on one below it, causes no click when it is released.
    void CancelCurrentClickWithin(const SceneObject& object);
    // Clicks at this position like a finger, if this object would get the click.
    void Tap(const Ref<SceneObject>& expectedTarget, Vec2 position);

    // Whether a press there counts. A button that rests ignores it. So does one that has appeared where another was
    // clicked, unless both call the same method, until a third of a second after the click or after the end of what
    // that has begun (`SetClickBusy`): the finger may have set out for what lay there before. For the world, the place
    // counts as UI meanwhile.
    bool IsPressAccepted(SceneObject* hit, Vec2 position) const;
    // Tells that the action begun by the latest click, on this object, takes up to so many seconds more; 0 when it is
    // over. Further clicks on the object are kept meanwhile, and then told one by one, each when the action of the one
    // before is over. Does nothing once something else was clicked.
    void SetClickBusy(const Ref<SceneObject>& clicked, double maxSeconds);
    bool IsClickBusy(const SceneObject& clicked) const;

    // Pixels that a pressed pointer may move before a drag begins.
    static float DragThresholdPixels();

private:
    struct Pointer {
        int32_t finger;
        Ptr<PointerEvent> event;
        bool pressed = false;
        // The objects that get the events of this pointer.
        Ref<SceneObject> hovered = {}, pressTarget = {}, clickTarget = {};
        bool seen = false;  // whether the pointer still exists in this frame

        bool IsPressingWithin(const SceneObject& object) const;
    };

    struct Click {
        Ref<SceneObject> target;
        std::string method;  // called by the click through the button's binding; may be empty
        Vec2 position;
        double busyUntil = -1;
        int queuedClicks = 0;  // further clicks that wait for the end of this one
    };

    void Step();
    void SendQueuedClickWhenDue();
    void StepTouches();
    void StepMouse();
    void StepKeys();
    Pointer& FindOrAddPointer(int32_t finger);
    // Returns whether a press at this position would come so soon after the latest click, and so close to it, that it
    // may be meant for what was there before.
    bool IsNearRecentClick(Vec2 position) const;
    void UpdateHit(Pointer& pointer);
    void Hover(Pointer& pointer, SceneObject* target);
    void Move(Pointer& pointer, Vec2 position);
    void Press(Pointer& pointer);
    void Release(Pointer& pointer, bool cancelled);
    void SendOrQueueClick(const Pointer& pointer);

    std::vector<Pointer> pointers_;
    Ref<SceneObject> selected_;
    Click latestClick_;
    bool mouseUsed_ = false;
};

}  // namespace engine
