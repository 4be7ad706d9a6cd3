// What the program was asked for on its command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace app {

struct Options {
    bool headless = false;
    bool tester = false;
    bool server = true;  // start the sample world's server beside the client
    bool help = false;
    bool tour = false;   // the game plays itself; also without a window, where nobody else can
    bool story = false;  // the tour plays the story to its end
    std::string skills;  // what the tour casts in place of going through the screens
    double slow = 1;     // how many times as long everything takes
    std::optional<double> seconds;
    std::string content;             // a folder of readable content; empty = the sample world
    std::string data;                // the writable folder; empty = below the user's data directory
    std::string host = "127.0.0.1";  // where the sample server listens
    std::string join;                // the invitation to another game's server; empty = none
    std::string screenshot;
    int line = 0;       // kilobytes a second that the sample web site sends; 0 = as many as it can
    std::string order;  // in which the sample server answers
    int width = 1280, height = 720;
    bool exactSize = false;  // the player has chosen it, and gets it on any screen
    int cutout = 0;          // of the phone's display, on its left; 0 = none
    std::string phone;       // how it answers; empty = as it should

    // Throws std::invalid_argument with a line for the user.
    static Options Parse(const std::vector<std::string>& arguments);
    static const char* Help();
};

}  // namespace app
