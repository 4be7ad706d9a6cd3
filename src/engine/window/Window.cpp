/*
 * Opens an SDL window with an OpenGL 3.3 core context and joins it to the running game. Once a
 * frame Window::Update draws the scene and updates the sounds, unless the window is hidden or the
 * game has ended, and then handles the events that have come in. Input is offered to the EventFeed
 * first; quitting, hiding and a lost sound device are dealt with here. The shared Device carries
 * the screen size in both directions: the window sets it, and the game may change it.
 */
#include "engine/window/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <cstdlib>
#include <stdexcept>
#include <utility>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/window/EventFeed.h"
#include "engine/window/Painter.h"
#include "engine/window/PngFile.h"
#include "engine/window/SoundPlayer.h"

namespace engine {
namespace {

// The longest wait for an event while hidden, so the loop then runs about 20 times a second. An
// event ends the wait early.
constexpr int hiddenWaitMilliseconds = 50;

// Has to be called right after the SDL call that failed, since a later one may replace the text of
// SDL_GetError.
std::runtime_error SdlError(const std::string& what) {
    return std::runtime_error(what + " (" + SDL_GetError() + "); --headless runs the game without a window");
}

class SdlVideo {
public:
    SdlVideo() {
        // SDL expects this call before its start when the program has a main function of its own.
        // The hints below are also set first, as the video driver is chosen during
        // SDL_InitSubSystem.
        SDL_SetMainReady();
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // also for long texts that are being composed
        // Real displays only: else the game would play on a picture that nobody sees. SDL_VIDEODRIVER overrules this.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, std::getenv("WAYLAND_DISPLAY") ? "wayland,x11" : "x11");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw SdlError("there is no display to open a window on");
    }
    // Ends all of SDL, not just video, so this object has to outlive the window, the context and
    // the sounds.
    ~SdlVideo() { SDL_Quit(); }
};

struct Deleter {
    void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
};

class GlContext {
public:
    explicit GlContext(SDL_Window* window) : context_(SDL_GL_CreateContext(window)) {
        if (!context_) throw SdlError("the display offers no OpenGL 3.3");
        // Swapping then waits for the display's refresh, which keeps a visible game from drawing
        // faster than the screen shows.
        SDL_GL_SetSwapInterval(1);
    }
    ~GlContext() { SDL_GL_DeleteContext(context_); }

private:
    SDL_GLContext context_;
};

SDL_Window* Open(const Window::Settings& settings) {
    constexpr int titleBar = 40;
    int width = settings.width, height = settings.height;
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    SDL_Rect usableArea;
    // On a usable area of 1280 x 740 a window of 1280 x 720 is maximized, because 720 + 40 for the
    // title bar exceeds 740. If the area cannot be found out, the wanted size stays.
    if (!settings.keepsSize && SDL_GetDisplayUsableBounds(0, &usableArea) == 0 &&
        (width > usableArea.w || height + titleBar > usableArea.h)) {
        width = std::min(width, usableArea.w);
        height = std::min(height, usableArea.h);
        flags |= SDL_WINDOW_MAXIMIZED;
    }
    // SDL reads these attributes when it creates the window and the context, so they come before
    // SDL_CreateWindow.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);  // for pictures that are drawn straight onto the window
    SDL_Window* window =
        SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (!window) throw SdlError("no window could be opened");
    return window;
}

struct Size {
    int32_t width = 0, height = 0;
    bool operator==(const Size&) const = default;
};

}  // namespace

struct Window::Insides {
    explicit Insides(const Settings& settings) : window(Open(settings)), context(window.get()) {
        Device& device = Shared<Device>();
        // glGetString needs a current context, which the member `context` has provided by now.
        device.gpuName = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        device.graphicsVersion = std::string("OpenGL ") + reinterpret_cast<const char*>(glGetString(GL_VERSION));
        device.shaderLevel = 40;
        device.showAddress = [](const std::string& address) { SDL_OpenURL(address.c_str()); };
        device.setClipboardText = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
        device.clipboardText = [] {
            // SDL allocates the text, and SDL_free has to release it. Without a text the game gets
            // an empty string.
            std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
            return std::string(text ? text.get() : "");
        };
        // `pixels` is still zero here, so the share is 1 and the game's screen starts with the
        // window's size.
        UpdateScreenSize();
    }

    Size PixelSize() const {
        Size size;
        SDL_GL_GetDrawableSize(window.get(), &size.width, &size.height);
        return size;
    }
    void UpdateScreenSize();
    void Draw();
    void HandleEvents();
    void HandleWindowEvent(uint8_t event);
    void SetHidden(bool shouldHide);

