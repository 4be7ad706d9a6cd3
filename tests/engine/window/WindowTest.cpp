// The window: mouse, keys and fingers, its size and focus, and sounds.
#include <SDL.h>
#include <gmock/gmock.h>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/OneShotSounds.h"
#include "engine/diagnostics/ImmediateUi.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Raycaster.h"
#include "engine/window/DemoScene.h"
#include "engine/window/SoundPlayer.h"
#include "engine/window/WindowScene.h"

namespace engine {
namespace {

using testing::ElementsAre;

// Drives a real SDL window with made-up events and checks what the game makes of them: touches,
// keys, text, pauses, sizes, pictures and sounds. A test puts events into SDL's queue; the
// window's update takes them out and the runtime's step lets components react. The helpers for
// mouse buttons and window events run that frame themselves, while those for fingers and keys let
// the queue fill until a test runs one. The sound tests step the game clock and poll a SoundPlayer
// instead.
class GameWindows : public WindowScene {
protected:
    void RunFrame() {
        // Events come first, so that the step sees them in the same frame. CaptureFrame goes the
        // other way round, as its picture must show what the step has done.
        window->Update();
        runtime.Step(0.02);
    }
    void PushMouseButton(bool down, int x, int y) {
        SDL_Event event{};
        event.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
        SDL_PushEvent(&event);
        RunFrame();
    }
    // Takes fractions of the window from its upper left corner, as SDL reports fingers. Runs no
    // frame, so that several fingers can change within one.
    void PushFingerEvent(uint32_t type, SDL_FingerID finger, float x, float y) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = finger;
        event.tfinger.x = x;
        event.tfinger.y = y;
        SDL_PushEvent(&event);
    }
    void SendWindowEvent(uint8_t type) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = type;
        SDL_PushEvent(&event);
        RunFrame();
    }
    // Queues press and release together without a frame, so that a row of calls keeps its order
    // among text events. The scancode stays 0: these keys are told by symbol and modifiers.
    void PushKeyPress(SDL_Keycode key, int modifiers = KMOD_NONE) {
        for (uint32_t type : {SDL_KEYDOWN, SDL_KEYUP}) {
            SDL_Event event{};
            event.type = type;
            event.key.keysym.sym = key;
            event.key.keysym.mod = static_cast<uint16_t>(modifiers);
            SDL_PushEvent(&event);
        }
    }
    // Adds a text field in the upper left quarter of the window.
    InputField* AddField() {
        SceneObject* canvas = runtime.Create("Canvas", TypeOf<RectTransform>());
        canvas->AddComponent<Canvas>();
        canvas->AddComponent<Raycaster>();
        SceneObject* object = runtime.Create("Field", TypeOf<RectTransform>());
        auto& rectangle = RectTransform::GetOrConvert(*object);
        rectangle.SetParent(&canvas->GetTransform(), false);
        // Counted from the middle of the canvas with y upwards. In a window of 200 by 200 the
        // field's middle is at (50, 50) for the mouse, which counts from the top.
        rectangle.SetAnchoredPosition({-50, 50});
        object->AddComponent<Image>();
        return object->AddComponent<InputField>();
    }
};

