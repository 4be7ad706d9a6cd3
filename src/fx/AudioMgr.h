// Plays sounds by their ids, which are rows of the table of sounds. Each row has the chance that the sound is heard at
// all. CoreEntry::gAudioMgr returns this object.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/object/Component.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

namespace QEND {

class AudioMgr : public engine::Component {
public:
    static void Describe(engine::Type<AudioMgr>& type);

    // Returns the path of a sound's clip; none if the sound is not to be heard this time.
    static std::optional<std::string> GetAudioPath(int32_t audioID);
    // Returns the clip of a sound: the first that can be loaded of the files whose paths end in `endings`. Returns null
    // for the id 0 and while sounds are switched off. It also returns null, and logs an error, if no file can be loaded
    // or the sound's chance keeps it silent.
    static engine::Ptr<engine::AudioClip> LoadClip(int32_t id, const std::vector<std::string>& endings = {""});

    // Plays a sound on the object's AudioSource, or without an object on one of its own. `bLocalize`: in the player's
    // language.
    void PlayUISound(int32_t id, engine::SceneObject* obj = nullptr, bool bLocalize = false);
    bool IsPlaying(engine::SceneObject* obj = nullptr) const;

private:
    engine::SceneObject& ObjectOrOwner(engine::SceneObject* obj) const { return obj ? *obj : Owner(); }
};

// Chooses the clips for the sounds of characters, which they play on their own sources. GenerateAudio returns false if
// the sound is not to be heard this time.
struct AudioCore {
    static void Describe(engine::Type<AudioCore>& type);
    static bool GenerateAudio(int32_t iAudioId, std::string& fileName);
};

// Plays a sound when the button on its object is clicked. The id 0 is silent.
class UIClickSound : public engine::Component {
public:
    static void Describe(engine::Type<UIClickSound>& type);

    int32_t soundID = 900000;

    void OnSoundClick();
    void OnCreated() override;
};

}  // namespace QEND
