/*
 * Keeps one record per finger or mouse and moves, presses and releases it in `Step`, sending the
 * resulting calls to components found by climbing from the object hit. A press settles which
 * objects may get its release, click and drag. Clicks pass through `latestClick_`, which decides
 * whether a later press nearby counts and whether a further click has to wait. Handlers may change
 * the scene or the selection during a call, so state is stored before sending and hits are looked
 * up again afterwards.
 */
#include "engine/ui/PointerInput.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

constexpr int32_t mouseFinger = -1;

// Unscaled, so that waiting for a click's end doesn't depend on the speed of game time.
double Now() { return Runtime::Current().Time().unscaledTime; }

// Climbs from `at` itself to the root and returns the first object with a running component of
// this kind, not the component. Null gives null, so an empty hit can be passed in.
template <class Handler>
SceneObject* FindHandler(SceneObject* at) {
    for (; at; at = at->Parent()) {
        for (Component* component : at->Components()) {
            if (component->Running() && dynamic_cast<Handler*>(component)) return at;
        }
    }
    return nullptr;
}

// The argument types are deduced from the method alone, so that a call can pass anything that
// converts to them.
template <class Handler, class... A>
void Send(const Ref<SceneObject>& object, void (Handler::*method)(A...), std::type_identity_t<A>... arguments) {
    if (!object) return;
    const auto& components = object->Components();
    // Iterates over a copy, since a handler may add or remove components. For the same reason each
    // one is checked again just before its turn: an earlier handler may have disabled or destroyed
    // it.
    for (const Ref<Component>& component : std::vector<Ref<Component>>(components.begin(), components.end())) {
        if (!component || !component->Running()) continue;
        if (auto* handler = dynamic_cast<Handler*>(component.Get()))
            RunAndLogFailure(component->GetType().Name(), [&] { (handler->*method)(arguments...); });
    }
}

// Returns the method that a click calls through the button's first binding, or "". The buttons that close windows all
// have the same one.
std::string FirstBoundMethod(const SceneObject& target) {
    const auto* button = target.GetComponent<Button>();
    return button && !button->onClick->bindings.empty() ? button->onClick->bindings.front().method : "";
}

}  // namespace

PointerInput::PointerInput() {
    Runtime& runtime = Runtime::Current();
    runtime.OnPhase(Phase::Pointer, 0, [this] { Step(); });
    // The first function tells which places belong to the UI, the second whether an input field
    // has the keyboard. A place near a recent click stays UI even when the window there has
    // closed, so a hasty second tap doesn't reach the world behind it.
    runtime.Shared<Input>().SetUi(
        [this](Vec2 position) { return IsNearRecentClick(position) || !Shared<Ui>().HitTest(position).empty(); },
        [this] {
            auto* field = selected_ ? selected_->GetComponent<InputField>() : nullptr;
            return field && field->Focused();
        });
}

// Scales with the screen's height: 10 pixels at 1080, 20 at 2160.
float PointerInput::DragThresholdPixels() { return 10 * static_cast<float>(Shared<Device>().screenHeight) / 1080; }

bool PointerInput::Pointer::IsPressingWithin(const SceneObject& object) const {
    // `pressHit` outlives the release, so it only means something while `pressed` is set.
    const SceneObject* held = pressed ? event->pressHit.Get() : nullptr;
    return held && (held == &object || held->GetTransform().IsBelow(object.GetTransform()));
}

bool PointerInput::IsPressingWithin(const SceneObject& object) const {
    return std::ranges::any_of(pointers_, [&](const Pointer& pointer) { return pointer.IsPressingWithin(object); });
}

void PointerInput::CancelCurrentClickWithin(const SceneObject& object) {
    for (Pointer& pointer : pointers_) {
        // Only the click is dropped: the press target still gets OnPointerUp, and a drag goes on.
        if (pointer.IsPressingWithin(object)) pointer.clickTarget = nullptr;
    }
}

