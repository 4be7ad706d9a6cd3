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

const std::vector<AudioSource*>& AudioSource::All() { return Shared<ComponentList<AudioSource>>().Items(); }

void AudioSource::OnEnabled() {
    Shared<ComponentList<AudioSource>>().Add(*this);
    if (playOnStart) Play();
}

void AudioSource::OnDisabled() {
    Shared<ComponentList<AudioSource>>().Remove(*this);
    Stop();
}

void AudioSource::Play() {
    if (!Running()) return;
    playing_ = clip;
    if (!playing_) return;
    startedAt_ = Runtime::Current().Time().time;
    begunAt_ = Runtime::Current().Time().unscaledTime;
    ++playCount_;
    if (played_.size() == 32) played_.erase(played_.begin());
    played_.push_back(playing_);
}

void AudioSource::Stop() { playing_ = nullptr; }

bool AudioSource::IsPlaying() const {
    return playing_ && (loops || Runtime::Current().Time().time - startedAt_ < playing_->Length());
}

AudioSource::StereoLevel AudioSource::LevelAtListener() const {
    if (mute || !IsPlaying()) return {};
    const AudioListener* listener = AudioListener::Current();
    if (!listener || spatialBlend <= 0) return {volume, 0};
    Vec3 way =
        listener->GetTransform().DirectionToLocal(GetTransform().Position() - listener->GetTransform().Position());
    float distance = Length(way);
    float near = std::max(leastDistance, 0.01f);
    float loudness = 1;
    if (distance > near && linear)
        loudness = 1 - Clamp((distance - near) / std::max(greatestDistance - near, 0.01f), 0, 1);
    else if (distance > near)
        loudness = near / distance;
    return {volume * Lerp(1, loudness, spatialBlend), distance > 0 ? way.x / distance * Clamp(spatialBlend, 0, 1) : 0};
}

}  // namespace engine
