// Which audio source plays which clip, so that a sound heard many times at once can be limited to one.
#pragma once

#include "engine/audio/AudioSource.h"

namespace QEND {

class ActorObj;

class SoundEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<SoundEffectManager>& type);

    bool OnlyPlayOneSample = false;

    // The sound at this path, from where the source is. The main player hears himself as loud as the stage has it.
    void PlaySoundEffect(ActorObj* actor, engine::AudioSource* audioSrc, const std::string& strClip);
};

}  // namespace QEND
