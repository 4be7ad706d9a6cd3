// The program: packs the content if it has changed, starts the sample server, opens the window and runs the frames.
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "app/Options.h"
#include "app/ServerProcess.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/io/FileError.h"
#include "engine/io/FileLock.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Format.h"
#include "fx/SettingManager.h"
#include "packer/Packer.h"
#include "platform/StandInHost.h"
#include "scene/StartFailure.h"
#include "start/Tour.h"
#include "types.h"
#ifdef CLIENT_WINDOW
#include "engine/window/Window.h"
#else
namespace engine {

// Takes the place of the window where the program is built without one.
struct Window {
    struct Settings {
        std::string title;
        int32_t width, height;
        bool keepsSize;
    };
    explicit Window(const Settings&) {
        throw std::runtime_error("this program was built without a window; start it with --headless");
    }
    void Update() {}
    void SaveScreenshot(const std::string&) {}
};

}  // namespace engine
#endif

namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

constexpr const char* firstScene = "Start";
// The game advances by no more than this in a frame: after a stop of the whole program it goes on where it was.
constexpr double maxStepSeconds = 1.0 / 3;

// Returns the repository's folder when the program runs from its build folder, else the program's own folder.
fs::path FindHomeFolder(const fs::path& program) {
    for (fs::path at = program.parent_path(); at.has_relative_path(); at = at.parent_path()) {
        if (fs::exists(at / "sample" / "content")) return at;
    }
    return program.parent_path();
}

// Ctrl-C ends the game like the window's close button, in an orderly way. A second Ctrl-C ends it at once. A closed
// terminal sends its signal twice, so the second one is ignored.
volatile std::sig_atomic_t isEndRequested = 0;
void RequestEnd(int signal) {
    isEndRequested = 1;
    std::signal(signal, signal == SIGHUP ? SIG_IGN : SIG_DFL);
}

int FailWith(const std::string& message) {
    std::fprintf(stderr, "%s\n", message.c_str());
    return 1;
}

engine::Folders MakeFolders(const std::string& dataFolder, const fs::path& content) {
    engine::Folders folders;
    if (dataFolder.empty()) {
        folders = engine::Folders::CreateForUser("", "client");
    } else {
        folders.persistent = fs::absolute(dataFolder).string();
        folders.cache = folders.persistent + "/cache";
    }
    // Each content folder has its own folder for the packed content.
    folders.packaged = folders.cache + "/content-" + engine::Md5::Of(fs::canonical(content).string()).LowerHex();
    folders.applicationData = folders.packaged;
    fs::create_directories(folders.packaged);
    return folders;
}

// Returns the file for a screen's picture: "game.png" becomes "game-03-new-role.png".
std::string ScreenshotPath(const fs::path& file, int number, std::string screen) {
    std::ranges::replace(screen, ' ', '-');
    std::string suffix = (number < 10 ? "-0" : "-") + std::to_string(number) + '-';
    return (file.parent_path() / (file.stem().string() + suffix + screen + file.extension().string())).string();
}

// Sleeps until the frame has lasted as long as the game's frame rate says, or 1/60 s when the game sets none. A slower
// display makes it longer: the window waits for it.
void WaitForNextFrame(Clock::time_point started) {
    int rate = engine::Shared<engine::Device>().targetFrameRate;
    auto frame = std::chrono::duration<double>(1.0 / (rate > 0 ? rate : 60));
    std::this_thread::sleep_until(started + std::chrono::duration_cast<Clock::duration>(frame));
}

// Returns the file with the players' accounts. Each content folder has its own, since the same ids may mean other
// things there: for "/home/anna/world" it is "accounts/home/anna/world.json". A new one begins as a copy of the sample
// world's. `hints` gets a line for each file whose content folder is gone, and says how to use that file here.
std::string GetOrCreateAccountsFile(const fs::path& content, const fs::path& home, const std::string& dataFolder,
                                    std::vector<std::string>& hints) {
    std::error_code ignoredError;
    const std::string sampleAccounts = dataFolder + "/sample-accounts.json", accountsFolder = dataFolder + "/accounts";
    if (fs::equivalent(content, home / "sample" / "content", ignoredError)) return sampleAccounts;
    const std::string ownAccounts = accountsFolder + fs::canonical(content).string() + ".json";
    if (engine::files::Exists(ownAccounts)) return ownAccounts;
    fs::create_directories(fs::path(ownAccounts).parent_path());
    for (const auto& entry : fs::recursive_directory_iterator(accountsFolder)) {
        const std::string file = entry.path().string();
        if (!entry.is_regular_file() || !file.ends_with(".json")) continue;
        const std::string contentFolder =
            file.substr(accountsFolder.size(), file.size() - accountsFolder.size() - std::strlen(".json"));
        if (!fs::exists(contentFolder, ignoredError))
            hints.push_back(engine::Format("{0} is gone. To have its players here, end the game and move {1} to {2}",
                                           contentFolder, file, ownAccounts));
    }
    if (engine::files::Exists(sampleAccounts)) {
        // Copies the whole file, or nothing.
        engine::files::WriteAtomically(ownAccounts, engine::files::ReadBytes(sampleAccounts));
        // Only the owner may read the file: it holds the secrets by which the server recognises players.
        fs::permissions(ownAccounts, fs::perms::owner_read | fs::perms::owner_write);
    }
    return ownAccounts;
}

