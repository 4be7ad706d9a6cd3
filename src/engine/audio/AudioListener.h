// The ears of the game: sounds with a place in the world are heard from where this component stands.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class AudioListener : public Component {
public:
    static void Describe(Type<AudioListener>& type);

    // The one that was enabled last, or none.
    static AudioListener* Current();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
