#include "fx/AudioMgr.h"

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/OneShotSounds.h"
#include "engine/localisation/Localisation.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "res/ResourceLoader.h"

namespace QEND {

void AudioMgr::Describe(engine::Type<AudioMgr>& type) {
    type.Base<engine::Component>()
        .Statics<&AudioMgr::GetAudioPath>()
        .Methods<&AudioMgr::PlayUISound>()
        .Defaults(static_cast<engine::SceneObject*>(nullptr), false)
        .Methods<&AudioMgr::IsPlaying>()
        .Defaults(static_cast<engine::SceneObject*>(nullptr));
}

std::optional<std::string> AudioMgr::GetAudioPath(int32_t audioID) {
    std::string path;
    AudioCore::GenerateAudio(audioID, path);
    path = engine::Trim(path);
    return path.empty() ? std::nullopt : std::optional(path);
}

void AudioMgr::PlayUISound(int32_t id, engine::SceneObject* obj, bool bLocalize) {
    if (id == 0 || !CoreEntry::Switches().cfg_bEaxToggle) return;
    auto base = GetAudioPath(id);
    if (!base) return log::Error("无效音效ID:{0}", id);
    const std::string& language = engine::Shared<engine::Localisation>().CurrentLanguage();
    std::string path = bLocalize && language != "Chinese" ? *base + "_" + language : *base;
    auto loader = CoreEntry::gResLoader();
    auto clip = loader->LoadAudioClip(path);
    if (!clip) {
        log::Warning("音效配置错误 路径:{0}  id{1}", path, id);
        path = *base + "_English";
        clip = loader->LoadAudioClip(path);
    }
    if (!clip) return log::Error("音效配置错误 路径:{0}  id{1}", path, id);

    engine::SceneObject& speaker = ObjectOrOwner(obj);
    auto source = speaker.GetComponent<engine::AudioSource>();
    if (!source) {
        source = speaker.AddComponent<engine::AudioSource>();
        source->leastDistance = 1;
        source->greatestDistance = 5000;
        source->linear = true;
    }
    source->clip = clip;
    source->Play();
}

bool AudioMgr::IsPlaying(engine::SceneObject* obj) const {
    auto source = ObjectOrOwner(obj).GetComponent<engine::AudioSource>();
    return source && source->IsPlaying();
}

void AudioCore::Describe(engine::Type<AudioCore>& type) { type.Statics<&AudioCore::GenerateAudio>(); }

bool AudioCore::GenerateAudio(int32_t iAudioId, std::string& fileName) {
    const ConfigRow& row = ConfigManager::Instance().Common().GetAudioConfig(iAudioId);
    if (iAudioId == 0 || !row || engine::Random::OfThread().Range(0, 100) > row->Get<int32_t>("triggerRatio"))
        return false;
    fileName = row->Get<std::string>("fileName_0");
    return true;
}

void UIClickSound::Describe(engine::Type<UIClickSound>& type) {
    type.Base<engine::Component>().Fields<&UIClickSound::soundID>().Methods<&UIClickSound::OnSoundClick>();
}

void UIClickSound::OnCreated() {
    if (auto button = GetComponent<engine::Button>()) button->onClick->Add({this, &UIClickSound::OnSoundClick});
}

void UIClickSound::OnSoundClick() {
    if (soundID == 0 || !CoreEntry::Switches().cfg_bEaxToggle) return;
    auto path = AudioMgr::GetAudioPath(soundID);
    if (!path) return log::Error("无效音效ID:{0}", soundID);
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(*path);
    if (!clip) return log::Error("音效配置错误 路径:{0}  id{1}", *path, soundID);
    engine::Shared<engine::OneShotSounds>().Play(clip);
}

}  // namespace QEND
