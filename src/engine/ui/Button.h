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
    // For so many seconds it is dim and takes no press, and one that is on it now leads to no click. 0 ends that.
    void Rest(double seconds);
    bool Rests() const;
    void SetRests(bool rests) { Rest(rests ? onItsWay : 0); }
    static constexpr float restingAlpha = 0.45f;
    // For what the latest click on an object has begun, such as a request: it lasts so many seconds at most, or is over
    // with 0, also if the object has gone meanwhile. Until then nothing else answers in its place. Further touches are
    // kept: each is told when what the one before has begun is over, unless the button rests or is covered by then.
    static void Wait(const Ref<SceneObject>& clicked, double seconds);

    // For keys: does what a finger on its middle would, unless something else lies there.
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
