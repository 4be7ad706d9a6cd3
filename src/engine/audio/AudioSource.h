// Plays one clip at a time from where its object stands. Whether it plays follows from the game's time and the clip's
// length; a window follows the sources and makes them heard.
#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"
#include "engine/object/Component.h"

namespace engine {

class AudioSource : public Component {
public:
    static void Describe(Type<AudioSource>& type);

    // What a reference to a destroyed source leads to: one that never sounds. Nobody has to ask whether an effect is
    // still there before it silences it.
    static AudioSource* StandIn();

    // Those that a window has to look after.
    static const std::vector<AudioSource*>& All();

    Ptr<AudioClip> clip;  // the one for the next Play
    float volume = 1;
    bool mute = false;
    bool loops = false;
    bool playOnStart = false;  // each time it is enabled
    float spatialBlend = 0;    // 0 = as loud everywhere, 1 = only distance and direction count
    // As loud as it gets up to the first distance. With the linear way it falls silent at the second, else it halves
    // with each doubling of the distance.
    float leastDistance = 1, greatestDistance = 500;
    bool linear = false;

    // From the beginning, also while it plays. A source that is switched off stays silent.
    void Play();
    void Stop();
    bool IsPlaying() const;

    // The latest clips it has played, the newest last.
    const std::vector<Ptr<AudioClip>>& Played() const { return played_; }

    uint32_t Plays() const { return plays_; }  // grows with each one

    // For the window: what plays, since when, and how it is heard.
    const Ptr<AudioClip>& Playing() const { return playing_; }
    double BegunAt() const { return begunAt_; }  // on the clock that no time scale slows
    struct Heard {
        float volume = 0;
        float side = 0;  // -1 left to 1 right
    };
    Heard HeardNow() const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ptr<AudioClip> playing_;
    double startedAt_ = 0, begunAt_ = 0;
    uint32_t plays_ = 0;
    std::vector<Ptr<AudioClip>> played_;
};

}  // namespace engine