bool PointerInput::IsPressAccepted(SceneObject* hit, Vec2 position) const {
    const SceneObject* target = FindHandler<ClickHandler>(hit);
    const auto* button = target ? target->GetComponent<Button>() : nullptr;
    if (!button) return true;  // toggles and the like always answer: another touch undoes a wrong choice
    if (button->IsResting()) return false;
    if (!IsNearRecentClick(position)) return true;
    // Without this, quick clicks on one button, or on the closing buttons of stacked windows,
    // would be refused as too early.
    if (latestClick_.target == target ||
        (!latestClick_.method.empty() && latestClick_.method == FirstBoundMethod(*target)))
        return true;
    // The press counts unless this very button lies where the last click was: beside that place it is a neighbour. The
    // clicked object itself doesn't tell, since the list may have been filled anew.
    auto hits = Shared<Ui>().HitTest(latestClick_.position);
    return hits.empty() || FindHandler<ClickHandler>(hits[0].object.Get()) != target;
}

// The radius is 50 pixels on a screen 1080 high. A click sets `busyUntil` to its own time, so the
// reaction time counts from there unless `SetClickBusy` moves it. The initial -1 keeps this false
// before the first click.
bool PointerInput::IsNearRecentClick(Vec2 position) const {
    return Now() < latestClick_.busyUntil + Button::reactionSeconds &&
           Distance(position, latestClick_.position) <= 5 * DragThresholdPixels();
}

void PointerInput::SetClickBusy(const Ref<SceneObject>& clicked, double maxSeconds) {
    // With 0 seconds the time becomes now, not something past, so the reaction time starts when
    // the action ends.
    if (latestClick_.target == clicked) latestClick_.busyUntil = Now() + maxSeconds;
}

bool PointerInput::IsClickBusy(const SceneObject& clicked) const {
    return latestClick_.target == &clicked && Now() < latestClick_.busyUntil;
}

void PointerInput::Tap(const Ref<SceneObject>& expectedTarget, Vec2 position) {
    // This pointer isn't in `pointers_`, so it neither hovers nor counts in `IsPressingWithin`.
    // `Press` needs the hit found here, and may still refuse the click.
    Pointer pointer{.finger = mouseFinger, .event = New<PointerEvent>()};
    pointer.event->position = position;
    UpdateHit(pointer);
    if (!expectedTarget || expectedTarget != FindHandler<ClickHandler>(pointer.event->hit.Get())) return;
    Press(pointer);
    Release(pointer, false);
}

void PointerInput::SendQueuedClickWhenDue() {
    if (latestClick_.queuedClicks == 0 || Now() < latestClick_.busyUntil) return;
    // The count is taken out first, because a click that goes through replaces `latestClick_` as a
    // whole. With 3 waiting, one is tapped and 2 are put back below, provided that the handler's
    // work left the same object as the latest target. A tap that no longer hits its object is used
    // up as well.
    const int clicksLeft = std::exchange(latestClick_.queuedClicks, 0) - 1;
    const Ref<SceneObject> clicked = latestClick_.target;
    Tap(clicked, latestClick_.position);
    if (latestClick_.target == clicked) latestClick_.queuedClicks = clicksLeft;
}

// The new selection is stored before OnDeselect, so that handler already sees it. If the handler
// selects something else, the check before OnSelect keeps the outdated object from being told.
void PointerInput::Select(SceneObject* object) {
    if (selected_ == object) return;
    Ref<SceneObject> before = selected_;
    selected_ = object;
    Send(before, &SelectHandler::OnDeselect);
    if (selected_ == object) Send(selected_, &SelectHandler::OnSelect);
}

void PointerInput::Step() {
    for (Pointer& pointer : pointers_) pointer.seen = false;
    SendQueuedClickWhenDue();
    StepTouches();
    // True without touches, too. While a finger is down the mouse isn't stepped, so it stays
    // unseen and its press is cancelled below.
    if (std::ranges::all_of(Shared<Input>().Touches(), &Touch::HasEnded)) StepMouse();
    for (Pointer& pointer : pointers_) {
        // Ends the pointers that were not seen: a finger that is gone, or the mouse while fingers are used.
        if (pointer.seen) continue;
        if (pointer.pressed) Release(pointer, true);
        Hover(pointer, nullptr);
    }
    // Only now, since the release and the hover above still need the pointers' records.
    std::erase_if(pointers_, [](const Pointer& pointer) { return !pointer.seen; });
    StepKeys();
}

