// Something to click on. The graphics on and below its object take the hits, and it shrinks a little while it is held.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Button : public Component, public ClickHandler, public PressHandler {
public:
    static void Describe(Type<Button>& type);

    Ptr<UiEvent<>> onClick = New<UiEvent<>>();
    float pressedScale = 0.94f;
    // Where the last click met it, seen from its pivot.
    Vec2 ClickedAt() const { return clickedAt_; }

    // It has begun to do something else, which a finger on its way doesn't mean: for a third of a second it takes no
    // press, nor the one that is on it.
    bool Rests() const;
    void SetRests(bool rests);
    // What was clicked last waits for what that has begun, for so many seconds at most; 0 when it is over, also if the
    // object has gone meanwhile. Nothing else answers in its place until then, and a press doesn't make it smaller.
    static void Wait(const Ref<SceneObject>& clicked, double seconds);

    // Only the left button of a mouse counts.
    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { LetGo(); }
    void OnEnabled() override { LetGo(); }
    void OnDisabled() override { LetGo(); }

protected:
    void OnCopied(const Component& original) override;

private:
    void LetGo();

    Vec2 clickedAt_;
    double restsUntil_ = 0;
    std::optional<Vec3> scaleBefore_;  // while it is held
};

}  // namespace engine
