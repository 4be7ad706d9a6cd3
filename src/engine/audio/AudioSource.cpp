/*
 * Keeps what a source plays as a clip and a start time, and works out the rest when asked. Play
 * sets both, Stop clears the clip, and IsPlaying compares the game's time with the clip's length.
 * So a clip that has run out stays in currentClip_ until Stop or the next Play.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioListener.h"
#include "engine/object/ComponentList.h"

namespace engine {

void AudioSource::Describe(Type<AudioSource>& type) {
    type.Base<Component>()
        .Fields<&AudioSource::clip, &AudioSource::volume, &AudioSource::mute, &AudioSource::loops,
                &AudioSource::playOnStart, &AudioSource::spatialBlend, &AudioSource::leastDistance,
                &AudioSource::greatestDistance, &AudioSource::linear>()
        .Property("isPlaying", &AudioSource::IsPlaying)
        .Methods<&AudioSource::Play, &AudioSource::Stop>();
}

AudioSource* AudioSource::StandIn() {
    struct Silence {
        AudioSource source;
    };
    return &Shared<Silence>().source;
}

const std::vector<AudioSource*>& AudioSource::AllEnabled() { return Shared<ComponentList<AudioSource>>().Items(); }

void AudioSource::OnEnabled() {
    Shared<ComponentList<AudioSource>>().Add(*this);
    if (playOnStart) Play();
}

void AudioSource::OnDisabled() {
    Shared<ComponentList<AudioSource>>().Remove(*this);
    // Forgets the clip, so enabling the source again does not resume it; only playOnStart starts a
    // clip then, from its beginning.
    Stop();
}

void AudioSource::Play() {
    if (!Running()) return;
    // Taken over before the check for none, so Play without a clip also ends the one that was
    // playing.
    currentClip_ = clip;
    if (!currentClip_) return;
    startedAt_ = Runtime::Current().Time().time;
    unscaledStartTime_ = Runtime::Current().Time().unscaledTime;
    ++playCount_;
    if (recentClips_.size() == 32) recentClips_.erase(recentClips_.begin());
    recentClips_.push_back(currentClip_);
}

void AudioSource::Stop() { currentClip_ = nullptr; }

bool AudioSource::IsPlaying() const {
    return currentClip_ && (loops || Runtime::Current().Time().time - startedAt_ < currentClip_->Length());
}

AudioSource::StereoLevel AudioSource::LevelAtListener() const {
    if (mute || !IsPlaying()) return {};
    const AudioListener* listener = AudioListener::Current();
    if (!listener || spatialBlend <= 0) return {volume, 0};
    // In the listener's own axes, so that x tells left from right whichever way the listener
    // faces.
    Vec3 offset =
        listener->GetTransform().DirectionToLocal(GetTransform().Position() - listener->GetTransform().Position());
    float distance = Length(offset);
    // With a distance of 0, the division further down would make the sound silent everywhere but
    // at the listener.
    float fullVolumeDistance = std::max(leastDistance, 0.01f);
    float loudness = 1;
    // At distance 4 with the default distances, `linear` gives 1 - 3/499, about 0.99, and the
    // other way gives 1/4.
    if (distance > fullVolumeDistance && linear)
        loudness =
            1 - Clamp((distance - fullVolumeDistance) / std::max(greatestDistance - fullVolumeDistance, 0.01f), 0, 1);
    else if (distance > fullVolumeDistance)
        loudness = fullVolumeDistance / distance;
    return {volume * Lerp(1, loudness, spatialBlend),
            distance > 0 ? offset.x / distance * Clamp(spatialBlend, 0, 1) : 0};
}

}  // namespace engine
