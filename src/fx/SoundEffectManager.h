// Which audio source plays which clip, so that a sound heard many times at once can be limited to one.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class SoundEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<SoundEffectManager>& type) {
        type.Field("OnlyPlayOneSample", &SoundEffectManager::OnlyPlayOneSample);
    }

    bool OnlyPlayOneSample = false;
};

}  // namespace QEND
