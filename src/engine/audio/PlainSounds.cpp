/*
 * A sound is an entry with an end time; Playing removes the entries whose time has come, and both
 * other methods go through it before they use the list.
 */
#include "engine/audio/PlainSounds.h"

#include <algorithm>

#include "engine/object/Runtime.h"

namespace engine {

void PlainSounds::Play(const Ptr<AudioClip>& clip, float volume) {
    if (!clip) return;
    // The result is not needed here; the call clears out ended entries before one more is added.
    Playing();
    sounds_.push_back({clip, volume, Runtime::Current().Time().unscaledTime + clip->Length()});
}

const std::vector<PlainSounds::Sound>& PlainSounds::Playing() {
    double now = Runtime::Current().Time().unscaledTime;
    std::erase_if(sounds_, [&](const Sound& sound) { return sound.endsAt <= now; });
    return sounds_;
}

bool PlainSounds::IsPlaying(const Ptr<AudioClip>& clip) {
    const auto& sounds = Playing();
    return std::ranges::any_of(sounds, [&](const Sound& sound) { return sound.clip == clip; });
}

}  // namespace engine
