/*
 * Loads a clip by name, puts it on the given source and starts it. The overload with an actor
 * first sets the volume for the main player, then hands over to the other one, which may refuse a
 * clip that is still playing.
 */
#include "fx/SoundEffectManager.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "res/ResourceLoader.h"

namespace QEND {

void SoundEffectManager::Describe(engine::Type<SoundEffectManager>& type) {
    using Self = SoundEffectManager;
    type.Fields<&Self::OnlyPlayOneSample>()
        .Method<Self, void, ActorObj*, engine::AudioSource*, const std::string&>("PlaySoundEffect",
                                                                                 &Self::PlaySoundEffect)
        .Method<Self, void, engine::AudioSource*, const std::string&>("PlaySoundEffect", &Self::PlaySoundEffect);
}

void SoundEffectManager::PlaySoundEffect(ActorObj* actor, engine::AudioSource* audioSrc, const std::string& strClip) {
    if (!actor) return;
    // The sources of other actors keep the volume they have.
    if (actor->IsMainPlayer() && audioSrc) audioSrc->volume = SoundVolume;
    PlaySoundEffect(audioSrc, strClip);
}

void SoundEffectManager::PlaySoundEffect(engine::AudioSource* audioSrc, const std::string& strClip) {
    if (!audioSrc) return;
    if (OnlyPlayOneSample) {
        auto& lastSource = Record[strClip];
        if (lastSource && lastSource->IsPlaying()) return;
        lastSource = audioSrc;
    }
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(strClip);
    // If loading fails, the source keeps its former clip and isn't started.
    if (!clip) return;
    audioSrc->clip = clip;
    audioSrc->Play();
}

}  // namespace QEND
