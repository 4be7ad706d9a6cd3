// Plays through the whole game without a player, to check that everything works. A script of the content leads the
// tour: it touches what a player would touch, and reports each new screen here. The program starts the tour, and checks
// whether it has reached its end.
#pragma once

#include <string>

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {

class Tour : public engine::Record {
public:
    static void Describe(engine::Type<Tour>& type);
    static Tour& Instance() { return engine::Shared<Tour>(); }

    // Whether there is a tour; set by the program before the scripts start.
    bool wanted = false;
    // The skills that the tour casts instead of going through the screens: "all", or ids with commas. Empty: the
    // screens.
    std::string skills;
    // Whether the tour plays the story, from a new account to the end.
    bool story = false;

    // Returns the time in seconds, in UnscaledTime, which also goes on during a pause.
    double Now() const { return UnscaledTime(); }

    // Taps the middle of an object of the UI. Returns an empty text, or the reason why the player couldn't do that;
    // nothing happens then.
    std::string Tap(const engine::Ref<engine::SceneObject>& object);
    // Puts a finger on an object of the UI, as Tap. Move and Release go on from there, in later frames.
    std::string Press(const engine::Ref<engine::SceneObject>& object);
    // Puts a finger on a place in the world, as Press.
    std::string PressAt(const engine::Vec3& worldPosition);
    // Moves the finger by so many pixels.
    void Move(engine::Vec2 offset);
    // Lifts the finger.
    void Release();
    // Keys for the field that has the focus; "\b" and "\n" are Backspace and Return.
    void Type(const std::string& text);

    // Returns the name of the screen that was reported last; empty at first.
    const std::string& ScreenName() const { return screenName; }
    // Reports that the tour has come to this screen: logs it, and ScreenName returns it from now on.
    void Arrive(const std::string& screen);

    // Ends the game. The tour has succeeded if `failure` is empty.
    void End(const std::string& failure);
    // Returns whether the tour has succeeded.
    bool HasSucceeded() const { return isSuccess; }

private:
    void PressScreen(engine::Vec2 screenPosition);

    engine::Vec2 fingerPosition;  // of the last touch, once the finger is lifted
    std::string screenName;
    bool isSuccess = false;
};

}  // namespace QEND
