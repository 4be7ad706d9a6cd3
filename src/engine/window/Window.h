// What the player sees, hears and touches. The program makes one after the Runtime and calls it once a frame; without
// it the game runs just the same, unseen.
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
        bool exact = false;  // this size also where the screen has no room for it; else the window fills the screen
    };
    // Throws std::runtime_error with one line for the user when there is no display.
    explicit Window(const Settings& settings);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Shows and plays what the last step left, then hands over what the player has done since. While the window is
    // hidden the game is paused, and this waits a little, so that the program's loop idles.
    void Update();

    // Writes the last frame as PNG. Throws std::runtime_error when the file cannot be written.
    void SaveScreenshot(const std::string& path) const;

private:
    struct Insides;
    std::unique_ptr<Insides> insides_;
};

}  // namespace engine
