// Where a play of a clip has got to.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/animation/AnimationClip.h"

namespace engine {

struct Playhead {
    double time = 0;    // with PingPong up to twice the length: the way there and back
    bool fresh = true;  // nothing was passed yet, so an event at this very time is still to come

    // Moves on by `seconds` and adds the events on the way to `passed`. False when a clip that plays once has come to
    // its end.
    bool Advance(const AnimationClip& clip, AnimationClip::Wrap wrap, double seconds,
                 std::vector<Ptr<AnimationEvent>>& passed);
    // The time within the clip.
    float PoseTime(const AnimationClip& clip) const {
        return float(time > clip.length ? std::max(2 * clip.length - time, 0.0) : time);
    }
    // Passes nothing on the way there. A time outside the clip counts as the one in the same round, or as the end.
    void SetTime(double seconds) { time = std::isfinite(seconds) ? seconds : 0, fresh = true; }

private:
    void BringIntoRange(double length, AnimationClip::Wrap wrap);
};

}  // namespace engine
