// Sounds with a place in the world are heard from the place of this component.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class AudioListener : public Component {
public:
    static void Describe(Type<AudioListener>& type);

    // The listener that was enabled last, or none.
    static AudioListener* Current();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
