// Plays the clips of characters and things on their own sources. CoreEntry::SoundEffectMgr returns this object.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/audio/AudioSource.h"

namespace QEND {

class ActorObj;

class SoundEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<SoundEffectManager>& type);

    // While a clip plays somewhere, it is not started at another place.
    bool OnlyPlayOneSample = false;

    float SoundVolume = 0.5f;  // the volume of the main player's sounds
    void PlaySoundEffect(ActorObj* actor, engine::AudioSource* audioSrc, const std::string& strClip);
    void PlaySoundEffect(engine::AudioSource* audioSrc, const std::string& strClip);

private:
    // The source on which each clip was started last.
    std::unordered_map<std::string, engine::Ref<engine::AudioSource>> Record;
};

}  // namespace QEND