TEST_F(GameWindows, MouseAndKeyboardReachTextField) {
    InputField* field = AddField();
    PushMouseButton(true, 150, 50);
    PushMouseButton(false, 150, 50);
    EXPECT_FALSE(field->Focused());
    SDL_Event held{};  // the player is walking
    held.type = SDL_KEYDOWN;
    held.key.keysym.scancode = SDL_SCANCODE_S;
    SDL_PushEvent(&held);
    PushMouseButton(true, 50, 50);
    EXPECT_EQ(runtime.Shared<Input>().Touches().size(), 1u) << "the mouse counts as a finger";
    PushMouseButton(false, 50, 50);
    RunFrame();
    ASSERT_TRUE(field->Focused());
    RunFrame();
    EXPECT_TRUE(SDL_IsTextInputActive());

    SDL_Event text{};
    text.type = SDL_TEXTINPUT;
    SDL_strlcpy(text.text.text, "s", sizeof text.text.text);
    // The key has been down since before the click, so its repeat and the letter that comes with
    // it belong to walking: no "s" may show up in the field. After its release, text counts again.
    held.key.repeat = 1;
    for (SDL_Event* event : {&held, &text}) SDL_PushEvent(event);
    held.type = SDL_KEYUP;
    held.key.repeat = 0;
    SDL_PushEvent(&held);
    SDL_strlcpy(text.text.text, "你好!", sizeof text.text.text);
    SDL_PushEvent(&text);
    // Backspace turns "你好!" into "你好". The 4 of the number pad moves the cursor left, between the
    // two letters; with Num Lock it is a digit and moves nothing. The next "你好!" goes in there,
    // which gives "你你好!好".
    PushKeyPress(SDLK_BACKSPACE);
    PushKeyPress(SDLK_KP_4);
    PushKeyPress(SDLK_KP_4, KMOD_NUM);
    SDL_PushEvent(&text);
    RunFrame();
    EXPECT_EQ(field->GetText(), "你你好!好") << "in the order of the keys";
    // Selects the whole text. The text event that follows must be dropped, or it would replace the
    // selection before it is copied. The two pastes then give the old text twice.
    PushKeyPress(SDLK_a, KMOD_LCTRL);
    SDL_PushEvent(&text);  // as keyboards without Latin letters do
    PushKeyPress(SDLK_c, KMOD_LCTRL);
    PushKeyPress(SDLK_DELETE);
    PushKeyPress(SDLK_v, KMOD_LCTRL);
    PushKeyPress(SDLK_v, KMOD_LCTRL);
    RunFrame();
    EXPECT_EQ(field->GetText(), "你你好!好你你好!好");
    SDL_Event composing{};
    composing.type = SDL_TEXTEDITING;
    SDL_strlcpy(composing.edit.text, "ni", sizeof composing.edit.text);
    SDL_PushEvent(&composing);
    RunFrame();
    EXPECT_EQ(runtime.Shared<Input>().ComposingText(), "ni");
    PushKeyPress(SDLK_ESCAPE);
    RunFrame();
    EXPECT_TRUE(runtime.Shared<Input>().WentDown(Key::Escape));
    RunFrame();
    RunFrame();
    EXPECT_FALSE(field->Focused());
    EXPECT_FALSE(SDL_IsTextInputActive());
}

// On a slow machine the letters arrive while the frame after the click is drawn.
TEST_F(GameWindows, LettersRightAfterClickReachTextField) {
    InputField* field = AddField();
    PushMouseButton(true, 50, 50);
    PushMouseButton(false, 50, 50);
    // Pushed without the extra frame that the test above grants the field after the release. This
    // key goes down after the click, unlike one held since before it, so its letter counts.
    SDL_Event key{}, text{};
    key.type = SDL_KEYDOWN;
    key.key.keysym.scancode = SDL_SCANCODE_A;
    text.type = SDL_TEXTINPUT;
    text.text.text[0] = 'a';
    for (SDL_Event* event : {&key, &text}) SDL_PushEvent(event);
    RunFrame();
    EXPECT_EQ(field->GetText(), "a");
}

// A key counts by its place on the keyboard. The player may choose another layout while he holds it.
TEST_F(GameWindows, KeysWorkByPositionInEveryLayout) {
    auto press = [&](uint32_t type, SDL_Keycode letter) {
        SDL_Event event{};
        event.type = type;
        // The place stays W while the letter changes between press and release. Matching by letter
        // would leave the key held.
        event.key.keysym.scancode = SDL_SCANCODE_W;
        event.key.keysym.sym = letter;
        SDL_PushEvent(&event);
        RunFrame();
    };
    constexpr SDL_Keycode cyrillic = 0x446;
    for (auto [down, up] : {std::pair{SDLK_w, SDLK_z}, {SDL_KeyCode(cyrillic), SDLK_w}}) {
        press(SDL_KEYDOWN, down);
        EXPECT_TRUE(runtime.Shared<Input>().Held(Key::W));
        press(SDL_KEYUP, up);
        EXPECT_FALSE(runtime.Shared<Input>().Held(Key::W));
    }
}

