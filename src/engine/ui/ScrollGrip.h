// Keeps the fingers that drag the content of a list. The content follows the first finger, and the next one when that
// is lifted. Also measures the speed at which the content runs on after the release.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/math/Vector.h"

namespace engine {

class SceneObject;

class ScrollGrip {
public:
    bool IsHeld() const { return !fingers_.empty(); }
    bool IsLeadingFinger(int32_t finger) const { return IsHeld() && fingers_.front().number == finger; }
    // Adds a finger that holds the content at `point`. If the finger has already moved in this frame and that is a
    // flick, it counts for the speed.
    void AddFinger(int32_t finger, Vec2 point, Vec2 movementInFrame = {});
    // Returns how far the content moves with this finger; none when it follows another one.
    std::optional<Vec2> MoveFinger(int32_t finger, Vec2 point);
    void Release(int32_t finger);
    void Release() { fingers_.clear(); }

    // Updates the speed. Has to be called once in each frame while a finger holds the content.
    void UpdateSpeed(float frameSeconds);
    // Units per second.
    Vec2 Speed() const { return recentSeconds_ > 0 ? recentMovement_ / recentSeconds_ : Vec2(); }

    // Cancels the click of the press that stops a list, if the list was fast.
    static void CancelClickIfFast(const SceneObject& list, Vec2 speed);

    // A list that runs on slows down in steps, 60 per second. A long frame is divided into several steps of the same
    // length; a short one is a part of a step.
    static constexpr float stepsPerSecond = 60;
    static int StepsToCover(float frameSeconds);
    // Returns how far a list runs on within `steps` steps, which may be a part of one, as a multiple of the way that it
    // would make in one step at its present speed. In each step its speed is multiplied by `speedFactorPerStep`.
    static float SlowingDistanceFactor(float steps, float speedFactorPerStep);

private:
    struct Finger {
        int32_t number;
        Vec2 point;
    };
    std::vector<Finger> fingers_;
    // The recent movement and its duration: the longer ago, the less it counts.
    Vec2 recentMovement_;
    float recentSeconds_ = 0;
    Vec2 newMovement_;  // movement since the last `UpdateSpeed`, whose duration isn't known yet
};

}  // namespace engine
