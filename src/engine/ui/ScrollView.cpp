/*
 * Moves a content rectangle behind a view. The scroll position isn't stored: it is worked out from
 * where the two rectangles lie, and setting it moves the content there. A drag moves the content
 * at once and feeds the grip, from which the speed is taken in each frame while it is held and
 * again at the release. After that the late frame uses up the speed, brings the content back to
 * its ends and, last of all, reports a changed position.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerInput.h"

namespace engine {
namespace {

constexpr float speedFactorPerSecond = 0.1f;   // share of its speed that released content still has after a second
constexpr float returnSeconds = 0.1f;          // seconds in which most of the way back is made
constexpr float minSpeed = 5;                  // units a second
constexpr float followShareBeyondEnds = 0.4f;  // share of the finger's movement that the content follows there

}  // namespace

void ScrollView::Describe(Type<ScrollView>& type) {
    type.Base<Component>()
        .Fields<&ScrollView::content, &ScrollView::viewport, &ScrollView::horizontal, &ScrollView::vertical,
                &ScrollView::endless, &ScrollView::onChange>()
        .Property("position", &ScrollView::Position, &ScrollView::SetPosition)
        .Property("horizontalPosition", &ScrollView::HorizontalPosition, &ScrollView::SetHorizontalPosition)
        .Property("verticalPosition", &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition)
        .Property("speed", &ScrollView::Speed)
        .Methods<&ScrollView::Stop>();
}

// Forgets fingers and speed from before the object was disabled; a finger that is still down moves
// nothing until its next drag begins.
void ScrollView::OnEnabled() {
    grip_.Release();
    speed_ = {};
}

// --- The position of the content

RectTransform& ScrollView::View() const { return viewport ? *viewport : RectTransform::GetOrConvert(Owner()); }

ScrollView::ViewAndContent ScrollView::ViewAndContentBounds() const {
    const RectTransform& view = View();
    Rect area = view.Area();
    ViewAndContent bounds{{area.x, area.y}, {area.x + area.width, area.y + area.height}, {}, {}};
    if (!content) return {bounds.viewMin, bounds.viewMax, bounds.viewMin, bounds.viewMax};
    Rect inner = content->Area();
    // A direct child's local pose already counts from the view's pivot, the origin of `Area`, so
    // only other content takes the way through the world.
    auto toView = [&](Vec2 corner) {
        Vec3 point{corner.x, corner.y, 0};
        if (content->Parent() == &view)
            point = content->LocalPosition() + content->LocalRotation() * (point * content->LocalScale());
        else
            point = view.PointToLocal(content->PointToWorld(point));
        return Vec2{point.x, point.y};
    };
    bounds.contentMin = toView({inner.x, inner.y});
    bounds.contentMax = toView({inner.x + inner.width, inner.y + inner.height});
    return bounds;
}

Vec2 ScrollView::ViewAndContent::HiddenSize() const {
    Vec2 hidden = (contentMax - contentMin) - (viewMax - viewMin);
    return {std::max(hidden.x, 0.0f), std::max(hidden.y, 0.0f)};
}

// In a view from 0 to 400, content 1000 high hides 600: its lower edge belongs at -600 for y 1 and
// at 0 for y 0. Content 300 high hides nothing and stays at 100, against the top.
Vec2 ScrollView::ViewAndContent::ContentMinAt(Vec2 scrollPosition) const {
    Vec2 hidden = HiddenSize();
    float top = viewMax.y - (contentMax.y - contentMin.y);
    return {viewMin.x - hidden.x * scrollPosition.x, top + hidden.y * (1 - scrollPosition.y)};
}

Vec2 ScrollView::ViewAndContent::MovementToCoverView() const {
    // Position 1 puts the corner lowest and 0 highest on both axes, so `low` can't exceed `high`,
    // as the clamps require.
    Vec2 low = ContentMinAt({1, 1}), high = ContentMinAt({0, 0});
    return {std::clamp(contentMin.x, low.x, high.x) - contentMin.x,
            std::clamp(contentMin.y, low.y, high.y) - contentMin.y};
}

Vec2 ScrollView::Position() const {
    ViewAndContent bounds = ViewAndContentBounds();
    Vec2 hidden = bounds.HiddenSize(), scrolled = bounds.viewMin - bounds.contentMin;
    constexpr float minHidden = 0.01f;
    return {hidden.x > minHidden ? scrolled.x / hidden.x : 0, hidden.y > minHidden ? scrolled.y / hidden.y : 1};
}

void ScrollView::SetPosition(Vec2 position) {
    EnsureInitialized();
    // An infinity or NaN in either part makes the sum not finite, so one test covers both.
    if (!std::isfinite(position.x + position.y)) return;  // somebody has divided by the number of rows, which was 0
    ViewAndContent bounds = ViewAndContentBounds();
    MoveContent(bounds.ContentMinAt(position) - bounds.contentMin);
}

void ScrollView::SetHorizontalPosition(float position) { SetPosition({position, Position().y}); }
void ScrollView::SetVerticalPosition(float position) { SetPosition({Position().x, position}); }

void ScrollView::MoveContent(Vec2 movement) {
    if (!content || movement == Vec2{}) return;
    if (content->Parent() == &View()) {
        content->SetAnchoredPosition(content->AnchoredPosition() + movement);
    } else {
        Vec3 world = View().PointToWorld({movement.x, movement.y, 0}) - View().Position();
        content->SetPosition(content->Position() + world);
    }
}

// --- Movement

void ScrollView::OnBeginDrag(PointerEvent& event) {
    auto point = View().ScreenToLocal(event.position, event.pressCamera.Get());
    auto before = View().ScreenToLocal(event.position - event.movement, event.pressCamera.Get());
    if (point) grip_.AddFinger(event.finger, *point, *point - before.value_or(*point));
}

void ScrollView::OnDrag(PointerEvent& event) {
    auto point = View().ScreenToLocal(event.position, event.pressCamera.Get());
    auto movement = point ? grip_.MoveFinger(event.finger, *point) : std::nullopt;
    if (movement) MoveWithResistance(LimitToAxes(*movement));
}

// Moves all the way, then takes back 60% of what the excess has grown by. A move of 10 that starts
// 4 short of the end goes 6 beyond it and is set back by 3.6; a move towards the view isn't
// slowed.
void ScrollView::MoveWithResistance(Vec2 movement) {
    if (movement == Vec2{}) return;
    Vec2 before = MovementToCoverView(ViewAndContentBounds());
    MoveContent(movement);
    Vec2 after = MovementToCoverView(ViewAndContentBounds());
    auto growth = [](float before, float after) { return std::abs(after) > std::abs(before) ? after - before : 0; };
    MoveContent(Vec2{growth(before.x, after.x), growth(before.y, after.y)} * (1 - followShareBeyondEnds));
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    // Only lifting the last finger hands over a speed; the end of a drag that the grip never took
    // leaves a running list alone.
    const bool wasHeld = grip_.IsHeld();
    grip_.Release(event.finger);
    if (wasHeld && !grip_.IsHeld()) speed_ = LimitToAxes(grip_.Speed());
}

void ScrollView::OnScroll(PointerEvent& event) {
    Vec2 movement = vertical ? Vec2{0, -event.wheel.y} : Vec2{event.wheel.y, 0};
    MoveContent(LimitToAxes(movement * unitsPerWheelTurn));
    Stop();
    MoveContent(MovementToCoverView(ViewAndContentBounds()));
}

bool ScrollView::ContinueScrolling(float seconds) {
    constexpr float steps = ScrollGrip::stepsPerSecond;
    Vec2 excess = LimitToAxes(MovementToCoverView(ViewAndContentBounds()));
    if (Length(excess) < 0.01f) excess = {};
    float returnShare = 1 - std::exp(-seconds / returnSeconds);
    if (excess.x != 0) speed_.x = 0;
    if (excess.y != 0) speed_.y = 0;
    // Taken from the speed before it drops. At 600 units a second, a step of 1/60 second makes
    // about 9.6 units.
    const Vec2 movement =
        speed_ *
        (ScrollGrip::SlowingDistanceFactor(seconds * steps, std::pow(speedFactorPerSecond, 1 / steps)) / steps);
    speed_ *= std::pow(speedFactorPerSecond, seconds);
    if (Length(speed_) < minSpeed) speed_ = {};
    // The share alone would come ever closer without arriving, so the last half unit is made at
    // once.
    MoveContent(excess * (Length(excess) < 0.5f ? 1 : returnShare));
    if (speed_ != Vec2{}) MoveWithResistance(movement);
    return speed_ != Vec2{} || excess != Vec2{};
}

void ScrollView::OnLateFrame() {
    auto step = static_cast<float>(Runtime::Current().Time().unscaledStep);
    if (content && step > 0) {
        if (grip_.IsHeld()) {
            grip_.UpdateSpeed(step);
            speed_ = LimitToAxes(grip_.Speed());
        } else {
            if (speed_ != Vec2{} && Shared<PointerInput>().IsPressingWithin(Owner())) {
                // Comes before `Stop`, which clears the speed that is judged here.
                ScrollGrip::CancelClickIfFast(Owner(), speed_);
                Stop();
            }
            // A frame of 0.05 seconds is run as three steps, so that the ends are checked in
            // between.
            int steps = ScrollGrip::StepsToCover(step);
            const float part = step / static_cast<float>(steps);
            while (steps-- > 0 && ContinueScrolling(part)) {
            }
        }
    }
    Vec2 position = Position();
    if (position == raisedPosition_) return;
    // Stored before the call, so that a listener that moves the content or asks for another event
    // gets one in the next frame.
    raisedPosition_ = position;
    onChange->Invoke(position);
}

}  // namespace engine
