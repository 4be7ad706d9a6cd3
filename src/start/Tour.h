// A walk through the whole game without a player, to see that all of it works. A script of the content leads: it
// touches what the player would touch, and says here which screen has come up. The program asks for the tour and judges
// it.
#pragma once

#include <string>

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {

class Tour : public engine::Record {
public:
    static void Describe(engine::Type<Tour>& type);
    static Tour& Instance() { return engine::Shared<Tour>(); }

    // Set by whoever starts the game, before its scripts.
    bool wanted = false;
    // Skills that it casts, for somebody who wants to look at them: "all" or their ids. Empty: it goes through the
    // screens.
    std::string skills;
    // It plays the story from a new account to the end.
    bool story = false;

    // Seconds by the game's frames, however long those take, also while its time stands still.
    double Now() const { return UnscaledTime(); }

    // Taps the middle of an object of the UI. When the player could not do that, nothing happens and the reason comes
    // back.
    std::string Tap(const engine::Ref<engine::SceneObject>& object);
    // The same by steps: a finger comes down, goes some pixels in a later frame, and is lifted.
    std::string Press(const engine::Ref<engine::SceneObject>& object);
    // What stands in the world.
    std::string PressAt(const engine::Vec3& place);
    void Move(engine::Vec2 way);
    void Release();
    // Keys for the field that has the focus; "\b" and "\n" are Backspace and Return.
    void Type(const std::string& text);

    // The screen that has come up last; empty at first.
    const std::string& Screen() const { return screen; }
    void Arrive(const std::string& name);

    // Ends the game. A tour without a failure has got through.
    void End(const std::string& failure);
    bool Through() const { return through; }

private:
    void Touch(engine::Vec2 place);

    engine::Vec2 finger;  // where it is, or was last
    std::string screen;
    bool through = false;
};

}  // namespace QEND