    // The order of the members matters: SDL starts before the window opens, and the context needs
    // the window. They are destroyed in reverse.
    SdlVideo video;
    std::unique_ptr<SDL_Window, Deleter> window;
    GlContext context;
    Painter painter;
    SoundPlayer sounds;
    EventFeed feed;
    Size pixels;  // of the window, as they were when the game's screen last followed them
    bool hidden = false;
    std::string scene;  // the one that the player sees
};

// The game's screen is as large as the window, unless the game has asked to draw with fewer or more pixels: then it
// keeps their share when the player changes the window.
void Window::Insides::UpdateScreenSize() {
    Device& device = Shared<Device>();
    Size windowPixels = PixelSize();
    // A size of zero is skipped, so `pixels` keeps the last real size and the share can still be
    // worked out from it.
    if (windowPixels != pixels && windowPixels.width > 0 && windowPixels.height > 0) {
        // If the game draws 640 x 360 in a window of 1280 x 720, the share is 0.5, and a window of
        // 1920 x 1080 then gives 960 x 540. The height alone decides the share for both sides.
        float share = pixels.height > 0 ? float(device.screenHeight) / float(pixels.height) : 1;
        device.screenWidth = std::max(int32_t(std::lround(float(windowPixels.width) * share)), 1);
        device.screenHeight = std::max(int32_t(std::lround(float(windowPixels.height) * share)), 1);
        pixels = windowPixels;
    }
    Size points;
    SDL_GetWindowSize(window.get(), &points.width, &points.height);
    // Passed on even when the window is unchanged, since the game may have set another screen size
    // itself.
    feed.SetSizes({float(points.width), float(points.height)}, {float(device.screenWidth), float(device.screenHeight)});
}

void Window::Insides::SetHidden(bool shouldHide) {
    // Hiding can bring more than one event, such as hidden and minimized. The sounds and the
    // runtime are paused just once.
    if (hidden == shouldHide) return;
    hidden = shouldHide;
    sounds.Pause(shouldHide);
    Runtime::Current().Pause(shouldHide);
}

void Window::Insides::HandleWindowEvent(uint8_t event) {
    switch (event) {
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            SetHidden(true);
            break;
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
            SetHidden(false);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // The release of a button may go to another window once the focus is lost.
            feed.CancelPointerPresses();
            break;
        default:
            break;
    }
}

void Window::Insides::Draw() {
    const Device& device = Shared<Device>();
    // The game can set the screen size, so zero or less is raised to 1 before anything is drawn.
    const Size screen{std::max(device.screenWidth, 1), std::max(device.screenHeight, 1)};
    painter.Draw(screen.width, screen.height, screen == pixels);
    painter.CopyToWindow(pixels.width, pixels.height);
    SDL_GL_SwapWindow(window.get());
}

void Window::Insides::HandleEvents() {
    // With null the event stays in the queue for the loop below. A hidden window isn't drawn, so
    // without this wait nothing would slow the program's loop.
    if (hidden) SDL_WaitEventTimeout(nullptr, hiddenWaitMilliseconds);
    UpdateScreenSize();
    // Comes first, as the events may already have letters for a field that has just got the focus.
    feed.UpdateTextInput();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (feed.TryHandleEvent(event)) continue;
        if (event.type == SDL_QUIT) Runtime::Current().Quit();
        if (event.type == SDL_WINDOWEVENT) HandleWindowEvent(event.window.event);
        // A removed device is named by the ID it was opened with, and 0 is no such ID. Recording
        // devices don't concern the sounds.
        if (event.type == SDL_AUDIODEVICEREMOVED && event.adevice.which != 0 && !event.adevice.iscapture)
            sounds.CloseDeviceAndReopenLater();
    }
    // The events may have changed the window, and the next step of the game should already see the
    // new size.
    UpdateScreenSize();
    Shared<Device>().sleepTimeout == Device::neverSleep ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

Window::Window(const Settings& settings) : insides_(std::make_unique<Insides>(settings)) {}
Window::~Window() = default;

void Window::Update() {
    Insides& in = *insides_;
    if (!in.hidden && !Runtime::Current().Ended()) {
        const std::string& scene = Runtime::Current().ActiveScene();
        // A new scene comes at the end of a frame, still behind the panels of the last one. It is first drawn after a
        // frame of its own.
        if (std::exchange(in.scene, scene) == scene) in.Draw();
        // Runs also in the frame that isn't drawn after a change of scene, so fades and sounds go
        // on through it.
        in.sounds.Update();
    }
    // Has to run while hidden too, as the event that shows the window again arrives here.
    in.HandleEvents();
}

void Window::SaveScreenshot(const std::string& path) const {
    Painter& painter = insides_->painter;
    WritePng(path, painter.Width(), painter.Height(), painter.ReadPixels());
}

}  // namespace engine