std::unique_ptr<app::ServerProcess> StartServer(const app::Options& options, const fs::path& program,
                                                const fs::path& home, const fs::path& content,
                                                const engine::Folders& folders, const fs::path& settings,
                                                const std::string& accounts) {
    const std::string& packaged = folders.packaged;
    std::vector<std::string> arguments{
        "--settings",   settings.string(),  //
        "--invitation", folders.persistent + "/invitation.csv",
        "--host",       options.serverHost,                              //
        "--content",    content.string(),                                //
        "--packed",     packaged,                                        //
        "--web",        (home / "sample" / "web" / "data").string(),     //
        "--packages",   packaged + "/" + packer::PackagesFolder,         //
        "--line",       std::to_string(options.siteKilobytesPerSecond),  //
        "--accounts",   accounts,                                        //
        "--slow",       std::to_string(options.slowFactor),              //
        "--order",      options.serverFaults,                            //
        "--testers",    options.testerMode || (options.playTour && !options.tourPlaysStory) ? "*" : ""};
    return std::make_unique<app::ServerProcess>((program.parent_path() / "server").string(), arguments);
}

// Lets the game play on a friend's server. Throws std::runtime_error when the file is no invitation.
void UseInvitation(const std::string& file, const fs::path& settings) {
    if (!fs::is_regular_file(file)) throw std::runtime_error("there is no invitation " + file);
    const std::string invitation = engine::files::ReadText(file);
    if (('\n' + invitation).find("\nGameServerPort=") == std::string::npos)
        throw std::runtime_error(
            file + " is not an invitation; take the invitation.csv from the folder of the game that has the server");
    engine::files::WriteAtomically(settings, invitation);
    fs::permissions(settings, fs::perms::owner_read | fs::perms::owner_write);  // the file holds the key of the packets
}

// Returns the packer's hint about the place that the server's line names, or "" without one. The hint has the file
// and the line, too.
std::string FindHint(const std::string& error, const std::vector<std::string>& hints) {
    const size_t from = error.find(": ");
    const size_t to = error.find(": ", from + 1);
    if (from == error.npos || to == error.npos) return {};
    const std::string location = error.substr(from, to - from);  // ": t_monster[101].level"
    for (const std::string& hint : hints) {
        const size_t found = hint.find(location);
        if (found != hint.npos && std::strchr(":.[", hint[found + location.size()])) return hint;
    }
    return {};
}

// Runs the frames until the game ends. `window` is null without a window.
void RunFrames(const app::Options& options, engine::Runtime& runtime, engine::Window* window) {
    const auto& tour = runtime.Shared<QEND::Tour>();
    std::string screen;
    int screens = 0;
    const auto startTime = Clock::now();
    auto lastFrameTime = startTime;
    while (!runtime.Ended()) {
        const auto now = Clock::now();
        const double step = std::chrono::duration<double>(now - lastFrameTime).count();
        lastFrameTime = now;
        runtime.Step(std::min(step, maxStepSeconds) / options.slowFactor);
        if (window) window->Update();
        if (screen != tour.ScreenName()) {
            screen = tour.ScreenName();
            if (!options.screenshotFile.empty())
                window->SaveScreenshot(ScreenshotPath(options.screenshotFile, ++screens, screen));
        }
        const bool isTimeUp = options.maxSeconds &&
                              std::chrono::duration<double>(Clock::now() - startTime).count() >= *options.maxSeconds;
        if (isTimeUp || isEndRequested) {
            runtime.Quit();
            runtime.Step(0);
        }
        WaitForNextFrame(now);
    }
    if (!options.screenshotFile.empty()) window->SaveScreenshot(options.screenshotFile);
}

