// The options of the program's command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace app {

struct Options {
    bool headless = false;
    bool testerMode = false;
    bool startServer = true;  // start the sample world's server beside the client
    bool showHelp = false;
    bool playTour = false;        // the game plays itself; also without a window, where nobody else can
    bool tourPlaysStory = false;  // the tour plays the story, from a new account to its end
    // The skills that the tour casts instead of going through the screens: "all", or ids of t_skill with commas.
    std::string tourSkills;
    double slowFactor = 1;  // everything takes so many times as long
    std::optional<double> maxSeconds;
    std::string contentFolder;             // a folder of readable content; empty = the sample world
    std::string dataFolder;                // the writable folder; empty = below the user's data directory
    std::string serverHost = "127.0.0.1";  // where the sample server listens
    std::string invitationFile;            // the invitation to another game's server; empty = none
    std::string screenshotFile;
    int siteKilobytesPerSecond = 0;  // kilobytes a second that the sample web site sends; 0 = as many as it can
    // Lets the sample server misbehave, as a test: names with commas, such as "late,shuffle"; --help lists them. If
    // empty, it answers as it should.
    std::string serverFaults;
    int width = 1280, height = 720;
    bool isSizeChosen = false;  // the player has chosen the size, so it isn't fitted to the screen
    int cutoutPixels = 0;       // how many pixels deep the cutout on the left side of the phone's display is; 0 = none
    // How the played phone answers the game: "late", "silent" (never) or "odd" (nonsense); empty = as it should.
    std::string phoneReplies;

    // Throws std::invalid_argument with a message for the user.
    static Options Parse(const std::vector<std::string>& arguments);
    static const char* HelpText();
};

}  // namespace app
