#include "engine/animation/Playhead.h"

#include <algorithm>

namespace engine {

bool Playhead::Advance(const AnimationClip& clip, AnimationClip::Wrap wrap, double seconds,
                       std::vector<Ptr<AnimationEvent>>& passed) {
    using Wrap = AnimationClip::Wrap;
    const double length = std::max(clip.length, 0.0f);
    const auto& events = clip.Events();
    auto collect = [&](double from, double to) {
        for (const auto& event : events) {
            if ((event->time > from || (fresh && event->time == from)) && event->time <= to) passed.push_back(event);
        }
        fresh = false;
    };
    double to = time + std::max(seconds, 0.0);

    if (length == 0 || wrap == Wrap::Once || wrap == Wrap::Clamp) {
        to = std::min(to, length);
        collect(time, to);
        time = to;
        return wrap != Wrap::Once || to < length;
    }
    const double round = wrap == Wrap::PingPong ? 2 * length : length;
    while (true) {
        collect(time, std::min(to, length));
        if (wrap == Wrap::PingPong && to > length) {
            // The way back passes all but the turning point again.
            double from = 2 * length - std::max(time, length), until = std::max(2 * length - to, 0.0);
            for (size_t i = events.size(); i-- > 0;) {
                if (events[i]->time < from && events[i]->time >= until) passed.push_back(events[i]);
            }
        }
        if (to < round) break;
        to -= round;
        time = 0;
        fresh = wrap == Wrap::Loop;
    }
    time = to;
    return true;
}

}  // namespace engine
