/*
 * Turns the id of a sound into a path, the path into a clip, and plays the clip.
 * AudioCore::GenerateAudio looks up the row and draws the chance, GetAudioPath makes an empty path
 * into none, and LoadClip tries the files. PlayUISound then uses an AudioSource that stays on the
 * object, while UIClickSound plays its clip through the shared OneShotSounds. The chance is drawn
 * anew in each lookup, so two calls with the same id can differ.
 */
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
    // The result isn't needed: GenerateAudio leaves the path empty when it returns false.
    AudioCore::GenerateAudio(audioID, path);
    path = engine::Trim(path);
    return path.empty() ? std::nullopt : std::optional(path);
}

engine::Ptr<engine::AudioClip> AudioMgr::LoadClip(int32_t id, const std::vector<std::string>& endings) {
    // Tested before the lookup, so that these two silent cases log no error.
    if (id == 0 || !CoreEntry::Switches().cfg_bEaxToggle) return nullptr;
    const auto path = GetAudioPath(id);
    if (!path) {
        log::Error("无效音效ID:{0}", id);
        return nullptr;
    }
    constexpr const char* problem = "音效配置错误 路径:{0}  id{1}";
    for (const std::string& ending : endings) {
        const std::string file = *path + ending;
        if (auto clip = CoreEntry::gResLoader()->LoadAudioClip(file)) return clip;
        // Compares addresses, not texts: with two equal endings, only the second miss is an error.
        if (&ending == &endings.back())
            log::Error(problem, file, id);
        else
            log::Warning(problem, file, id);
    }
    return nullptr;
}

void AudioMgr::PlayUISound(int32_t id, engine::SceneObject* obj, bool bLocalize) {
    const std::string& language = engine::Shared<engine::Localisation>().CurrentLanguage();
    // For "French" the endings are "_French", then "_English"; for "Chinese", or without
    // bLocalize, the bare path comes first.
    const auto clip = LoadClip(id, {bLocalize && language != "Chinese" ? "_" + language : "", "_English"});
    if (!clip) return;

    engine::SceneObject& speaker = ObjectOrOwner(obj);
    auto source = speaker.GetComponent<engine::AudioSource>();
    // A source that the object already has keeps its own distances.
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
    // A draw equal to the ratio is still heard: at 30, a 30 plays and a 31 doesn't; at 100 no draw
    // is silent. The row is tested before it is read.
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
    if (auto clip = AudioMgr::LoadClip(soundID)) engine::Shared<engine::OneShotSounds>().Play(clip);
}

}  // namespace QEND
