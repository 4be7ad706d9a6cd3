// Passes the player's input to the game: mouse, fingers, keys and typed text. Internal to the window.
#pragma once

#include <SDL.h>

#include <map>
#include <vector>

#include "engine/input/Input.h"

namespace engine {

class EventFeed {
public:
    EventFeed();

    // Handles an event. Returns false when it is no such input.
    bool TryHandleEvent(const SDL_Event& event);
    // Has to be called once a frame. Input methods for Chinese and the like work while a text field has the focus,
    // beside its caret.
    void UpdateTextInput();
    // Cancels all presses of the mouse and the fingers. Called when another window gets the focus: their release is not
    // reported then.
    void CancelPointerPresses();

    // Sets the present size of the window in points, and that of the game's screen in pixels.
    void SetSizes(Vec2 windowPoints, Vec2 screenPixels);

private:
    Vec2 ToScreen(float windowX, float windowY) const;
    void HandleKey(const SDL_KeyboardEvent& event);
    void HandleFinger(const SDL_TouchFingerEvent& event);
    void HandleComposing(const char* text);

    Vec2 window_{1, 1}, screen_{1, 1};
    std::map<SDL_Scancode, Key> keys_;  // held keys, by their position on the keyboard
    // The fingers on the screen. Index + 1 is a finger's number in the game, as 0 is the mouse; -1 = free.
    std::vector<SDL_FingerID> fingers_;
    bool typing_ = false;
    bool composing_ = false;
    bool control_ = false;  // Control was down at the last key event
    SDL_Rect caret_{};
    // The key that was held down before a text field got the focus: it writes nothing there.
    SDL_Scancode keyBeforeTyping_ = SDL_SCANCODE_UNKNOWN;
};

}  // namespace engine
