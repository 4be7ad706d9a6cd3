/*
 * Turns SDL's events into reports to the shared Input, with positions in pixels of the game's
 * screen counted from the bottom left. What is remembered between events (held keys, finger slots,
 * typing and composing) decides what a later event means. UpdateTextInput compares that state with
 * the focus in Input and switches SDL's text input on or off to match. Positions come out right
 * only after SetSizes, as both sizes count as 1 by 1 until then.
 */
#include "engine/window/EventFeed.h"

#include <algorithm>
#include <optional>

#include "engine/input/Input.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

// Marks a free slot in fingers_. Slots are freed rather than erased, so that the other fingers
// keep their numbers.
constexpr SDL_FingerID noFinger = -1;
// A wheel step of 1 is reported as 0.1, and the fractions of a smooth wheel in proportion: 0.5 as
// 0.05.
constexpr float wheelNotch = 0.1f;

// Letter keys count by their position, so that W, A, S and D lie together on every keyboard.
std::optional<Key> FindKey(const SDL_Keysym& key) {
    const SDL_Keycode code = key.sym;
    // An event without a position gets the one where the present layout has this key code.
    const SDL_Scancode scancode = key.scancode != SDL_SCANCODE_UNKNOWN ? key.scancode : SDL_GetScancodeFromKey(code);
    // On a French keyboard the key that writes A lies at the position of Q, and so gives Key::Q.
    // The sum needs Key's letters to follow each other as the scancodes do.
    if (scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_Z)
        return static_cast<Key>(static_cast<int>(Key::A) + scancode - SDL_SCANCODE_A);
    // The keypad's 0 comes after its 9.
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9)
        return static_cast<Key>(static_cast<int>(Key::Keypad1) + code - SDLK_KP_1);
    constexpr std::pair<SDL_Keycode, Key> others[] = {
        {SDLK_ESCAPE, Key::Escape},
        {SDLK_AC_BACK, Key::Escape},
        {SDLK_RETURN, Key::Return},
        {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete},
        {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp},
        {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_LEFT, Key::Left},
        {SDLK_RIGHT, Key::Right},
        {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},
        {SDLK_KP_0, Key::Keypad0},
        {SDLK_KP_MULTIPLY, Key::KeypadMultiply},
        {SDLK_KP_MINUS, Key::KeypadMinus},
        {SDLK_KP_PLUS, Key::KeypadPlus},
        {SDLK_KP_DIVIDE, Key::KeypadDivide},
        {SDLK_KP_PERIOD, Key::KeypadPeriod},
        {SDLK_KP_ENTER, Key::KeypadEnter},
    };
    for (const auto& [theirs, ours] : others) {
        if (theirs == code) return ours;
    }
    // For other keys, such as Tab, HandleKey neither reports nor stores a key.
    return std::nullopt;
}

// Returns the arrow or editing key that a key of the keypad stands for while Num Lock is off; Shift reverses that.
std::optional<SDL_Keycode> FindArrow(const SDL_Keysym& key) {
    // With Num Lock and Shift both on or both off, the keypad's 4 means Left. With just one of
    // them on it writes a 4, and nothing is returned.
    if (((key.mod & KMOD_NUM) != 0) != ((key.mod & KMOD_SHIFT) != 0)) return std::nullopt;
    constexpr std::pair<SDL_Keycode, SDL_Keycode> keys[] = {
        {SDLK_KP_4, SDLK_LEFT}, {SDLK_KP_6, SDLK_RIGHT}, {SDLK_KP_8, SDLK_UP},          {SDLK_KP_2, SDLK_DOWN},
        {SDLK_KP_7, SDLK_HOME}, {SDLK_KP_1, SDLK_END},   {SDLK_KP_PERIOD, SDLK_DELETE},
    };
    for (const auto& [keypad, arrow] : keys) {
        if (keypad == key.sym) return arrow;
    }
    return std::nullopt;
}

