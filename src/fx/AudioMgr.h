// Plays sounds by their ids: rows of the table of sounds, each with the chance that it is heard at all. Reached through
// CoreEntry::gAudioMgr.
#pragma once

#include <optional>
#include <string>

#include "engine/object/Component.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

namespace QEND {

class AudioMgr : public engine::Component {
public:
    static void Describe(engine::Type<AudioMgr>& type);

    // The clip of a sound; none for one that is not to be heard this time.
    static std::optional<std::string> GetAudioPath(int32_t audioID);

    // From the object's own source, or from nowhere in particular. `bLocalize`: in the player's language.
    void PlayUISound(int32_t id, engine::SceneObject* obj = nullptr, bool bLocalize = false);
    bool IsPlaying(engine::SceneObject* obj = nullptr) const;

private:
    engine::SceneObject& Speaker(engine::SceneObject* obj) const { return obj ? *obj : Owner(); }
};

// What characters make heard goes through their own sources: this only says which clip, and whether.
struct AudioCore {
    static void Describe(engine::Type<AudioCore>& type);
    static bool GenerateAudio(int32_t iAudioId, std::string& fileName);
};

// Sits on a button and clicks with it. 0 is silent.
class UIClickSound : public engine::Component {
public:
    static void Describe(engine::Type<UIClickSound>& type);

    int32_t soundID = 900000;

    void OnSoundClick();
    void OnCreated() override;
};

}  // namespace QEND