TEST_F(GameWindows, LostFocusCancelsTouches) {
    PushFingerEvent(SDL_FINGERDOWN, 70, 0.25f, 0.25f);
    PushMouseButton(true, 100, 100);
    const auto& touches = runtime.Shared<Input>().Touches();
    ASSERT_EQ(touches.size(), 2u) << "neither is in the other's way";
    // Neither the finger nor the button has been released. Both touches must be cancelled, as
    // their ends may not reach this window; they stay in the list for one frame and are gone after
    // the next.
    SendWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
    for (const Touch& touch : touches) EXPECT_EQ(touch.phase, TouchPhase::Cancelled);
    EXPECT_EQ(touches[0].position, (Vec2{50, 150}));
    RunFrame();
    EXPECT_EQ(touches.size(), 0u);
}

TEST_F(GameWindows, FingersReachTheGame) {
    const auto& touches = runtime.Shared<Input>().Touches();
    PushFingerEvent(SDL_FINGERDOWN, 70, 0.5f, 0.25f);
    PushFingerEvent(SDL_FINGERDOWN, 90, 0.75f, 0.25f);
    RunFrame();
    ASSERT_EQ(touches.size(), 2u);
    EXPECT_EQ(touches[0].position, (Vec2{100, 150}));
    PushFingerEvent(SDL_FINGERMOTION, 90, 1, 0.25f);
    PushFingerEvent(SDL_FINGERUP, 70, 0.5f, 0.25f);
    RunFrame();
    EXPECT_TRUE(touches[0].HasEnded());
    EXPECT_EQ(touches[1].movement, (Vec2{50, 0}));
    RunFrame();
    EXPECT_EQ(touches.size(), 1u);
    // Finger 90 goes down again though its release has not come. The old touch is cancelled in
    // this frame and the new one begins in the next, so the game sees both changes.
    PushFingerEvent(SDL_FINGERDOWN, 90, 0.5f, 0.25f);
    RunFrame();
    EXPECT_EQ(touches[0].phase, TouchPhase::Cancelled) << "the desktop has kept its end to itself";
    RunFrame();
    EXPECT_EQ(touches[0].phase, TouchPhase::Began);
}

TEST_F(GameWindows, HidingPausesAndClosingEndsGame) {
    uint64_t frame = runtime.Time().frame;
    // Two events put the window away and a single one brings it back: the pause is a state, not a
    // count.
    SendWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
    SendWindowEvent(SDL_WINDOWEVENT_HIDDEN);
    EXPECT_TRUE(runtime.Paused());
    EXPECT_EQ(runtime.Time().frame, frame);
    SendWindowEvent(SDL_WINDOWEVENT_RESTORED);
    EXPECT_FALSE(runtime.Paused());
    EXPECT_GT(runtime.Time().frame, frame);
    CaptureFrame();

    SDL_Event quit{};
    quit.type = SDL_QUIT;
    SDL_PushEvent(&quit);
    RunFrame();
    EXPECT_TRUE(runtime.Ended());
    RunFrame();
    std::string path = testing::TempDir() + "last_frame.png";
    window->SaveScreenshot(path);
    EXPECT_GT(files::Length(path), 0) << "the last frame is still there";
    files::Delete(path);
    EXPECT_THROW(window->SaveScreenshot("/no/such/folder/a.png"), std::runtime_error);
}

TEST_F(GameWindows, ResizingKeepsChosenResolutionScale) {
    auto& device = runtime.Shared<Device>();
    EXPECT_EQ(device.screenWidth, 200);
    EXPECT_FALSE(device.gpuName.empty());
    // 100 of 200 pixels is a scale of 0.5. It must outlast the new size: 400 by 300 then gives 200
    // by 150.
    device.screenWidth = device.screenHeight = 100;
    CaptureFrame();
    EXPECT_EQ(picture.Width(), 100);
    SDL_SetWindowSize(SDL_GetWindowFromID(1), 400, 300);
    // Runs frames, as the window's update takes in the new size. The limit of 2000 waits, about 20
    // seconds, makes the checks below fail instead of hanging the test.
    for (int i = 0; i < 2000 && device.screenWidth == 100; ++i) {
        RunFrame();
        SDL_Delay(10);  // the display answers in its own time
    }
    EXPECT_EQ(device.screenWidth, 200);
    EXPECT_EQ(device.screenHeight, 150);
    CaptureFrame();
    EXPECT_EQ(picture.Width(), 200);
}

