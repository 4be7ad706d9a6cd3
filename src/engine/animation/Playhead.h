// The present time of a clip that is being played.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/animation/AnimationClip.h"

namespace engine {

struct Playhead {
    double time = 0;              // with PingPong up to twice the length: the way there and back
    bool eventsAtTimeDue = true;  // an event at exactly `time` is still to be called

    // Moves on by `seconds` and adds the events on the way to `passedEvents`. Returns false when a clip that plays once
    // has come to its end.
    bool Advance(const AnimationClip& clip, AnimationClip::Wrap wrap, double seconds,
                 std::vector<Ptr<AnimationEvent>>& passedEvents);
    // Returns the time whose pose is shown: with PingPong, it runs back from the end in the second half.
    float PoseTime(const AnimationClip& clip) const {
        return float(time > clip.length ? std::max(2 * clip.length - time, 0.0) : time);
    }
    // Calls no events on the way there. A time outside of the clip counts as the same place in a round, or as the
    // nearer end if the clip doesn't repeat.
    void SetTime(double seconds) { time = std::isfinite(seconds) ? seconds : 0, eventsAtTimeDue = true; }

private:
    void BringIntoRange(double length, AnimationClip::Wrap wrap);
};

}  // namespace engine
