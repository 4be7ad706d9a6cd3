// Plays the sounds of scenes and characters.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class AudioMgr : public engine::Component {
public:
    static void Describe(engine::Type<AudioMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
