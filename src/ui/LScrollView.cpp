/*
 * Moves a container inside a view by drags, the wheel, animated moves and the running on after a
 * drag. Fingers go through ToScrollMovement to a new offset; on release, OnEndDrag leaves the
 * speed in scrollDistance, and Update uses it up frame by frame. Each of these ways leads to the
 * virtual onScrolling, where derived lists make their cells. The bounds in minOffset and maxOffset
 * are worked out from the sizes of view and container, so they have to be renewed by
 * updateLimitOffset when a size changes.
 */
#include "ui/LScrollView.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/ScriptSetting.h"
#include "engine/object/Runtime.h"
#include "engine/tween/Tweens.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/ScrollView.h"

namespace Lui {

using engine::Vec2;
using engine::Vec3;

namespace {

// Calls a script's handler. If it fails, the list goes on.
template <class Call, class... A>
void InvokeCallback(Call call, A&&... arguments) {
    // The handler was passed by value, so it may replace the field it came from while it runs.
    if (call) engine::RunAndLogFailure("a list's handler", [&] { call(std::forward<A>(arguments)...); });
}

void AnchorToCorner(engine::RectTransform& rect) {
    rect.SetPivot({});
    rect.SetAnchors({}, {});
}

}  // namespace

LScrollView::Settings& LScrollView::SharedSettings() { return engine::Shared<Settings>(); }

void LScrollView::Describe(engine::Type<LScrollView>& type) {
    using Self = LScrollView;
    type.Base<engine::Component>()
        .Constant("INVALID_INDEX", INVALID_INDEX)
        .Fields<&Self::autoRelocateSpeed, &Self::bounceable, &Self::containerObj, &Self::direction,
                &Self::ResetContainer, &Self::dragable, &Self::pickEnable, &Self::inertanceEnable>()
        .ScriptOnlyFields<&Self::curPickObj, &Self::lastMovePoint, &Self::scrollDistance, &Self::minOffset,
                          &Self::maxOffset, &Self::onMoveCompleteHandler, &Self::onScrollingHandler,
                          &Self::onScrollBeginHandler, &Self::onDraggingScrollEndedHandler, &Self::onPickBeginHandler,
                          &Self::onPickIngHandler, &Self::onPickEndHandler>()
        .Methods<&Self::setContainerSize, &Self::setContentOffset, &Self::setContentOffsetWithoutCheck,
                 &Self::setContentOffsetToTop, &Self::setContentOffsetToBottom, &Self::setContentOffsetToRight,
                 &Self::setContentOffsetToLeft, &Self::setContentOffsetInDuration,
                 &Self::setContentOffsetInDurationWithoutCheck, &Self::getContentOffset, &Self::Update,
                 &Self::OnBeginDrag, &Self::OnDrag, &Self::OnEndDrag>()
        .StaticField<&QEND::ScriptSetting<&Settings::RELOCATE_DURATION>>("RELOCATE_DURATION")
        .StaticField<&QEND::ScriptSetting<&Settings::AUTO_RELOCATE_SPPED>>("AUTO_RELOCATE_SPPED")
        .StaticField<&QEND::ScriptSetting<&Settings::INERTANCE_SPEED>>("INERTANCE_SPEED")
        .StaticField<&QEND::ScriptSetting<&Settings::RESISTANCE_SPEED>>("RESISTANCE_SPEED");
}

engine::RectTransform& LScrollView::View() const { return engine::RectTransform::GetOrConvert(Owner()); }

engine::RectTransform& LScrollView::container() const {
    if (containerObj) return engine::RectTransform::GetOrConvert(*containerObj);
    engine::Transform* child = GetTransform().FindChild("container");
    if (!child) throw std::logic_error(Owner().Name() + " has no child \"container\" to scroll");
    return engine::RectTransform::GetOrConvert(child->Owner());
}

void LScrollView::OnInitialized() {
    // Keeps the child that was found by name, so that later calls don't search for it.
    if (!containerObj) containerObj = &container().Owner();
    updateLimitOffset();
    AnchorToCorner(container());
    AnchorToCorner(View());
}

// --- Bounds

void LScrollView::updateLimitOffset() {
    Vec2 sizeDifference = View().Size() - container().Size();
    // A view of 400 and a container of 1000 give -600 to 0; a container of 300 gives 0 to 100.
    // Taking 0 into both lines keeps the lower bound from exceeding the upper one, as std::clamp
    // requires.
    minOffset = {std::min(0.0f, sizeDifference.x), std::min(0.0f, sizeDifference.y)};
    maxOffset = {std::max(0.0f, sizeDifference.x), std::max(0.0f, sizeDifference.y)};
}

bool LScrollView::validateOffset(Vec2& point) const {
    Vec2 limited{std::clamp(point.x, minOffset.x, maxOffset.x), std::clamp(point.y, minOffset.y, maxOffset.y)};
    // std::exchange stores the limited point and returns the old one for the comparison.
    return std::exchange(point, limited) != limited;
}

void LScrollView::setContainerSize(Vec2 size) {
    EnsureInitialized();
    Vec2 viewSize = View().Size();
    if (ResetContainer) {
        container().SetSize({std::max(std::trunc(viewSize.x), std::trunc(size.x)),  //
                             std::max(std::trunc(viewSize.y), std::trunc(size.y))});
    }
    // Needed even if the container keeps its size, as the view or the container may have been
    // resized elsewhere.
    updateLimitOffset();
}

// --- Moves

Vec2 LScrollView::getContentOffset() const {
    const Vec3& position = container().LocalPosition();
    return {position.x, position.y};
}

// Ends animated moves and the running on, before the list's owner moves it.
void LScrollView::StopMovement() {
    EnsureInitialized();
    engine::Tweens::Cancel(container().Owner());
    // Outside a drag this clears the flag, and Update stops running on. During a drag it stays
    // set, so that the list can still run on after the release.
    _hasDragBegin = _isDraging;
}

void LScrollView::setContentOffset(Vec2 offset) {
    StopMovement();
    validateOffset(offset);
    setContentOffsetWithoutCheck(offset);
}

// Doesn't call StopMovement, because Update moves the list through this method: it would clear
// _hasDragBegin and end the running on after one frame.
void LScrollView::setContentOffsetWithoutCheck(Vec2 offset) {
    EnsureInitialized();
    container().SetLocalPosition({offset.x, offset.y, 0});
    onScrolling();
}

void LScrollView::setContentOffsetToTop() {
    // Brings the upper edges together: a view of 400 and a container of 1000 give -600.
    if (direction == ScrollDirection::VERTICAL) setContentOffset({0, View().Size().y - container().Size().y});
}
void LScrollView::setContentOffsetToBottom() {
    // maxOffset is read before setContentOffset gets to initialize the list, so that has to happen
    // here.
    EnsureInitialized();
    if (direction == ScrollDirection::VERTICAL) setContentOffset(maxOffset);
}
void LScrollView::setContentOffsetToRight() {
    EnsureInitialized();
    if (IsHorizontal()) setContentOffset(minOffset);
}
void LScrollView::setContentOffsetToLeft() {
    EnsureInitialized();
    if (IsHorizontal()) setContentOffset(maxOffset);
}

void LScrollView::setContentOffsetInDuration(Vec2 offset, float duration) {
    EnsureInitialized();
    if (bounceable) validateOffset(offset);
    setContentOffsetInDurationWithoutCheck(offset, duration);
}

void LScrollView::setContentOffsetInDurationWithoutCheck(Vec2 offset, float duration) {
    // Without this, Update could go on moving the container against the animation.
    StopMovement();
    MoveTo(offset, duration, false);
}

void LScrollView::relocateContainer() {
    Vec2 offset = getContentOffset();
    if (validateOffset(offset)) relocateContainerWithoutCheck(offset);
}

void LScrollView::relocateContainerWithoutCheck(Vec2 offset) {
    MoveTo(offset, SharedSettings().RELOCATE_DURATION, true);
}

void LScrollView::MoveTo(Vec2 offset, float duration, bool easesIn) {
    // relocateContainerWithoutCheck comes here without StopMovement, so an earlier animation has
    // to be ended here, or two would move the same container.
    engine::Tweens::Cancel(container().Owner());
    auto move = engine::Tweens::LocalPosition(container().Owner(), {offset.x, offset.y, 0}, duration);
    if (easesIn) move->Ease(engine::Easing::QuadraticIn);
    // onScrolling is virtual, so the pointer reaches the override and derived lists make cells
    // during the move as well.
    move->OnStep({this, &LScrollView::onScrolling}).OnEnd({this, &LScrollView::onMoveComplete});
    onScrolling();
}

void LScrollView::Update() {
    const float time = QEND::UnscaledFrameTime();
    if (m_grip.IsHeld()) m_grip.UpdateSpeed(time);
    if (!_hasDragBegin || _isDraging || !inertanceEnable) return;
    auto isMoving = [this] { return std::abs(scrollDistance.x) >= 1 || std::abs(scrollDistance.y) >= 1; };
    // After a drag _isInertanceFinish is false, so even a list released at rest passes once and
    // gets to the end below.
    if (!isMoving() && _isInertanceFinish) return;
    // A finger on the list stops it. Once the finger is gone, the list comes to rest.
    if (engine::Shared<engine::PointerInput>().IsPressingWithin(Owner())) {
        // Has to come before the speed is cleared. The factor turns units a step into units a
        // second.
        engine::ScrollGrip::CancelClickIfFast(Owner(), scrollDistance * engine::ScrollGrip::stepsPerSecond);
        scrollDistance = {};
        return;
    }
    Vec2 offset = getContentOffset();
    auto isBeyond = [&] {
        Vec2 next = offset + scrollDistance;
        return validateOffset(next);
    };
    // Less than one unit a step counts as rest. Within the bounds the end of the drag is reported;
    // beyond them the list is moved back instead, and the end of that move calls
    // onMoveCompleteHandler.
    if (!isMoving()) {
        _isInertanceFinish = true;
        if (!isBeyond()) return onDraggingScrollEnded();
        validateOffset(offset += scrollDistance);
        return relocateContainerWithoutCheck(offset);
    }
    // A frame is split into steps so that the stronger brake sets in close to the bound, even in a
    // long frame. stepLength is measured in 60ths of a second.
    const int steps = engine::ScrollGrip::StepsToCover(time);
    const float stepLength = time * engine::ScrollGrip::stepsPerSecond / static_cast<float>(steps);
    for (int i = 0; i < steps && isMoving(); ++i) {
        const float speedShare = isBeyond() ? SharedSettings().RESISTANCE_SPEED : SharedSettings().INERTANCE_SPEED;
        offset += scrollDistance * engine::ScrollGrip::SlowingDistanceFactor(stepLength, speedShare);
        // With a stepLength of 1, a speed of 20 falls to 19.2 within the bounds and to 16 beyond
        // them.
        scrollDistance *= std::pow(speedShare, stepLength);
    }
    _isInertanceFinish = false;
    setContentOffsetWithoutCheck(offset);
}

// --- Drags

Vec2 LScrollView::PointerPoint(const engine::PointerEvent& event) const {
    // If the pointer can't be placed in the view, the last point is used again, which amounts to
    // no movement.
    return View().ScreenToLocal(event.position, event.pressCamera.Get()).value_or(lastMovePoint);
}

Vec2 LScrollView::ToScrollMovement(Vec2 fingerMovement) const {
    constexpr float brakeFactor = 0.2f;
    if (direction == ScrollDirection::VERTICAL) fingerMovement.x = 0;
    if (IsHorizontal()) fingerMovement.y = 0;
    Vec2 next = getContentOffset() + fingerMovement;
    // Beyond the bounds a finger that moves by 10 moves the list by 2. A list that scrolls both
    // ways isn't braked. validateOffset serves just as a test here; the limited point is dropped.
    return direction != ScrollDirection::BOTH && validateOffset(next) ? fingerMovement * brakeFactor : fingerMovement;
}

void LScrollView::OnBeginDrag(engine::PointerEvent& event) {
    const bool isFirstFinger = !m_grip.IsHeld();
    // The place before this event, so that the movement that began the drag counts towards the
    // speed.
    const auto previousPoint = View().ScreenToLocal(event.position - event.movement, event.pressCamera.Get());
    lastMovePoint = PointerPoint(event);
    m_grip.AddFinger(event.finger, lastMovePoint, lastMovePoint - previousPoint.value_or(lastMovePoint));
    // A further finger joins the drag under way and must not reset its state or announce it again.
    if (!isFirstFinger) return;
    _hasDragBegin = true;
    _isInertanceFinish = false;
    scrollDistance = {};
    if (dragable) {
        _isDraging = true;
        engine::Tweens::Cancel(container().Owner());
        onScrollBegin();
        onScrolling();
    }
    if (pickEnable) _isPicking = false;
}

void LScrollView::OnDrag(engine::PointerEvent& event) {
    lastMovePoint = PointerPoint(event);
    const auto movement = m_grip.MoveFinger(event.finger, lastMovePoint);
    if (!movement) return;
    // While an object is picked up, the list stands still and the handler gets the pointer's place
    // on the screen.
    if (pickEnable && _isPicking) return InvokeCallback(onPickIngHandler, Vec3{event.position.x, event.position.y, 0});
    // A script may change `dragable` during the drag.
    scrollDistance = {};
    if (!dragable) return;
    _isDraging = true;
    // A movement of (3, -8) picks up, one of (8, 3) scrolls.
    if (pickEnable && std::abs(movement->y) > std::abs(movement->x)) {
        _isPicking = true;
        return InvokeCallback(onPickBeginHandler, curPickObj.Get());
    }
    scrollDistance = ToScrollMovement(*movement);
    setContentOffsetWithoutCheck(getContentOffset() + scrollDistance);
}

void LScrollView::OnEndDrag(engine::PointerEvent& event) {
    // Asked before the release, after which the grip no longer holds this finger.
    const bool wasLeading = m_grip.IsLeadingFinger(event.finger);
    m_grip.Release(event.finger);
    if (!m_grip.IsHeld() && std::exchange(_isDraging, false)) {
        // The grip's speed is in units a second; Update expects units a step. After picking, the
        // list doesn't run on.
        scrollDistance = _isPicking ? Vec2() : ToScrollMovement(m_grip.Speed() / engine::ScrollGrip::stepsPerSecond);
        Vec2 offset = getContentOffset();
        if (validateOffset(offset)) {
            relocateContainerWithoutCheck(offset);
        } else if (!inertanceEnable) {
            // With running on enabled, Update reports the end once the list has come to rest.
            onDraggingScrollEnded();
        }
    }
    if (pickEnable && wasLeading) ReleasePickedObject();
}

void LScrollView::ReleasePickedObject() {
    _isPicking = false;
    // Called for a drag that picked nothing up, too, as long as pickEnable is set. The object is
    // cleared afterwards, since the handler still gets it.
    InvokeCallback(onPickEndHandler, curPickObj.Get());
    curPickObj = nullptr;
}

// Moves a list back that was disabled while it was pulled beyond its end.
void LScrollView::OnEnabled() {
    Vec2 offset = getContentOffset();
    if (_hasDragBegin && validateOffset(offset)) setContentOffset(offset);
}

void LScrollView::OnDisabled() {
    // Read before the release, which would make it false. _hasDragBegin stays set, as OnEnabled
    // uses it to decide whether to move the list back.
    const bool wasHeld = m_grip.IsHeld();
    m_grip.Release();
    _isDraging = false;
    scrollDistance = {};
    if (pickEnable && wasHeld) ReleasePickedObject();
}

void LScrollView::OnScroll(engine::PointerEvent& event) {
    const Vec2 scrollRange = maxOffset - minOffset;
    const bool isFree = direction == ScrollDirection::BOTH, hasHeight = scrollRange.y >= 1;
    // The wheel has one direction only, so it doesn't move a view that scrolls both ways, such as a map.
    if (!dragable || _isDraging || (isFree && hasHeight && scrollRange.x >= 1)) return;
    const float wheelDistance = event.wheel.y * engine::ScrollView::unitsPerWheelTurn;
    const bool scrollsSideways = IsHorizontal() || (isFree && !hasHeight);
    // A positive turn lowers the vertical offset, towards the top, or raises the horizontal one,
    // towards the left.
    setContentOffset(getContentOffset() + (scrollsSideways ? Vec2{wheelDistance, 0} : Vec2{0, -wheelDistance}));
    // A turn of the wheel has no running on, so its end is reported at once.
    onDraggingScrollEnded();
}

// --- Calls of the handlers

void LScrollView::onScrolling() {
    // With an extent of 600, a vertical offset of -600 gives 1 and 0 gives 0. A list pulled beyond
    // its ends reports values outside this range, such as -0.05 at 30. Without an extent, or when
    // scrolling both ways, the share is 0.
    Vec2 extent = container().Size() - View().Size(), offset = getContentOffset();
    float share = 0;
    if (direction == ScrollDirection::VERTICAL && extent.y != 0) share = -offset.y / extent.y;
    if (IsHorizontal() && extent.x != 0) share = -offset.x / extent.x;
    InvokeCallback(onScrollingHandler, share);
}
void LScrollView::onScrollBegin() { InvokeCallback(onScrollBeginHandler); }
void LScrollView::onDraggingScrollEnded() { InvokeCallback(onDraggingScrollEndedHandler); }
void LScrollView::onMoveComplete() { InvokeCallback(onMoveCompleteHandler); }

}  // namespace Lui
