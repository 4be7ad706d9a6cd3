#include "fx/SoundEffectManager.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "res/ResourceLoader.h"
#include "scene/GameLogicMgr.h"

namespace QEND {

void SoundEffectManager::Describe(engine::Type<SoundEffectManager>& type) {
    type.Field("OnlyPlayOneSample", &SoundEffectManager::OnlyPlayOneSample)
        .Method("PlaySoundEffect", &SoundEffectManager::PlaySoundEffect);
}

void SoundEffectManager::PlaySoundEffect(ActorObj* actor, engine::AudioSource* audioSrc, const std::string& strClip) {
    if (!actor || !audioSrc || strClip.empty()) return;
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(strClip);
    if (!clip) return;
    if (actor->IsMainPlayer()) audioSrc->volume = CoreEntry::gGameMgr()->SoundVolume;
    audioSrc->clip = clip;
    audioSrc->Play();
}

}  // namespace QEND
