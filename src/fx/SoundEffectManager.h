// Plays the clips of characters and things on their own sources. Reached through CoreEntry::SoundEffectMgr.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/audio/AudioSource.h"

namespace QEND {

class ActorObj;

class SoundEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<SoundEffectManager>& type);

    // A clip that plays somewhere already is not started at another place.
    bool OnlyPlayOneSample = false;

    float SoundVolume = 0.5f;  // of what the main player does
    void PlaySoundEffect(ActorObj* actor, engine::AudioSource* audioSrc, const std::string& strClip);
    void PlaySoundEffect(engine::AudioSource* audioSrc, const std::string& strClip);

private:
    std::unordered_map<std::string, engine::Ref<engine::AudioSource>> Record;  // where each was started last
};

}  // namespace QEND
