// A button that can be clicked. It needs a graphic on or below its object, and is drawn a little smaller while it is
// pressed.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Button : public Component, public ClickHandler, public PressHandler {
public:
    static void Describe(Type<Button>& type);

    Ptr<UiEvent<>> onClick = New<UiEvent<>>();
    float pressedScale = 0.94f;
    // Where the last click hit the button, in units from its pivot.
    Vec2 LastClickFromPivot() const { return clickedAt_; }

    // Reaction time in seconds: for so long after a change, a finger may still come down on what was there before.
    static constexpr double reactionSeconds = 1 / 3.0;
    // Makes the button dim for so many seconds: it ignores presses meanwhile, and a finger that is on it now causes no
    // click. 0 ends this at once.
    void Rest(double seconds);
    bool IsResting() const;
    // Makes the button rest for the reaction time, or ends its rest.
    void SetBrieflyResting(bool rests) { Rest(rests ? reactionSeconds : 0); }
    static constexpr float restingAlpha = 0.45f;
    // For a click that starts something longer, such as a request: call it with the longest time in seconds that this
    // may take, and with 0 when it is over, even if the object has gone. Meanwhile further clicks on the object are
    // kept and told one by one afterwards, and a button that appears in its place doesn't react. A kept click is
    // dropped if the button rests or is covered by then.
    static void Wait(const Ref<SceneObject>& clicked, double maxSeconds);

    // Clicks the button like a finger on its middle, unless something else covers it there. For keys.
    void Tap();

    // Only the left button of a mouse counts.
    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { RestoreScale(); }
    void OnEnabled() override { RestoreScale(); }
    void OnDisabled() override { RestoreScale(); }

protected:
    void CopyUndescribedData(const Component& original) override;

private:
    void RestoreScale();

    Vec2 clickedAt_;
    double restsUntil_ = 0;
    std::optional<Vec3> scaleBefore_;  // the full size, while the button is pressed
};

}  // namespace engine