int Run(const app::Options& options, const fs::path& program) {
    fs::path home = FindHomeFolder(program);
    fs::path content = options.contentFolder.empty() ? home / "sample" / "content" : fs::path(options.contentFolder);
    if (!fs::is_directory(content)) return FailWith("there is no content folder " + content.string());

    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, RequestEnd);
    // A program that was started by "nohup" goes on ignoring this signal.
    if (std::signal(SIGHUP, SIG_IGN) != SIG_IGN) std::signal(SIGHUP, RequestEnd);

    // A tour begins like a new player, in a folder of its own, and doesn't change the real player's files.
    std::optional<engine::TempFolder> tourFolder;
    if (options.playTour) tourFolder.emplace();

    engine::Runtime runtime;
    QEND::AddGameTypes(runtime.Types());
    engine::Folders& folders = runtime.Shared<engine::Folders>();
    folders = MakeFolders(options.playTour ? tourFolder->Path() : options.dataFolder, content);
    // Two games with the same folders would delete each other's updates, and two servers overwrite each other's world.
    std::optional<engine::FileLock> folderLock, worldLock;
    try {
        folderLock.emplace(folders.packaged + ".lock");
        if (options.startServer) worldLock.emplace(folders.persistent + "/world.lock");
    } catch (const engine::FileLock::AlreadyLocked&) {
        return FailWith("another game is running with the folder " + folders.persistent + ": end it, or use --data");
    }

    auto packed = packer::Pack(content.string(), folders.packaged, &QEND::AddGameTypes);
    std::string accounts;
    if (options.startServer && packed.errors.empty())
        accounts = GetOrCreateAccountsFile(content, home, folders.persistent, packed.hints);
    packer::PrintProblems(packed);
    if (!packed.errors.empty())
        return FailWith("the game does not start until the errors above are mended in " + content.string());

    // This file tells the game the server's address, and the key of the packets. Everybody with a copy of it can play
    // there, too.
    const fs::path settings = fs::path(folders.packaged) / "ConfigData" / "ClientSettingCfg.csv";
    fs::create_directories(settings.parent_path());
    std::unique_ptr<app::ServerProcess> server;
    if (options.startServer) server = StartServer(options, program, home, content, folders, settings, accounts);
    if (!options.invitationFile.empty()) UseInvitation(options.invitationFile, settings);

    auto& device = runtime.Shared<engine::Device>();
    device.screenWidth = options.width;
    device.screenHeight = options.height;
    if (options.cutoutPixels > 0) {
        std::string depth = std::to_string(options.cutoutPixels);
        QEND::StandInHost::SetDisplayCutout(depth + "|" + depth);
    }
    if (!QEND::StandInHost::SetReplyMode(options.phoneReplies))
        return FailWith("--phone takes late, silent or odd, not " + options.phoneReplies);
    std::unique_ptr<engine::Window> window;
    if (!options.headless)
        window = std::make_unique<engine::Window>(engine::Window::Settings{
            .title = "Game", .width = options.width, .height = options.height, .keepsSize = options.isSizeChosen});

    QEND::SettingManager::Instance().ApplyPicSetting();
    // The server has started while the window was opened. It has also written the settings that the game reads first.
    const std::string failure = server ? server->WaitUntilListeningOrError() : "";
    if (!failure.empty()) {
        FailWith(failure);
        if (options.headless || options.playTour) return 1;
        const std::string hint = FindHint(failure, packed.hints);
        // A player who has a window may have no terminal.
        QEND::StartFailure::Show(hint.empty() ? failure : failure + "\n\n" + hint);
    } else if (!runtime.Shared<engine::Scenes>().Load(firstScene)) {
        return FailWith("the content has no scene \"" + std::string(firstScene) + "\": " + content.string());
    }

    auto& tour = runtime.Shared<QEND::Tour>();
    tour.wanted = options.playTour;
    tour.skills = options.tourSkills;
    tour.story = options.tourPlaysStory;
    RunFrames(options, runtime, window.get());
    packer::PrintProblems(packed);  // shown again, since later log lines may have hidden it
    if (tour.wanted && !tour.HasSucceeded())
        return FailWith("the tour has not got through; the last screen was: " +
                        (tour.ScreenName().empty() ? "none" : tour.ScreenName()));
    return failure.empty() ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        auto options = app::Options::Parse({arguments + 1, arguments + count});
        if (options.showHelp) {
            std::printf("%s", app::Options::HelpText());
            return 0;
        }
        return Run(options, fs::canonical("/proc/self/exe"));
    } catch (const std::exception& failure) {
        return FailWith(failure.what());
    }
}
