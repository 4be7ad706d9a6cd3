/*
 * Queues reported input and replays it once per frame, so that the keys, buttons and touches the
 * game sees change only in BeginFrame. The Report functions here just append to events_.
 * BeginFrame first clears what belonged to the last frame, then offers the events to Apply in
 * order; one that comes too soon after another change stays queued, with all later ones of its
 * source. Nothing is locked, so reports and BeginFrame must not overlap.
 */
#include "engine/input/Input.h"

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace engine {

Input::Input() {
    // The callback keeps `this`, so the object must stay in its place for as long as the runtime
    // calls it.
    Runtime::Current().OnPhase(Phase::Events, 10, [this] { BeginFrame(); });
}

const Touch* Input::FindTouch(int32_t finger) const { return Find(touches_, finger, &Touch::finger); }

bool Input::FingerOverUi(int32_t finger) const {
    const Touch* touch = FindTouch(finger);
    return touch && isOverUi_ && isOverUi_(touch->position);
}

void Input::SetUi(std::function<bool(Vec2 position)> isOverUi, std::function<bool()> isTextFieldFocused) {
    isOverUi_ = std::move(isOverUi);
    isTextFieldFocused_ = std::move(isTextFieldFocused);
}

// --- What happens

void Input::ReportTouch(int32_t finger, TouchPhase phase, Vec2 position) {
    events_.push_back({.kind = Event::Kind::Touch, .id = finger, .phase = phase, .position = position});
}
void Input::ReportMouse(Vec2 position) { events_.push_back({.kind = Event::Kind::Mouse, .position = position}); }
void Input::ReportButton(MouseButton button, bool down, TouchPhase touchEndPhase) {
    events_.push_back(
        {.kind = Event::Kind::Button, .id = static_cast<int32_t>(button), .down = down, .phase = touchEndPhase});
}
void Input::ReportWheel(float turnsOfTenNotches) {
    events_.push_back({.kind = Event::Kind::Wheel, .position = {0, turnsOfTenNotches}});
}
void Input::ReportKey(Key key, bool down) {
    events_.push_back({.kind = Event::Kind::Key, .id = static_cast<int32_t>(key), .down = down});
}
void Input::ReportText(std::string_view text) {
    events_.push_back({.kind = Event::Kind::Text, .text = std::string(text)});
}

// --- What the game sees

int64_t Input::Event::Source() const {
    // Buttons and moves share one source, so a click can't overtake the move that led to it. The
    // kind fills the low 8 bits: key C has id 2 and kind 4, which gives 2 * 256 + 4 = 516.
    Kind source = kind == Kind::Button ? Kind::Mouse : kind;
    int32_t part = source == Kind::Mouse ? 0 : id;
    return int64_t{part} << 8 | static_cast<int64_t>(source);
}

template <class ButtonId>
bool Input::ButtonStates<ButtonId>::Apply(size_t button, bool on) {
    // A repeated report changes nothing and counts as done; if it were refused, it would hold up
    // its source.
    if (held[button] == on) return true;
    if (down[button] || up[button]) return false;
    held[button] = on;
    (on ? down : up)[button] = true;
    return true;
}

void Input::BeginFrame() {
    std::erase_if(touches_, [](const Touch& touch) { return touch.HasEnded(); });
    for (Touch& touch : touches_) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = {};
    }
    buttons_.BeginFrame();
    keys_.BeginFrame();
    wheel_ = 0;
    typed_.clear();
    // Taken before the events are applied, so that a field that loses focus during this frame
    // still counts.
    wasTextFieldFocused_ = IsTextFieldFocusedNow();

    waitingSources_.clear();
    // The order matters: for down, up, down of one key, the first frame takes the down, the second
    // the up and the third the last down. Other sources go on meanwhile.
    std::erase_if(events_, [this](const Event& event) {
        int64_t source = event.Source();
        if (Contains(waitingSources_, source)) return false;
        if (Apply(event)) return true;
        waitingSources_.push_back(source);
        return false;
    });
    UpdateMouseTouch();
}

// Returns false if the event has to wait for the next frame.
bool Input::Apply(const Event& event) {
    switch (event.kind) {
        case Event::Kind::Touch:
            return ApplyTouchUnlessTooEarly(event.id, event.phase, event.position);
        case Event::Kind::Mouse:
            // In a frame in which a button changes, the mouse stays where it was at that moment. It moves on in the
            // next frame.
            if (buttons_.down.any() || buttons_.up.any()) return mouse_ == event.position;
            mouse_ = event.position;
            return true;
        case Event::Kind::Button: {
            // Compared before and after, so that only a real release of the left button sets the
            // phase with which its touch ends.
            const bool held = Held(MouseButton::Left);
            if (!buttons_.Apply(event.id, event.down)) return false;
            if (held && !Held(MouseButton::Left)) mouseTouchEndPhase_ = event.phase;
            return true;
        }
        case Event::Kind::Wheel:
            wheel_ += event.position.y;
            return true;
        case Event::Kind::Key:
            return keys_.Apply(event.id, event.down);
        case Event::Kind::Text:
            typed_ += event.text;
            return true;
    }
    return true;
}

bool Input::ApplyTouchUnlessTooEarly(int32_t finger, TouchPhase phase, Vec2 position) {
    Touch* touch = Find(touches_, finger, &Touch::finger);
    if (!touch) {
        if (phase == TouchPhase::Began) touches_.push_back({finger, position, {}, phase});
        return true;
    }
    // The ended touch is listed until the next frame, so a new Began of this finger waits for
    // that; other late reports are dropped.
    if (touch->HasEnded()) return phase != TouchPhase::Began;
    bool touchEnds = phase == TouchPhase::Ended || phase == TouchPhase::Cancelled;
    // A touch stays where it began for one frame, and moves on in the next.
    if (touch->phase == TouchPhase::Began) return !touchEnds && touch->position == position;

    if (phase == TouchPhase::Cancelled) position = touch->position;
    // Movement adds up over the frame: from x = 10 to 13 and then 15 gives 5. Going back to the
    // start gives zero, which counts as Stationary.
    touch->movement += position - touch->position;
    touch->position = position;
    if (touchEnds)
        touch->phase = phase;
    else
        touch->phase = touch->movement == Vec2{} ? TouchPhase::Stationary : TouchPhase::Moved;
    return true;
}

// Runs after the events, when button and position are final for this frame. The button state is
// compared once per frame, so the start and the end of the touch fall into different frames.
void Input::UpdateMouseTouch() {
    bool down = mouseActsAsFinger_ && Held(MouseButton::Left);
    if (down != isMouseFingerDown_)
        ApplyTouchUnlessTooEarly(0, down ? TouchPhase::Began : mouseTouchEndPhase_, mouse_);
    else if (down)
        ApplyTouchUnlessTooEarly(0, TouchPhase::Moved, mouse_);
    isMouseFingerDown_ = down;
}

}  // namespace engine
