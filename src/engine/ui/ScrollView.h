// Scrolls its content by a drag or the wheel. The content runs on after the release, and comes back when it has gone
// beyond its ends.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollGrip.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class ScrollView : public LazyComponent<Component>, public DragHandler, public ScrollHandler {
public:
    static constexpr float unitsPerWheelTurn = 600;  // a notch is a tenth of a turn

    static void Describe(Type<ScrollView>& type);
    void OnInitialized() override { raisedPosition_ = Position(); }
    void OnEnabled() override;
    void OnLateFrame() override;

    Ref<RectTransform> content;
    // The rectangle in which the content is seen, mostly with a ClipArea; null = the rectangle of this object.
    Ref<RectTransform> viewport;
    bool horizontal = true;
    bool vertical = true;
    // Whether the content stays where it is beyond its ends, for lists that are filled on while they move.
    bool endless = false;

    // How far the content is scrolled: x from 0 (left) to 1, y from 0 (bottom) to 1 (top). Follows every move of the
    // content at once. Content that fits into the view is at x 0 and y 1.
    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float HorizontalPosition() const { return Position().x; }
    void SetHorizontalPosition(float position);
    float VerticalPosition() const { return Position().y; }
    void SetVerticalPosition(float position);
    // Stops the content when it runs on after a release.
    void Stop() { speed_ = {}; }
    Vec2 Speed() const { return speed_; }

    // Raised with the new position, once in each frame in which it has changed, also when code has moved the content.
    Ptr<UiEvent<Vec2>> onChange = New<UiEvent<Vec2>>();
    // Raises `onChange` in this frame even if the position is the same, since the content is new.
    void RequestChangeEvent() { raisedPosition_.reset(); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

private:
    // The corners of the view and of the content, in the space of the viewport.
    struct ViewAndContent {
        Vec2 viewMin, viewMax, contentMin, contentMax;
        Vec2 HiddenSize() const;
        // Returns where the content's lower left corner belongs at this scroll position. Content that fits into the
        // view is at the left and the top.
        Vec2 ContentMinAt(Vec2 scrollPosition) const;
        // Returns how far the content has to move to cover the view again.
        Vec2 MovementToCoverView() const;
    };

    RectTransform& View() const;
    ViewAndContent ViewAndContentBounds() const;
    Vec2 MovementToCoverView(const ViewAndContent& bounds) const {
        return endless ? Vec2() : bounds.MovementToCoverView();
    }
    // Both also move the content beyond its ends; there MoveWithResistance moves it less far.
    void MoveContent(Vec2 movement);
    void MoveWithResistance(Vec2 movement);
    // Moves the content on after a release, or back from beyond its ends. Returns false when it is at rest.
    bool ContinueScrolling(float seconds);
    Vec2 LimitToAxes(Vec2 movement) const { return {horizontal ? movement.x : 0, vertical ? movement.y : 0}; }

    ScrollGrip grip_;
    Vec2 speed_;  // units a second
    std::optional<Vec2> raisedPosition_;
};

}  // namespace engine
