// Plays one clip at a time, at the place of its object. Whether it is playing follows from the game's time and the
// clip's length; the window makes the sound.
#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"
#include "engine/object/Component.h"

namespace engine {

class AudioSource : public Component {
public:
    static void Describe(Type<AudioSource>& type);

    // A silent source, to which references to a destroyed source lead. So nobody has to check whether an effect still
    // exists before silencing it.
    static AudioSource* StandIn();

    // All enabled sources, for the window.
    static const std::vector<AudioSource*>& AllEnabled();

    Ptr<AudioClip> clip;  // for the next Play
    float volume = 1;
    bool mute = false;
    bool loops = false;
    bool playOnStart = false;  // plays each time the component is enabled
    float spatialBlend = 0;    // 0 = equally loud everywhere, 1 = distance and direction count fully
    // The sound has its full volume up to `leastDistance` units from the listener. Beyond, it halves with each doubling
    // of the distance; with `linear`, it falls evenly and is silent from `greatestDistance` on.
    float leastDistance = 1, greatestDistance = 500;
    bool linear = false;

    // Plays the clip from its beginning, also if it is playing already. Does nothing while the component is disabled or
    // its object inactive.
    void Play();
    void Stop();
    bool IsPlaying() const;

    // The last clips that were played, at most 32, the newest last.
    const std::vector<Ptr<AudioClip>>& RecentClips() const { return recentClips_; }

    uint32_t PlayCount() const { return playCount_; }  // how many times a clip was started

    // The clip that was started last, for the window; none after Stop.
    const Ptr<AudioClip>& StartedClip() const { return currentClip_; }
    double UnscaledStartTime() const { return unscaledStartTime_; }  // in game time without the time scale
    struct StereoLevel {
        float volume = 0;
        float pan = 0;  // -1 left to 1 right
    };
    // Returns how the listener hears the clip at this moment.
    StereoLevel LevelAtListener() const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ptr<AudioClip> currentClip_;
    double startedAt_ = 0, unscaledStartTime_ = 0;
    uint32_t playCount_ = 0;
    std::vector<Ptr<AudioClip>> recentClips_;
};

}  // namespace engine