// Searches the keys that work with or without Control first, so Ctrl+Left still counts as Left;
// the shortcuts come after.
std::optional<Edit> FindEdit(const SDL_Keysym& key) {
    constexpr std::pair<SDL_Keycode, Edit> keys[] = {
        {SDLK_BACKSPACE, Edit::Backspace},
        {SDLK_DELETE, Edit::Delete},
        {SDLK_RETURN, Edit::Return},
        {SDLK_KP_ENTER, Edit::Return},
        {SDLK_LEFT, Edit::Left},
        {SDLK_RIGHT, Edit::Right},
        {SDLK_UP, Edit::Up},
        {SDLK_DOWN, Edit::Down},
        {SDLK_HOME, Edit::Home},
        {SDLK_END, Edit::End},
    };
    constexpr std::pair<SDL_Keycode, Edit> withControl[] = {
        {SDLK_a, Edit::SelectAll}, {SDLK_c, Edit::Copy}, {SDLK_v, Edit::Paste}};
    const SDL_Keycode code = FindArrow(key).value_or(key.sym);
    for (const auto& [theirs, ours] : keys) {
        if (theirs == code) return ours;
    }
    if ((key.mod & KMOD_CTRL) == 0) return std::nullopt;
    for (const auto& [theirs, ours] : withControl) {
        // On a keyboard with other letters, these keys count by their usual position.
        const bool isAtUsualPosition = key.scancode == SDL_SCANCODE_A + theirs - SDLK_a;
        // A Russian layout gives a Cyrillic letter, whose code is above 127, so the position
        // decides: Copy is at SDL_SCANCODE_A + 2. Layouts with Latin letters go by the letter
        // alone.
        if (theirs == key.sym || (key.sym > 127 && isAtUsualPosition)) return ours;
    }
    return std::nullopt;
}

std::optional<MouseButton> FindButton(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT:
            return MouseButton::Left;
        case SDL_BUTTON_RIGHT:
            return MouseButton::Right;
        case SDL_BUTTON_MIDDLE:
            return MouseButton::Middle;
        default:
            return std::nullopt;
    }
}

}  // namespace

EventFeed::EventFeed() {
    Shared<Input>().SetMouseTouches(true);
    // SDL may start with text input on, while typing_ starts as false. UpdateTextInput acts on
    // changes only, so both have to agree from the beginning.
    SDL_StopTextInput();
}

void EventFeed::SetSizes(Vec2 windowPoints, Vec2 screenPixels) {
    // At least 1, as ToScreen divides by these.
    window_ = {std::max(windowPoints.x, 1.0f), std::max(windowPoints.y, 1.0f)};
    screen_ = screenPixels;
}

// SDL counts y downwards from the top, the game upwards from the bottom. With a window of 800 x
// 600 points and a screen of 1600 x 1200 pixels, (200, 150) becomes (400, 900).
Vec2 EventFeed::ToScreen(float windowX, float windowY) const {
    return {windowX / window_.x * screen_.x, (1 - windowY / window_.y) * screen_.y};
}

bool EventFeed::TryHandleEvent(const SDL_Event& event) {
    auto& input = Shared<Input>();
    switch (event.type) {
        case SDL_MOUSEMOTION:
            input.ReportMouse(ToScreen(float(event.motion.x), float(event.motion.y)));
            return true;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // The position goes first, so that the press or release comes after the pointer's move
            // to its place. It is reported even for a button that FindButton doesn't know.
            input.ReportMouse(ToScreen(float(event.button.x), float(event.button.y)));
            if (auto button = FindButton(event.button.button))
                input.ReportButton(*button, event.type == SDL_MOUSEBUTTONDOWN);
            return true;
        case SDL_MOUSEWHEEL:
            input.ReportWheel(event.wheel.preciseY * wheelNotch);
            return true;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            HandleKey(event.key);
            return true;
        case SDL_TEXTINPUT:
            // Drops what a key held since before the focus would write, and text that comes while
            // Control is down, whose shortcuts HandleKey reports as edits.
            if (keyBeforeTyping_ == SDL_SCANCODE_UNKNOWN && !control_) input.ReportText(event.text.text);
            return true;
        case SDL_TEXTEDITING:
            HandleComposing(event.edit.text);
            return true;
        case SDL_TEXTEDITING_EXT:
            HandleComposing(event.editExt.text);
            // SDL leaves this text to the receiver of the event, who has to free it once it has
            // been read.
            SDL_free(event.editExt.text);
            return true;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            HandleFinger(event.tfinger);
            return true;
        default:
            return false;
    }
}