void PointerInput::StepTouches() {
    for (const Touch& touch : Shared<Input>().Touches()) {
        bool known = Contains(pointers_, touch.finger, &Pointer::finger);
        // A touch that is already over when it is first met causes no press.
        if (!known && touch.HasEnded()) continue;
        Pointer& pointer = FindOrAddPointer(touch.finger);
        pointer.seen = !touch.HasEnded();
        Move(pointer, touch.position);
        // After `Move`, which has found the hit that `Press` records.
        if (!known) Press(pointer);
        if (touch.HasEnded()) Release(pointer, touch.phase == TouchPhase::Cancelled);
    }
}

void PointerInput::StepMouse() {
    const auto& input = Shared<Input>();
    // A position of (0, 0) with no button held is taken as no mouse, which keeps a pointer from
    // hovering in the corner. Once used, the mouse counts for good, even at (0, 0).
    mouseUsed_ |= input.MousePosition() != Vec2{} || input.Held(MouseButton::Left);
    if (!mouseUsed_) return;
    Pointer& pointer = FindOrAddPointer(mouseFinger);
    pointer.seen = true;
    Move(pointer, input.MousePosition());
    // Only the left button is used, as the UI is made for fingers.
    if (input.WentDown(MouseButton::Left)) Press(pointer);
    // The button may come up without a press known here, when fingers have ended the mouse's
    // pointer meanwhile.
    if (input.WentUp(MouseButton::Left) && pointer.pressed) Release(pointer, false);
    if (input.Wheel() == 0) return;
    pointer.event->wheel = {0, input.Wheel()};
    Send(FindHandler<ScrollHandler>(pointer.event->hit.Get()), &ScrollHandler::OnScroll, *pointer.event);
    // The record serves for later events, which must not show this scrolling.
    pointer.event->wheel = {};
}

void PointerInput::StepKeys() {
    if (!selected_) return;
    // A hidden object must not go on receiving keys.
    if (!selected_->ActiveInHierarchy()) {
        Select(nullptr);
        return;
    }
    Send(selected_, &SelectHandler::OnUpdateSelected);
    const auto& input = Shared<Input>();
    for (auto [key, direction] : {std::pair{Key::Left, Vec2{-1, 0}},
                                  {Key::Right, Vec2{1, 0}},
                                  {Key::Up, Vec2{0, 1}},
                                  {Key::Down, Vec2{0, -1}}}) {
        // Keys that go down in the same frame each send an event of their own. If a handler
        // changes the selection, the next event goes to the new object.
        if (input.WentDown(key)) Send(selected_, &SelectHandler::OnMove, *New<AxisEvent>(direction));
    }
    if (input.WentDown(Key::Return) || input.WentDown(Key::KeypadEnter)) Send(selected_, &SelectHandler::OnSubmit);
    if (input.WentDown(Key::Escape)) Send(selected_, &SelectHandler::OnCancel);
}

// --- One pointer

PointerInput::Pointer& PointerInput::FindOrAddPointer(int32_t finger) {
    auto found = std::ranges::find(pointers_, finger, &Pointer::finger);
    if (found == pointers_.end()) {
        // Inserting may move the vector's elements, so references to other pointers don't hold
        // beyond this call.
        found = pointers_.insert(found, {.finger = finger, .event = New<PointerEvent>()});
        found->event->finger = finger;
        // Starting at the present position makes the first movement 0 instead of a jump from (0,
        // 0).
        found->event->position = Shared<Input>().MousePosition();
        if (const Touch* touch = Shared<Input>().FindTouch(finger)) found->event->position = touch->position;
    }
    return *found;
}

void PointerInput::UpdateHit(Pointer& pointer) {
    auto hits = Shared<Ui>().HitTest(pointer.event->position);
    pointer.event->hit = hits.empty() ? nullptr : hits[0].object;
    pointer.event->camera = hits.empty() ? nullptr : hits[0].camera;
}