TEST_F(GameWindows, SizeIsLimitedToScreenUnlessExact) {
    // A new window writes its size into the shared Device. 5000 by 3000 is cut to the screen's
    // 2400 by 1080, while keepsSize lets 2600 exceed it.
    Window large({.width = 5000, .height = 3000});
    EXPECT_EQ(runtime.Shared<Device>().screenWidth, 2400);
    EXPECT_EQ(runtime.Shared<Device>().screenHeight, 1080);
    Window exact({.width = 2600, .height = 1200, .keepsSize = true});
    EXPECT_EQ(runtime.Shared<Device>().screenWidth, 2600) << "for pictures";
}

TEST_F(GameWindows, DiagnosticsAreDrawnOverWorld) {
    class Panel : public Component {
    public:
        static void Describe(Type<Panel>& type) { type.Base<Component>(); }
        void OnDraw() override { Shared<ImmediateUi>().Box({0, 0, 100, 50}, "60 fps"); }
    };
    AddShape(Mesh::Shape::Box, {0, 0, 0}, {2, 2, 2}, color::White);
    runtime.Create()->AddComponent<Panel>();
    CaptureFrame();
    // The panel's 100 by 50 pixels cover x from -1 to 0 and y from 0.5 to 1 of the world. The
    // points lie just inside its lower right corner, to the right of it and below it.
    EXPECT_LT(ColorAt(-0.05f, 0.55f).r, 0.5f);
    EXPECT_TRUE(Near(ColorAt(0.05f, 0.55f), color::White));
    EXPECT_TRUE(Near(ColorAt(-0.05f, 0.45f), color::White));
}

// Builds a WAV file of silence: one channel, 8000 samples a second of 2 bytes, so 16000 bytes a
// second. 20 seconds make 320000 bytes of data.
std::string SilentWav(uint32_t seconds) {
    const uint32_t size = seconds * 16000;
    auto littleEndian = [](uint32_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
        return text;
    };
    // The first length leaves out the 8 bytes of "RIFF" and of itself: 44 bytes of header less 8
    // are 36. Numbers in WAV files have their lowest byte first.
    return "RIFF" + littleEndian(36 + size, 4) + "WAVEfmt " + littleEndian(16, 4) + littleEndian(1, 2) +
           littleEndian(1, 2) + littleEndian(8000, 4) + littleEndian(16000, 4) + littleEndian(2, 2) +
           littleEndian(16, 2) + "data" + littleEndian(size, 4) + std::string(size, '\0');
}

TEST_F(GameWindows, NearSoundsAreLouder) {
    SoundPlayer player;
    runtime.Create()->AddComponent<AudioListener>();
    std::vector<AudioSource*> sources;
    for (float distance : {0.5f, 4.0f}) {
        SceneObject* object = runtime.Create();
        object->GetTransform().SetPosition({0, 0, distance});
        sources.push_back(object->AddComponent<AudioSource>());
        sources.back()->clip = New<AudioClip>(SilentWav(20));
        sources.back()->spatialBlend = 1;
        sources.back()->Play();
    }
    auto click = New<AudioClip>(SilentWav(20));
    runtime.Shared<OneShotSounds>().Play(click, 0.5f);
    std::vector<SoundPlayer::PlayingSound> sounds;
    for (int i = 0; i < 5000 && sounds.size() < 3; ++i) {
        player.Update();
        sounds = player.PlayingSounds();
        SDL_Delay(1);  // another thread decodes the files
    }
    auto volumeOf = [&](const AudioClip* clip) {
        for (const auto& sound : sounds) {
            if (sound.clip == clip) return sound.volume;
        }
        return -1;
    };
    // 128 is full volume. At a distance of 0.5 nothing is lost, at 4 a quarter is left, and the
    // one-shot sound was played at half.
    EXPECT_EQ(volumeOf(sources[0]->clip.Get()), 128);
    EXPECT_EQ(volumeOf(sources[1]->clip.Get()), 32);
    EXPECT_EQ(volumeOf(click.Get()), 64);

    // Three ways to end: a stop, the loss of the owner, and for the click the end of its 20
    // seconds, which the step passes in game time without waiting.
    sources[0]->Stop();
    runtime.Destroy(&sources[1]->Owner());
    runtime.Step(20.5);
    player.Update();
    EXPECT_TRUE(player.PlayingSounds().empty());
}