// Reports a key twice over: as held or released, by its position, and as an edit for text fields.
// Repeats leave the held keys as they are and can only give edits.
void EventFeed::HandleKey(const SDL_KeyboardEvent& event) {
    auto& input = Shared<Input>();
    bool down = event.type == SDL_KEYDOWN;
    const SDL_Scancode scancode = event.keysym.scancode;
    control_ = (event.keysym.mod & KMOD_CTRL) != 0;
    if (event.repeat == 0) {
        if (down)
            keyBeforeTyping_ = typing_ ? SDL_SCANCODE_UNKNOWN : scancode;
        else if (keyBeforeTyping_ == scancode)
            keyBeforeTyping_ = SDL_SCANCODE_UNKNOWN;
        // Releases the key that was pressed at this position: another keyboard layout may have given the position
        // another letter since.
        if (auto held = keys_.extract(scancode)) input.ReportKey(held.mapped(), false);
        if (auto key = down ? FindKey(event.keysym) : std::nullopt) {
            input.ReportKey(*key, true);
            keys_[scancode] = *key;
        }
    }
    // Edits come from presses only. Holding Backspace in a field goes on deleting, unless it was
    // already down before the field got the focus.
    if (!down || (event.repeat != 0 && keyBeforeTyping_ == scancode)) return;
    if (auto edit = FindEdit(event.keysym)) input.ReportText(*edit);
}

void EventFeed::HandleFinger(const SDL_TouchFingerEvent& event) {
    auto& input = Shared<Input>();
    auto finger = std::ranges::find(fingers_, event.fingerId);
    // Captures the iterator by reference, so it gives the right number even after `finger` has
    // been pointed at another slot below.
    const auto number = [&] { return static_cast<int32_t>(finger - fingers_.begin()) + 1; };
    if (finger != fingers_.end()) {
        // The end of this finger's last touch was not reported here: the desktop may have taken it for a gesture.
        if (event.type == SDL_FINGERDOWN) input.ReportTouch(number(), TouchPhase::Cancelled, {});
    } else {
        // A finger whose press is not known, for example after CancelPointerPresses, is ignored
        // until it touches anew.
        if (event.type != SDL_FINGERDOWN) return;
        // Takes the first free slot: with {7, -1, 9} a new finger becomes number 2, while 7 and 9
        // stay 1 and 3. The list grows only when no slot is free.
        finger = std::ranges::find(fingers_, noFinger);
        if (finger == fingers_.end()) finger = fingers_.insert(finger, noFinger);
        *finger = event.fingerId;
    }
    TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                       : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                    : TouchPhase::Moved;
    // SDL gives finger positions as fractions of the window from 0 to 1, so the window's size
    // isn't needed here.
    Vec2 position{event.x * screen_.x, (1 - event.y) * screen_.y};
    input.ReportTouch(number(), phase, position);
    // Freed only after the report, though the number would still be the same; the next finger may
    // take it.
    if (phase == TouchPhase::Ended) *finger = noFinger;
}

void EventFeed::HandleComposing(const char* text) {
    composing_ = *text != '\0';
    Shared<Input>().ReportComposing(text);
}

void EventFeed::CancelPointerPresses() {
    auto& input = Shared<Input>();
    for (MouseButton button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle})
        input.ReportButton(button, false, TouchPhase::Cancelled);
    // Goes over free slots too. The list is cleared only afterwards, as its size says which
    // numbers were given out.
    for (size_t i = 1; i <= fingers_.size(); ++i) input.ReportTouch(static_cast<int32_t>(i), TouchPhase::Cancelled, {});
    fingers_.clear();
}

void EventFeed::UpdateTextInput() {
    auto& input = Shared<Input>();
    const bool typing = input.TextFieldTakesKeys();
    const bool isCommitted = composing_ && input.ComposingText().empty();  // by the field, which made it text
    if (typing != typing_ || isCommitted) {
        // Stopping and starting again also happens while typing goes on, after a commit, so that
        // the input method begins afresh instead of keeping text that the field already has.
        SDL_StopTextInput();
        if (typing) SDL_StartTextInput();
        input.ClearComposingText();
        composing_ = false;
        typing_ = typing;
    }
    if (!typing) return;
    const Rect& area = input.CaretArea();
    // Converts back from the screen's pixels to the window's points, and from bottom to top. With
    // the sizes 800 x 600 and 1600 x 1200, a caret at y 100 with height 40 gets its top at (1200 -
    // 100 - 40) * 0.5 = 530.
    const Vec2 pointsPerPixel{window_.x / screen_.x, window_.y / screen_.y};
    const SDL_Rect caret{int(area.x * pointsPerPixel.x), int((screen_.y - area.y - area.height) * pointsPerPixel.y),
                         std::max(int(area.width * pointsPerPixel.x), 1), int(area.height * pointsPerPixel.y)};
    // caret_ keeps what was passed last, so SDL is told only when the caret has moved.
    if (!SDL_RectEquals(&caret, &caret_)) SDL_SetTextInputRect(&(caret_ = caret));
}

}  // namespace engine