void PointerInput::Hover(Pointer& pointer, SceneObject* target) {
    if (pointer.hovered == target) return;
    Ref<SceneObject> before = pointer.hovered, now = target;
    // With `SetMouseTouches`, a held left button is finger 0, too. For a moment both pointers are on one object, which
    // shall hear of entering and leaving only once.
    const auto isAlone = [&](const Ref<SceneObject>& object) {
        return std::ranges::count(pointers_, object, &Pointer::hovered) == 0;
    };
    // Taken off its object during the count, so that only other pointers are counted.
    pointer.hovered = nullptr;
    const bool leaves = isAlone(before), enters = isAlone(now);
    pointer.hovered = target;
    if (leaves) Send(before, &HoverHandler::OnPointerExit, *pointer.event);
    if (enters) Send(now, &HoverHandler::OnPointerEnter, *pointer.event);
}

void PointerInput::Move(Pointer& pointer, Vec2 position) {
    PointerEvent& event = *pointer.event;
    event.movement = position - event.position;
    event.position = position;
    UpdateHit(pointer);
    Hover(pointer, FindHandler<HoverHandler>(event.hit.Get()));
    if (!pointer.pressed || !event.dragged) return;
    if (!event.dragging) {
        // Measured from the press, while `movement` is just the last step. On a screen 1080 high,
        // a press at x = 100 that moves to 106 and then 112 begins its drag at 112, with a
        // movement of 6.
        if (Distance(event.position, event.pressPosition) < DragThresholdPixels()) return;
        event.dragging = true;
        Send(event.dragged, &DragHandler::OnBeginDrag, event);
    }
    if (event.movement != Vec2{}) Send(event.dragged, &DragHandler::OnDrag, event);
}

void PointerInput::Press(Pointer& pointer) {
    PointerEvent& event = *pointer.event;
    pointer.pressed = true;
    event.pressPosition = event.position;
    event.pressHit = event.hit;
    event.pressCamera = event.camera;
    event.dragging = false;
    SceneObject* hit = event.hit.Get();
    // A refused press loses its press and click targets only. It still selects and can drag, so a
    // list can be scrolled from a button that doesn't answer yet.
    const bool isAccepted = IsPressAccepted(hit, event.position);
    pointer.pressTarget = isAccepted ? FindHandler<PressHandler>(hit) : nullptr;
    pointer.clickTarget = isAccepted ? FindHandler<ClickHandler>(hit) : nullptr;
    event.dragged = FindHandler<DragHandler>(hit);
    Select(FindHandler<SelectHandler>(hit));
    Send(pointer.pressTarget, &PressHandler::OnPointerDown, event);
}

void PointerInput::Release(Pointer& pointer, bool cancelled) {
    PointerEvent& event = *pointer.event;
    // Cleared before any handler runs, so `IsPressingWithin` no longer counts this press.
    pointer.pressed = false;
    Send(pointer.pressTarget, &PressHandler::OnPointerUp, event);
    if (!cancelled) {
        UpdateHit(pointer);  // OnPointerUp may have moved or hidden something
        // A drag rules out the click. Where nothing can be dragged, `dragging` stays false, so a
        // press that wandered off still clicks if it is released on its target.
        if (event.dragging)
            Send(FindHandler<DropHandler>(event.hit.Get()), &DropHandler::OnDrop, event);
        else if (pointer.clickTarget && pointer.clickTarget == FindHandler<ClickHandler>(event.hit.Get()))
            SendOrQueueClick(pointer);
    }
    // Sent after the drop, and for a cancelled drag too, so that each OnBeginDrag is followed by
    // an end.
    if (event.dragging) Send(event.dragged, &DragHandler::OnEndDrag, event);
    event.dragging = false;
    event.dragged = nullptr;
    pointer.pressTarget = pointer.clickTarget = nullptr;
}

void PointerInput::SendOrQueueClick(const Pointer& pointer) {
    if (IsClickBusy(*pointer.clickTarget)) {
        ++latestClick_.queuedClicks;
        return;
    }
    PointerEvent& event = *pointer.event;
    // Stored before sending, so that the handler can call `SetClickBusy` for this very click. The
    // method's name is read now because the handler may change the bindings.
    latestClick_ = {pointer.clickTarget, FirstBoundMethod(*pointer.clickTarget), event.position, Now()};
    Send(pointer.clickTarget, &ClickHandler::OnPointerClick, event);
}

}  // namespace engine
