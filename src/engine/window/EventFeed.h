// Hands what the player does to the game: mouse, fingers, keys and typed text. Internal to the window.
#pragma once

#include <SDL.h>

#include <map>
#include <vector>

#include "engine/input/Input.h"

namespace engine {

class EventFeed {
public:
    EventFeed();

    // False when the event is none of these.
    bool Take(const SDL_Event& event);
    // Once a frame: input methods for Chinese and the like work while a text field has the focus, beside its caret.
    void FollowFocus();
    // Another window has the mouse and the fingers now, and nobody will tell of their release.
    void LetGo();

    // From points of the window to pixels of the game's screen, both sizes as they are now.
    void SetSizes(Vec2 window, Vec2 screen);

private:
    Vec2 ToScreen(float x, float y) const;
    void TakeKey(const SDL_KeyboardEvent& event);
    void TakeFinger(const SDL_TouchFingerEvent& event);
    void TakeComposing(const char* text);

    Vec2 window_{1, 1}, screen_{1, 1};
    std::map<SDL_Scancode, Key> keys_;   // those that are held, by their places
    std::vector<SDL_FingerID> fingers_;  // by the game's numbers from 1 on, as 0 is the mouse; -1 is free
    bool typing_ = false;
    bool composing_ = false;
    bool control_ = false;  // was down at the last key
    SDL_Rect caret_{};
    // The key that was held down before a text field had the focus: it writes nothing there.
    SDL_Scancode older_ = SDL_SCANCODE_UNKNOWN;
};

}  // namespace engine
