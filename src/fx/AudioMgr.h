// Plays the sounds of scenes and characters.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace QEND {

class AudioMgr : public engine::Component {
public:
    static void Describe(engine::Type<AudioMgr>& type) { type.Base<engine::Component>(); }
};

// What characters make heard goes through their own sources: this only says which clip, and whether.
struct AudioCore {
    static bool GenerateAudio(int32_t iAudioId, std::string& fileName) { return (void)iAudioId, (void)fileName, false; }
};

}  // namespace QEND
