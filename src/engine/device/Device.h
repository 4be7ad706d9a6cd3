// The machine, its screen and the installed application, as the game sees them. The constructor reads what this machine
// has; the program, the window and tests set what they know better.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace engine {

enum class Platform : int32_t { Other, Android, IPhone, Windows, DevelopmentTool };

// The ways in which the picture can be turned on a phone. With "left", the phone's top points to the left.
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

    // Set by the window; without a window, there is no graphics card.
    std::string gpuName;
    std::string graphicsVersion;
    int32_t shaderLevel = 0;

    std::string appVersion = "1.0.0";
    std::string packageId;

    // The size of the screen in pixels. The game may set another one to draw with more or fewer pixels; the window
    // follows.
    int32_t screenWidth = 1280;
    int32_t screenHeight = 720;

    // The greatest number of frames in a second; 0 = 60.
    int32_t targetFrameRate = 0;
    // Seconds without a touch until the screen goes dark, or one of the two constants above.
    int32_t sleepTimeout = systemSleep;

    // Returns how the picture is turned now; never Automatic.
    Orientation ScreenOrientation() const { return orientation_; }
    // With Automatic, the picture turns with the phone, but only to orientations that are allowed.
    void SetScreenOrientation(Orientation orientation);
    void SetOrientationAllowed(Orientation orientation, bool allowed);
    // Called when the player turns the phone.
    void Turn(Orientation orientation);

    // Returns how the network can be reached, which is looked up at each call.
    Reachability NetworkReachability() const {
        return network ? *network : HasNetworkAddress() ? Reachability::Local : Reachability::None;
    }
    std::optional<Reachability> network;  // if set, replaces what the machine says

    // Shows a web address outside of the game. Logs and refuses addresses that are neither http nor https.
    void OpenWebAddress(const std::string& address) const;
    std::function<void(const std::string& address)> showAddress;  // empty where nothing can show it

    // Read and write the text that all programs share for copying; empty where there is no desktop.
    std::function<std::string()> clipboardText;
    std::function<void(const std::string& text)> setClipboardText;

private:
    static bool HasNetworkAddress();
    bool IsOrientationAllowed(Orientation orientation) const {
        return allowedOrientations_ >> static_cast<int>(orientation) & 1;
    }

    Orientation orientation_ = Orientation::LandscapeLeft;
    Orientation phoneOrientation_ = Orientation::LandscapeLeft;
    bool autoRotates_ = false;
    uint32_t allowedOrientations_ = ~0u;
};

}  // namespace engine