class PlayedSounds : public GameWindows {
protected:
    AudioSource* AddSource(const Ptr<AudioClip>& clip, float volume, bool loops = false) {
        auto* source = runtime.Create()->AddComponent<AudioSource>();
        source->clip = clip;
        source->volume = volume;
        source->loops = loops;
        source->Play();
        return source;
    }
    // Returns the volumes after that time, the loudest first. Waits until so many sounds have begun.
    std::vector<int> VolumesAfter(double seconds, size_t count) {
        // Moves the game clock once and then only polls, so decoding takes no game time. If too
        // few sounds begin in 5000 tries, it returns those that play and leaves it to the caller's
        // check to fail.
        runtime.Step(seconds);
        for (int i = 0; i < 5000; ++i) {
            player.Update();
            if (player.PlayingSounds().size() >= count) break;
            SDL_Delay(1);  // another thread decodes the files
        }
        std::vector<int> volumes;
        for (const auto& sound : player.PlayingSounds()) volumes.push_back(sound.volume);
        std::ranges::sort(volumes, std::greater());
        return volumes;
    }

    SoundPlayer player;
    // The lengths differ so that the contents differ: the music test relies on two clips with
    // equal contents being taken for the same music.
    const Ptr<AudioClip> sound = New<AudioClip>(SilentWav(20)), other = New<AudioClip>(SilentWav(21));
};

TEST_F(PlayedSounds, LoopContinuesAfterDeviceReopens) {
    // With a spatialBlend of 1 the loop starts at its own volume, half of 128. A loop without it
    // is treated as music and fades in, as a later test shows.
    AddSource(sound, 0.5f, true)->spatialBlend = 1;
    EXPECT_THAT(VolumesAfter(0.1, 1), ElementsAre(64));
    player.CloseDeviceAndReopenLater();
    EXPECT_THAT(VolumesAfter(0.1, 0), testing::IsEmpty());
    EXPECT_THAT(VolumesAfter(5, 1), ElementsAre(64));
}

TEST_F(PlayedSounds, LoudestOfManyEqualSoundsArePlayed) {
    std::vector<AudioSource*> crowd;
    for (int i = 0; i < 6; ++i) {
        // Quiet and loud sounds take turns, 0.06 seconds apart, which is enough not to be merged
        // into one. Four may play at a time, so loud ones push out quiet ones.
        crowd.push_back(AddSource(sound, i % 2 ? 0.5f : 0.25f));
        VolumesAfter(0.06, std::min(i + 1, 4));
    }
    EXPECT_THAT(VolumesAfter(0.2, 4), ElementsAre(64, 64, 64, 32));
    for (int i = 1; i < 6; i += 2) crowd[i]->Stop();
    EXPECT_THAT(VolumesAfter(0.2, 1), ElementsAre(32)) << "the others would begin when they are half over";
}

TEST_F(PlayedSounds, SimultaneousEqualSoundsPlayOnceAtLoudest) {
    AddSource(sound, 0.25f);
    EXPECT_THAT(VolumesAfter(0.02, 1), ElementsAre(32));
    // These start 0.02 seconds after the first, which still counts as the same moment: the one
    // sound rises from 32 to 64, the loudest of the four.
    for (float volume : {0.25f, 0.5f, 0.25f}) AddSource(sound, volume);
    EXPECT_THAT(VolumesAfter(0.02, 1), ElementsAre(64));
    // The call above returns as soon as one sound plays, so a second one could still have been on
    // its way.
    EXPECT_THAT(VolumesAfter(0.1, 1), ElementsAre(64)) << "nor later";
    AddSource(sound, 0.25f);
    EXPECT_THAT(VolumesAfter(0.02, 2), ElementsAre(64, 32)) << "the next blow";
}

