// Touches, mouse and keys. The window or a test reports events at any time between frames; what the game sees stays the
// same for a whole frame. Positions are in pixels from the bottom left.
//
//     auto& input = Shared<Input>();
//     if (input.WentDown(Key::Escape)) ...
//     for (const Touch& touch : input.Touches()) ...
//
// A key, button or finger that changes twice between two frames does so in two frames for the game, so that no short
// tap gets lost.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Vector.h"

namespace engine {

enum class TouchPhase : int32_t { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int32_t finger = 0;
    Vec2 position;
    Vec2 movement;  // since the last frame
    TouchPhase phase = TouchPhase::Began;
    bool HasEnded() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }
};

// The buttons of the mouse; `Count` is their number.
enum class MouseButton : uint8_t { Left, Right, Middle, Count };

// clang-format off
enum class Key : uint8_t {
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Escape,  // also the back key of a phone
    Return, Backspace, Delete, Home, End, PageUp, PageDown, Left, Right, Up, Down,
    Keypad0, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    KeypadMultiply, KeypadMinus, KeypadPlus, KeypadDivide, KeypadPeriod, KeypadEnter,
    Count
};

// Editing keys, which stand among the letters of `Input::TypedTextWithEditKeys` as control characters.
enum class Edit : char {
    Left = 1, Right, Home, End, Up, Down,
    Backspace = '\b',
    Return = '\n',
    SelectAll = 14, Copy, Paste,
    Delete = 127,
};
// clang-format on

class Input {
public:
    Input();

    // The touches in the order in which the fingers came down. One that has ended is still listed for one frame.
    const std::vector<Touch>& Touches() const { return touches_; }
    const Touch* FindTouch(int32_t finger) const;

    Vec2 MousePosition() const { return mouse_; }
    bool Held(MouseButton button) const { return buttons_.held[static_cast<size_t>(button)]; }
    bool WentDown(MouseButton button) const { return buttons_.down[static_cast<size_t>(button)]; }
    bool WentUp(MouseButton button) const { return buttons_.up[static_cast<size_t>(button)]; }
    // Returns how far the wheel was turned in this frame: above 0 if away from the player; one notch is 0.1.
    float Wheel() const { return wheel_; }

    bool Held(Key key) const { return keys_.held[static_cast<size_t>(key)]; }
    bool WentDown(Key key) const { return keys_.down[static_cast<size_t>(key)]; }
    bool WentUp(Key key) const { return keys_.up[static_cast<size_t>(key)]; }
    // The text that was typed in this frame, with the repeats of held keys. Editing keys stand among the letters as
    // `Edit`.
    const std::string& TypedTextWithEditKeys() const { return typed_; }
    // The text that an input method is still composing. A field that takes it over calls ClearComposingText.
    const std::string& ComposingText() const { return composing_; }
    void ClearComposingText() { composing_.clear(); }
    // The place of the caret in the field in which the player types, in pixels of the screen.
    void SetCaretArea(const Rect& area) { caretArea_ = area; }
    const Rect& CaretArea() const { return caretArea_; }

    // Whether the UI has something under the mouse, or under a finger. False without a UI, and for a finger that is not
    // on the screen.
    bool MouseOverUi() const { return isOverUi_ && isOverUi_(mouse_); }
    bool FingerOverUi(int32_t finger) const;
    // Whether the player types into a text field. Stays true for the rest of the frame in which the typing ends, since
    // the key that ends it is meant for nobody else.
    bool TextFieldTakesKeys() const { return wasTextFieldFocused_ || IsTextFieldFocusedNow(); }
    // Sets the functions with which the UI answers these questions.
    void SetUi(std::function<bool(Vec2 position)> isOverUi, std::function<bool()> isTextFieldFocused);

    // Makes the left mouse button count as finger 0, for playing a touch game on a desktop. Off at first.
    void SetMouseTouches(bool on) { mouseActsAsFinger_ = on; }

    // These functions report events, in their order. A touch that is cancelled keeps its last position.
    void ReportTouch(int32_t finger, TouchPhase phase, Vec2 position);
    void ReportMouse(Vec2 position);
    // `touchEndPhase` is the phase with which a touch ends that the left button stands for.
    void ReportButton(MouseButton button, bool down, TouchPhase touchEndPhase = TouchPhase::Ended);
    void ReportWheel(float turnsOfTenNotches);
    void ReportKey(Key key, bool down);
    void ReportText(std::string_view text);
    void ReportText(Edit key) { ReportText({reinterpret_cast<const char*>(&key), 1}); }
    void ReportComposing(std::string text) { composing_ = std::move(text); }

private:
    template <class ButtonId>
    struct ButtonStates {
        using Bits = std::bitset<static_cast<size_t>(ButtonId::Count)>;
        Bits held, down, up;
        // Returns false if the change has to wait, since this key or button has changed in this frame already.
        bool Apply(size_t button, bool on);
        void BeginFrame() { down = up = Bits(); }
    };
    struct Event {
        enum class Kind : uint8_t { Touch, Mouse, Button, Wheel, Key, Text } kind = Kind::Touch;
        int32_t id = 0;  // finger, button or key
        bool down = false;
        TouchPhase phase = TouchPhase::Moved;
        Vec2 position = {};
        std::string text = {};
        // The mouse is one source; each finger and each key is another. Events of one source stay in their order.
        int64_t Source() const;
    };

    void BeginFrame();
    bool IsTextFieldFocusedNow() const { return isTextFieldFocused_ && isTextFieldFocused_(); }
    bool Apply(const Event& event);
    bool ApplyTouchUnlessTooEarly(int32_t finger, TouchPhase phase, Vec2 position);
    void UpdateMouseTouch();

    std::vector<Event> events_;
    std::vector<int64_t> waitingSources_;
    std::vector<Touch> touches_;
    Vec2 mouse_;
    float wheel_ = 0;
    ButtonStates<MouseButton> buttons_;
    ButtonStates<Key> keys_;
    std::string typed_, composing_;
    Rect caretArea_;
    bool mouseActsAsFinger_ = false;
    bool isMouseFingerDown_ = false;
    TouchPhase mouseTouchEndPhase_ = TouchPhase::Ended;
    bool wasTextFieldFocused_ = false;
    std::function<bool(Vec2)> isOverUi_;
    std::function<bool()> isTextFieldFocused_;
};

}  // namespace engine
