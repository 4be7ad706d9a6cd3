// Plays clips once and without a place in the world: clicks and signs of the UI. `Shared<PlainSounds>()`.
#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"

namespace engine {

class PlainSounds {
public:
    struct Sound {
        Ptr<AudioClip> clip;
        float volume;
        double endsAt;  // in game time that no time scale slows
    };

    // Several may sound at once.
    void Play(const Ptr<AudioClip>& clip, float volume = 1);
    // The latest ones, the newest last; those whose end has come are gone.
    const std::vector<Sound>& Playing();
    bool IsPlaying(const Ptr<AudioClip>& clip);

private:
    std::vector<Sound> sounds_;
};

}  // namespace engine
