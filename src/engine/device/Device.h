// The machine, its screen and the installed application, as the game sees them. The constructor asks the machine it
// runs on; the program, the window and tests write over it what they know better.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace engine {

enum class Platform : int32_t { Other, Android, IPhone, Windows, DevelopmentTool };

// How the picture stands on a phone; "left" means that the phone's top points there.
enum class Orientation : int32_t { Portrait = 1, UpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4, Automatic = 5 };

enum class Reachability : int32_t { None = 0, Local = 1, Carrier = 2 };

class Device {
public:
    static constexpr int32_t neverSleep = -1;
    static constexpr int32_t systemSleep = -2;

    Device();

    Platform platform = Platform::Other;
    bool IsMobile() const { return platform == Platform::Android || platform == Platform::IPhone; }
    std::string model;
    std::string uniqueId;  // the same for this user on this machine at every start
    int32_t memoryMegabytes = 0;
    int32_t processors = 1;

    // Filled by the window; without one there is no GPU.
    std::string gpuName;
    std::string graphicsVersion;
    int32_t shaderLevel = 0;

    std::string appVersion = "1.0.0";
    std::string packageId;

    // In pixels. The game writes another size to draw with more or fewer of them; the window follows.
    int32_t screenWidth = 1280;
    int32_t screenHeight = 720;

    // Frames a second at the most; 0 = as many as there are.
    int32_t targetFrameRate = 0;
    // Seconds without a touch until the screen goes dark, or one of the two constants above.
    int32_t sleepTimeout = systemSleep;

    // The way the picture stands now, never Automatic.
    Orientation ScreenOrientation() const { return orientation_; }
    // Automatic: the picture follows the phone from one allowed rotation to another.
    void SetScreenOrientation(Orientation orientation);
    void AllowRotation(Orientation to, bool allowed);
    // The player turns the phone.
    void Turn(Orientation to);

    // How the network can be reached, asked anew at each call.
    Reachability Network() const { return network ? *network : FindNetwork(); }
    std::optional<Reachability> network;  // in place of what the machine says

    // Shows a web address (http or https, nothing else) outside the game. False when that was refused.
    [[nodiscard]] bool OpenAddress(const std::string& address) const;
    std::function<void(const std::string& address)> openAddress;  // set by whoever has a desktop or a phone at hand

    // What the player has copied, here or in another program. Set by whoever has a desktop at hand.
    std::function<std::string()> copied;
    std::function<void(const std::string& text)> copy;

private:
    static Reachability FindNetwork();
    bool Allowed(Orientation to) const { return rotations_ >> static_cast<int>(to) & 1; }

    Orientation orientation_ = Orientation::LandscapeLeft;
    Orientation held_ = Orientation::LandscapeLeft;
    bool follows_ = false;
    uint32_t rotations_ = ~0u;
};

}  // namespace engine
