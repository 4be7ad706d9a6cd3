// A timed part of an effect: from its start on it scales, turns and colours its object along curves for a while. The
// parts of an effect tell together how long it lasts.
#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/object/Component.h"

namespace engine {

class CurveAnimation : public Component {
public:
    static void Describe(Type<CurveAnimation>& type);

    // The longest delay with its duration on this object and below, inactive parts included; 0 without any.
    static float LengthOf(const SceneObject& effect);

    float delay = 0;  // both in seconds
    float duration = 1;
    float pace = 1;  // both pass so many times as fast, until it is switched off
    // Over 0 to 1, each where there is one.
    Ptr<Curve> scale;     // times the scale that the object had
    Ptr<Gradient> color;  // of the object's own material
    Vec3 turn;            // in degrees, once around for the whole time

    void OnEnabled() override;
    void OnDisabled() override;
    void Step();

private:
    double startedAt_ = 0;
    bool over_ = false;
    Vec3 firstScale_;
    Vec3 firstAngles_;
};

}  // namespace engine
