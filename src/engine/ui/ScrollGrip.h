// The fingers that drag the content of a list. The first one leads and the next takes over from it, each by its own
// point; what they leave runs on as fast as it went in its last moments.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/math/Vector.h"

namespace engine {

class SceneObject;

class ScrollGrip {
public:
    bool Held() const { return !fingers_.empty(); }
    bool Leads(int32_t finger) const { return Held() && fingers_.front().number == finger; }
    // `way` is how far the finger has gone in this frame already, which counts for its speed.
    void Take(int32_t finger, Vec2 point, Vec2 way = {});
    // How far the content goes with this finger; none when another one leads.
    std::optional<Vec2> Follow(int32_t finger, Vec2 point);
    void LetGo(int32_t finger);
    void LetGo() { fingers_.clear(); }

    // Once in each frame while it is held.
    void Measure(float seconds);
    // Units a second.
    Vec2 Speed() const { return time_ > 0 ? way_ / time_ : Vec2(); }

    // True when a finger or the mouse lies on a list that runs on, which is to stop it. When the list was fast, that
    // touch leads to no click.
    static bool Stops(const SceneObject& list, Vec2 speed);

    // What runs on loses speed in steps of which there are 60 a second. A long frame has several, all of one length; a
    // short one has a part of one.
    static constexpr float stepsASecond = 60;
    static int StepsIn(float seconds);
    // How far it goes within a part of a step, as a share of the way that a whole step at its present speed would make.
    // In each step it keeps the share `kept` of its speed.
    static float WayIn(float part, float kept);

private:
    struct Finger {
        int32_t number;
        Vec2 point;
    };
    std::vector<Finger> fingers_;
    // Of the last moments: what is longer ago counts less.
    Vec2 way_;
    float time_ = 0;
    Vec2 fresh_;  // since it was measured: nobody knows yet how long that took
};

}  // namespace engine
