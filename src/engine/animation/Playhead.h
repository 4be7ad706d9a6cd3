// Where a play of a clip has got to.
#pragma once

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
        return float(time > clip.length ? 2 * clip.length - time : time);
    }
    void SetTime(double seconds) { time = seconds, fresh = true; }
};

}  // namespace engine
