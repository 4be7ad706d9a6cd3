// Scales the particle systems of an effect, in addition to the scale of their objects.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class ParticleScaler : public Component {
public:
    static void Describe(Type<ParticleScaler>& type);

    // The size of all particle systems on this object and below, also of inactive ones; 1 = as they were made.
    float Scale() const { return scale_; }
    void SetScale(float scale);
    void OnCreated() override { SetScale(scale_); }

private:
    float scale_ = 1;
};

}  // namespace engine
