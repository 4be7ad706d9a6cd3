// The window in which the player sees, hears and plays the game. The program makes one after the Runtime and calls it
// once a frame; without a window the game runs just the same, unseen.
//
//     Window window({.title = "Game"});
//     while (!runtime.Ended()) {
//         runtime.Step(seconds);
//         window.Update();
//     }
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class Window {
public:
    struct Settings {
        std::string title = "Game";
        int32_t width = 1280, height = 720;
        // Whether the window keeps this size even when the screen has no room for it; else it fills the screen then.
        bool keepsSize = false;
    };
    // Throws std::runtime_error with one line for the user when there is no display.
    explicit Window(const Settings& settings);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Draws the result of the last step and plays its sounds, then passes on what the player has done since. While the
    // window is hidden, the game is paused, and this waits a little, so that the program's loop idles.
    void Update();

    // Writes the last frame as PNG. Throws std::runtime_error when the file cannot be written.
    void SaveScreenshot(const std::string& path) const;

private:
    struct Insides;
    std::unique_ptr<Insides> insides_;
};

}  // namespace engine
