// Plays clips once, without a place in the world: clicks and other signals of the UI. Use `Shared<OneShotSounds>()`.
#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"

namespace engine {

class OneShotSounds {
public:
    struct Sound {
        Ptr<AudioClip> clip;
        float volume;
        double endsAt;  // in game time without the time scale
    };

    // Several sounds may play at the same time.
    void Play(const Ptr<AudioClip>& clip, float volume = 1);
    // The sounds that are playing, the newest last.
    const std::vector<Sound>& PlayingSounds();
    bool IsPlaying(const Ptr<AudioClip>& clip);

private:
    std::vector<Sound> sounds_;
};

}  // namespace engine
