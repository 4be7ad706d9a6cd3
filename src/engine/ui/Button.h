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

    // What a click does, in any words. When that changes, a finger may be on its way to what it did before: the button
    // takes no press for a third of a second, nor the one that is on it. What the player changes by a click elsewhere
    // he knows.
    const std::string& Meaning() const { return meaning_; }
    void SetMeaning(const std::string& meaning);
    bool Rests() const;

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
    std::string meaning_;
    double changedAt_ = -1;
    std::optional<Vec3> scaleBefore_;  // while it is held
};

}  // namespace engine
