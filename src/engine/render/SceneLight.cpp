/*
 * Lights enter a shared list when enabled and leave it when disabled, and Current takes the last
 * entry of that list.
 */
#include "engine/render/SceneLight.h"

#include "engine/object/ComponentList.h"

namespace engine {

void SceneLight::Describe(Type<SceneLight>& type) {
    type.Base<Component>()
        .Fields<&SceneLight::ambient, &SceneLight::sun, &SceneLight::sunAngles, &SceneLight::sky, &SceneLight::horizon,
                &SceneLight::fog, &SceneLight::fogColor, &SceneLight::fogStart, &SceneLight::fogEnd>();
}

const LightValues& SceneLight::Current() {
    static const LightValues daylight;
    const auto& lights = Shared<ComponentList<SceneLight>>().Items();
    // No copy is made: the result refers to the component itself, so don't keep it beyond that
    // light's life.
    return lights.empty() ? daylight : *lights.back();
}

void SceneLight::OnEnabled() { Shared<ComponentList<SceneLight>>().Add(*this); }
void SceneLight::OnDisabled() { Shared<ComponentList<SceneLight>>().Remove(*this); }

}  // namespace engine
