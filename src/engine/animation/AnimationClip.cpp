/*
 * Registers the members of clips and events by which content can name them, counts the memory that
 * a clip's keys take, and keeps its events sorted as they are added.
 */
#include "engine/animation/AnimationClip.h"

#include <algorithm>

namespace engine {

void AnimationEvent::Describe(Type<AnimationEvent>& type) {
    type.Constructor<>()
        .Fields<&AnimationEvent::time, &AnimationEvent::method, &AnimationEvent::argument,
                &AnimationEvent::needsReceiver>();
}

void AnimationClip::Describe(Type<AnimationClip>& type) {
    type.Base<Asset>()
        .Property("length", &AnimationClip::Length)
        .Fields<&AnimationClip::wrap>()
        .Methods<&AnimationClip::AddEvent>();
}

size_t AnimationClip::ContentSize() const {
    size_t size = 0;
    // Each time has one value beside it, so the number of times also counts the values.
    for (const PoseTrack& track : poses) size += track.times.size() * (sizeof(float) + sizeof(Vec4));
    for (const FieldTrack& track : fields) {
        if (track.curve) size += track.curve->Keys().size() * sizeof(CurveKey);  // null if its file is missing
    }
    return size;
}

void AnimationClip::AddEvent(const Ptr<AnimationEvent>& event) {
    if (!event) return;
    auto later = [&](const Ptr<AnimationEvent>& other) { return other->time > event->time; };
    // Goes before the first later event, so equal times keep the order of adding: a new 2 lands
    // between the 2 and 3 of 1, 2, 3. If none is later, it goes to the end.
    events_.insert(std::ranges::find_if(events_, later), event);
}

}  // namespace engine
