#include "engine/animation/Playhead.h"

namespace engine {
namespace {

// The most rounds of a clip whose events are called in one frame. More can only be a mistake.
constexpr double maxRounds = 1000;

}  // namespace

// `time` may lie outside of the clip: code sets any time, and the clip's length or `wrap` may have changed since.
void Playhead::BringIntoRange(double length, AnimationClip::Wrap wrap) {
    using Wrap = AnimationClip::Wrap;
    bool repeats = length > 0 && (wrap == Wrap::Loop || wrap == Wrap::PingPong);
    const double end = wrap == Wrap::PingPong ? 2 * length : length;
    if (time >= 0 && (repeats ? time < end : time <= end)) return;
    eventsAtTimeDue &= repeats || time < 0;
    time = repeats ? std::fmod(time, end) : std::clamp(time, 0.0, end);
    if (time < 0) time += end;
}

bool Playhead::Advance(const AnimationClip& clip, AnimationClip::Wrap wrap, double seconds,
                       std::vector<Ptr<AnimationEvent>>& passedEvents) {
    using Wrap = AnimationClip::Wrap;
    const double length = clip.length > 0 ? clip.length : 0;
    BringIntoRange(length, wrap);
    const auto& events = clip.Events();
    auto collectEvents = [&](double from, double to) {
        for (const auto& event : events) {
            if ((event->time > from || (eventsAtTimeDue && event->time == from)) && event->time <= to)
                passedEvents.push_back(event);
        }
        eventsAtTimeDue = false;
    };
    double to = seconds > 0 ? time + seconds : time;

    if (length == 0 || wrap == Wrap::Once || wrap == Wrap::Clamp) {
        to = std::min(to, length);
        collectEvents(time, to);
        time = to;
        return wrap != Wrap::Once || to < length;
    }
    const double roundLength = wrap == Wrap::PingPong ? 2 * length : length;
    if (to >= maxRounds * roundLength)
        to = std::isfinite(to) ? maxRounds * roundLength + std::fmod(to, roundLength) : time;
    while (true) {
        collectEvents(time, std::min(to, length));
        if (wrap == Wrap::PingPong && to > length) {
            // On the way back, the same events are called again, except for one at the turning point.
            double from = 2 * length - std::max(time, length), until = std::max(2 * length - to, 0.0);
            for (size_t i = events.size(); i-- > 0;) {
                if (events[i]->time < from && events[i]->time >= until) passedEvents.push_back(events[i]);
            }
        }
        if (to < roundLength) break;
        to -= roundLength;
        time = 0;
        eventsAtTimeDue = wrap == Wrap::Loop;
    }
    time = to;
    return true;
}

}  // namespace engine
