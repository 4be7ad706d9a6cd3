/*
 * Hands one scale down to the particle systems at and below its owner; a system that is added
 * later keeps its own scale until `SetScale` runs again.
 */
#include "engine/render/ParticleScaler.h"

#include "engine/object/SceneObject.h"
#include "engine/render/ParticleSystem.h"

namespace engine {

void ParticleScaler::Describe(Type<ParticleScaler>& type) {
    type.Base<Component>()
        .Property("particleScale", &ParticleScaler::Scale, &ParticleScaler::SetScale)
        .SettableInContent();
}

void ParticleScaler::SetScale(float scale) {
    scale_ = scale;
    for (ParticleSystem* particles : Owner().FindAllBelow<ParticleSystem>(true)) particles->SetScale(scale);
}

}  // namespace engine
