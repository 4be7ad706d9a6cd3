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

    // Seconds that a finger is on its way to what it has seen.
    static constexpr double onItsWay = 1 / 3.0;
    // For so many seconds it takes no press, nor the one that is on it, and is dim; 0: it answers again.
    void Rest(double seconds);
    bool Rests() const;
    void SetRests(bool rests) { Rest(rests ? onItsWay : 0); }
    static constexpr float restingAlpha = 0.45f;
    // What was clicked last waits for what that has begun, for so many seconds at most; 0 when it is over, also if the
    // object has gone meanwhile. Nothing else answers in its place until then. It keeps further touches: each is told
    // when the wait for the one before is over, unless it rests or is covered by then.
    static void Wait(const Ref<SceneObject>& clicked, double seconds);

    // As a finger on its middle would, unless something else lies there: for keys.
    void Tap();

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
