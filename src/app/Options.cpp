/*
 * Turns the command line into an Options value and holds the help text that describes it. Parse
 * walks through the arguments once, from left to right, and an option that takes a value also
 * consumes the argument after it. Bad input ends the parsing with std::invalid_argument, whose
 * message names the option. Rules that concern several options together are checked after the
 * loop, so the order in which they were typed does not matter to them.
 */
#include "app/Options.h"

#include <stdexcept>

#include "engine/text/Numbers.h"

namespace app {

// The text is a literal that lives as long as the program, so the caller must not free it. An
// option added to Parse needs its lines here too.
const char* Options::HelpText() {
    // `play --help` reads these lines from this file, so that nobody has to build the program first.
    const char* lines = R"help(
usage: ./play [options]  starts the game on the sample world, or on your own

  --content DIR      a folder of readable content (docs/content.md)
  --data DIR         where settings and downloads are kept; a tour keeps nothing
  --tester           the panel for testers, and a sample server that does what it says
  --skills IDS       a tour that casts skills at training dummies: "all", or ids of t_skill with commas

  --headless         no window and no sound; the sample world plays its tour
  --tour             the game goes through all its screens by itself, and ends with 0 if all is well
  --story            a tour that plays the story by hand, from a new account to its end
  --slow N           everything takes N times as long, in the sample server too
  --seconds N        end by itself after N seconds
  --no-server        do not start the sample server
  --host ADDRESS     this computer's in the network, for friends who play on its sample server
  --join FILE        play on a friend's server: the invitation.csv of his game's folder (docs/world.md)
  --order NAMES      let the sample server answer in an unusual way: burst, late, shuffle, twice, never,
                     refuse, or several with commas
  --line N           let the sample server send N kilobytes a second, to look at downloads
  --size WxH         size of the window, 1280x720 if not given
  --cutout N         plays a phone whose display has a cutout, N pixels deep, on its left side
  --phone HOW        plays a phone whose push service and facts come "late", never ("silent") or as nonsense
                     ("odd")
  --screenshot FILE  write the last frame as PNG when the game ends, and one for each screen of a tour
)help";
    return lines + 1;  // without the line break at the start
}

// Expects the arguments without the program's name, as anything unknown throws. If an option is
// repeated, its last value stands.
Options Options::Parse(const std::vector<std::string>& arguments) {
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        // Moves i on to the value, so after a call arguments[i] is the value, which the error
        // messages below rely on, while name still refers to the option. Call it just once for
        // each option.
        auto value = [&]() -> const std::string& {
            if (++i == arguments.size()) throw std::invalid_argument(name + " needs a value");
            // Catches a forgotten value: "--data --tour" throws instead of using a folder called
            // "--tour". A single dash gets through, so "--seconds -5" is turned down by its own
            // check.
            if (arguments[i].starts_with("--"))
                throw std::invalid_argument(name + " needs a value, not " + arguments[i]);
            return arguments[i];
        };
        if (name == "--headless") {
            options.headless = true;
        } else if (name == "--tour") {
            options.playTour = true;
        } else if (name == "--tester") {
            options.testerMode = true;
        } else if (name == "--no-server") {
            options.startServer = false;
        } else if (name == "--host") {
            options.serverHost = value();
        } else if (name == "--join") {
            options.invitationFile = value();
            // Whoever plays on a friend's server needs none of his own.
            options.startServer = false;
        } else if (name == "--help" || name == "-h") {
            // Parsing goes on after this, so a wrong option further on still throws.
            options.showHelp = true;
        } else if (name == "--seconds") {
            // Zero is accepted. The value stays an optional, so that no limit differs from a limit
            // of 0.
            options.maxSeconds = engine::TryParse<double>(value());
            if (!options.maxSeconds || *options.maxSeconds < 0)
                throw std::invalid_argument("--seconds takes a number, not " + arguments[i]);
        } else if (name == "--skills") {
            options.tourSkills = value();
            options.playTour = true;
        } else if (name == "--story") {
            options.tourPlaysStory = options.playTour = true;
        } else if (name == "--slow") {
            options.slowFactor = engine::ParseOr<double>(value(), 0);
            // Written as a negation so that a NaN is refused too. Text that is no number has
            // become 0 and fails here as well.
            if (!(options.slowFactor >= 1))
                throw std::invalid_argument("--slow takes a number from 1 on, not " + arguments[i]);
        } else if (name == "--content") {
            options.contentFolder = value();
        } else if (name == "--data") {
            options.dataFolder = value();
        } else if (name == "--line") {
            // The fallback 0 lets one test refuse both unreadable text and numbers below 1.
            options.siteKilobytesPerSecond = engine::ParseOr(value(), 0);
            if (options.siteKilobytesPerSecond < 1)
                throw std::invalid_argument("--line takes kilobytes a second, not " + arguments[i]);
        } else if (name == "--order") {
            options.serverFaults = value();
        } else if (name == "--screenshot") {
            options.screenshotFile = value();
        } else if (name == "--cutout") {
            options.cutoutPixels = engine::ParseOr(value(), 0);
            if (options.cutoutPixels < 1)
                throw std::invalid_argument("--cutout takes a number of pixels, not " + arguments[i]);
        } else if (name == "--phone") {
            options.phoneReplies = value();
        } else if (name == "--size") {
            options.isSizeChosen = true;
            const std::string& size = value();
            // "1280x720" has its cross at 4, giving 1280 and 720. Without an x, as in "1280", the
            // height becomes 0 and the check below refuses it. Each side must be at least 64.
            size_t cross = size.find('x');
            options.width = engine::ParseOr(size.substr(0, cross), 0);
            options.height = cross == std::string::npos ? 0 : engine::ParseOr(size.substr(cross + 1), 0);
            if (options.width < 64 || options.height < 64)
                throw std::invalid_argument("--size takes a size like 1280x720, not " + size);
        } else {
            throw std::invalid_argument("unknown option " + name + "; --help lists them");
        }
    }
    if (options.headless && !options.screenshotFile.empty())
        throw std::invalid_argument("--screenshot needs a window; leave out --headless");
    // Without a window nobody can play the sample world by hand, so it plays its tour. With
    // --no-server, --join or a content folder, a headless run gets a tour only if one was asked
    // for.
    if (options.headless && options.startServer && options.contentFolder.empty()) options.playTour = true;
    return options;
}

}  // namespace app