TEST_F(PlayedSounds, ReplacedSoundsFinishAndStoppedSoundsFade) {
    AudioSource* source = AddSource(sound, 1);
    VolumesAfter(0.02, 1);
    // Play with another clip lets the first sound ring out. The source then controls only the new
    // one, so the stop below fades 64 and leaves 128 alone.
    source->clip = other;
    source->volume = 0.5f;
    source->Play();
    EXPECT_THAT(VolumesAfter(0.02, 2), ElementsAre(128, 64));
    source->Stop();
    EXPECT_THAT(VolumesAfter(0.075, 2), ElementsAre(128, 32));
    EXPECT_THAT(VolumesAfter(0.1, 1), ElementsAre(128));
    // A sound that repeats, such as steps, would never ring out: it fades instead.
    source->loops = true;
    source->spatialBlend = 1;
    source->Play();
    VolumesAfter(0.02, 2);
    // The old loop fades because it began as a loop, though the source no longer loops. If it rang
    // out, three volumes would remain at the end.
    source->loops = false;
    source->Play();
    VolumesAfter(0.02, 3);
    EXPECT_THAT(VolumesAfter(0.2, 2), ElementsAre(128, 64));
}

TEST_F(PlayedSounds, MusicFadesAndContinuesAcrossMaps) {
    AudioSource* music = AddSource(sound, 1, true);
    VolumesAfter(0.01, 1);
    EXPECT_THAT(VolumesAfter(0.2, 1), ElementsAre(testing::AllOf(testing::Gt(0), testing::Lt(64))));
    EXPECT_THAT(VolumesAfter(2, 1), ElementsAre(128));
    runtime.DestroyNow(&music->Owner());
    EXPECT_THAT(VolumesAfter(2, 1), ElementsAre(testing::Gt(64)));
    // A new clip object with the same contents, as the next map would bring. The music goes on
    // above half volume, where a fresh start would still be near 0.
    music = AddSource(New<AudioClip>(SilentWav(20)), 1, true);
    EXPECT_THAT(VolumesAfter(0.01, 1), ElementsAre(testing::Gt(64))) << "the same goes on";
    EXPECT_THAT(VolumesAfter(2, 1), ElementsAre(128));
    runtime.DestroyNow(&music->Owner());
    VolumesAfter(2, 1);
    music = AddSource(other, 1, true);
    VolumesAfter(0.01, 2);
    EXPECT_THAT(VolumesAfter(1, 1), ElementsAre(128)) << "another one takes its place";
    music->Stop();
    EXPECT_THAT(VolumesAfter(1, 0), testing::IsEmpty()) << "switched off";
}

TEST(WindowErrors, MissingDisplaySuggestsHeadlessMode) {
    Runtime runtime;
    // Copied, since the setenv below may overwrite what getenv points to. The old value has to be
    // put back for tests that run later in this process.
    std::string display = std::getenv("DISPLAY") ? std::getenv("DISPLAY") : "";
    setenv("DISPLAY", ":987654", 1);
    try {
        Window window({});
        ADD_FAILURE() << "there is a display";
    } catch (const std::runtime_error& error) {
        std::string line = error.what();
        EXPECT_NE(line.find("--headless"), line.npos);
        EXPECT_EQ(line.find('\n'), line.npos);
    }
    setenv("DISPLAY", display.c_str(), 1);
}

// Saves pictures to look at: WINDOW_PICTURES=/tmp build/release/bin/test_engine_window --gtest_filter='*Demo'
TEST_F(GameWindows, Demo) {
    const char* folder = std::getenv("WINDOW_PICTURES");
    if (!folder) GTEST_SKIP();
    for (auto [width, height] : {std::pair{1280, 720}, {2400, 1080}}) {
        DemoScene scene(12, width, height);
        scene.AddEffects();
        scene.AddPanels();
        Window large({.width = width, .height = height});
        for (int i = 0; i < 60; ++i) scene.Step();
        large.Update();
        large.SaveScreenshot(std::string(folder) + "/demo" + std::to_string(width) + ".png");
    }
}

}  // namespace
}  // namespace engine
