// Scales the particle systems of an effect, besides the scale of the object that the effect hangs on.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class ParticleScaler : public Component {
public:
    static void Describe(Type<ParticleScaler>& type);

    // Reaches all particle systems on this object and below, inactive ones too.
    float Scale() const { return scale_; }
    void SetScale(float scale);
    void OnCreated() override { SetScale(scale_); }

private:
    float scale_ = 1;
};

}  // namespace engine
