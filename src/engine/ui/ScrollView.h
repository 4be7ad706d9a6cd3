// Moves its content under a drag or the wheel, lets it run on after the release, and brings it back when it has gone
// beyond its ends.
#pragma once

#include "engine/object/MadeWhenTold.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollGrip.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class ScrollView : public MadeWhenTold<Component>, public DragHandler, public ScrollHandler {
public:
    static constexpr float unitsPerWheelTurn = 600;  // a notch is a tenth

    static void Describe(Type<ScrollView>& type);
    void OnMade() override { told_ = Position(); }
    void OnEnabled() override;
    void OnLateFrame() override;

    Ref<RectTransform> content;
    // What the content is seen through, mostly with a ClipArea; none = the view's own rectangle.
    Ref<RectTransform> viewport;
    bool horizontal = true;
    bool vertical = true;
    bool endless = false;  // nothing brings the content back: whoever fills it goes on for ever

    // How far the content is scrolled: x from 0 (left) to 1, y from 0 (bottom) to 1 (top). Follows every move of the
    // content at once. Content that fits is at the left and at the top.
    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float HorizontalPosition() const { return Position().x; }
    void SetHorizontalPosition(float position);
    float VerticalPosition() const { return Position().y; }
    void SetVerticalPosition(float position);
    // Ends the run after a release.
    void Stop() { speed_ = {}; }
    Vec2 Speed() const { return speed_; }

    // The position, once in each frame in which it has changed, whoever moved the content.
    Ptr<UiEvent<Vec2>> onChange = New<UiEvent<Vec2>>();
    // Tells the position in this frame also if it is the same, as the content is new.
    void TellAgain() { told_.reset(); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

private:
    // In the space of the viewport.
    struct Bounds {
        Vec2 viewMin, viewMax, contentMin, contentMax;
        Vec2 Hidden() const;
        // Where its lower left corner belongs when it is scrolled so far. Content that fits is at the left and the top.
        Vec2 ContentMinAt(Vec2 position) const;
        // The way back to where the content covers the view.
        Vec2 Excess() const;
    };

    RectTransform& View() const;
    Bounds FindBounds() const;
    Vec2 Excess(const Bounds& bounds) const { return endless ? Vec2() : bounds.Excess(); }
    void MoveContent(Vec2 way);
    // Moves the content, which resists beyond its ends.
    void Pull(Vec2 way);
    // False when it is at rest.
    bool RunOn(float seconds);
    Vec2 OnAxes(Vec2 way) const { return {horizontal ? way.x : 0, vertical ? way.y : 0}; }

    ScrollGrip grip_;
    Vec2 speed_;  // units a second
    std::optional<Vec2> told_;
};

}  // namespace engine
