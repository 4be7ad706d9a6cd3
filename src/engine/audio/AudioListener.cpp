/*
 * Enabling and disabling a listener enters it in one shared list or takes it out, and Current
 * reads that list's end, so disabling the current listener hands over to whichever is then last.
 */
#include "engine/audio/AudioListener.h"

#include "engine/object/ComponentList.h"

namespace engine {

void AudioListener::Describe(Type<AudioListener>& type) {
    type.Base<Component>().StaticProperty("current", &AudioListener::Current);
}

AudioListener* AudioListener::Current() {
    const auto& listeners = Shared<ComponentList<AudioListener>>().Items();
    return listeners.empty() ? nullptr : listeners.back();
}

void AudioListener::OnEnabled() { Shared<ComponentList<AudioListener>>().Add(*this); }
void AudioListener::OnDisabled() { Shared<ComponentList<AudioListener>>().Remove(*this); }

}  // namespace engine
