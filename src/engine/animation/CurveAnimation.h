// A timed part of an effect: scales, turns and colours its object along curves for `duration` seconds, beginning
// `delay` seconds after it was enabled. `LengthOf` returns how long an effect of several such parts lasts.
#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/object/Component.h"

namespace engine {

class CurveAnimation : public Component {
public:
    static void Describe(Type<CurveAnimation>& type);

    // Returns how many seconds an effect lasts: the longest delay and duration of all such components on this object
    // and below, inactive ones included; 0 if there are none.
    static float LengthOf(const SceneObject& effect);

    float delay = 0;     // seconds between being enabled and the start
    float duration = 1;  // seconds from the start to the end
    float speed = 1;     // delay and duration pass this many times as fast; `OnDisabled` sets it back to 1
    // Multiplies the scale that the object had; read from 0 to 1 in the course of the duration. None = no change.
    Ptr<Curve> scale;
    // The colour of the object's own material; read from 0 to 1 in the course of the duration. None = no change.
    Ptr<Gradient> color;
    Vec3 turn;  // by how many degrees the object turns in the whole duration

    void OnEnabled() override;
    void OnDisabled() override;
    void Step();

private:
    double startedAt_ = 0;
    bool hasEnded_ = false;
    Vec3 firstScale_;
    Vec3 firstAngles_;
};

}  // namespace engine
