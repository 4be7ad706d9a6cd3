/*
 * Notes for each started clip when it ends in unscaled time, and drops ended sounds whenever the
 * list is read or added to, so no update per frame is needed.
 */
#include "engine/audio/OneShotSounds.h"

#include <algorithm>

#include "engine/object/Runtime.h"

namespace engine {

void OneShotSounds::Play(const Ptr<AudioClip>& clip, float volume) {
    if (!clip) return;
    // Called only to drop ended sounds, so the list stays short even if nobody reads it.
    PlayingSounds();
    sounds_.push_back({clip, volume, Runtime::Current().Time().unscaledTime + clip->Length()});
}

const std::vector<OneShotSounds::Sound>& OneShotSounds::PlayingSounds() {
    double now = Runtime::Current().Time().unscaledTime;
    std::erase_if(sounds_, [&](const Sound& sound) { return sound.endsAt <= now; });
    return sounds_;
}

bool OneShotSounds::IsPlaying(const Ptr<AudioClip>& clip) {
    const auto& sounds = PlayingSounds();
    return std::ranges::any_of(sounds, [&](const Sound& sound) { return sound.clip == clip; });
}

}  // namespace engine
