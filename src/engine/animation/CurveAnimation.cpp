/*
 * Drives a scale, a turn and a colour from the time since the component was enabled. OnEnabled
 * stores the start time and the object's transform values, Step computes each frame's look from
 * these, and OnDisabled puts the transform values back.
 */
#include "engine/animation/CurveAnimation.h"

#include <algorithm>

#include "engine/animation/AnimationSteps.h"
#include "engine/render/Renderer.h"

namespace engine {

void CurveAnimation::Describe(Type<CurveAnimation>& type) {
    type.Base<Component>()
        .Fields<&CurveAnimation::delay, &CurveAnimation::duration, &CurveAnimation::scale, &CurveAnimation::color,
                &CurveAnimation::turn>()
        .Statics<&CurveAnimation::LengthOf>();
}

// Searches the whole tree below recursively. A part with delay 1, duration 3 and speed 2 counts as
// (1 + 3) / 2 = 2 seconds.
float CurveAnimation::LengthOf(const SceneObject& effect) {
    float length = 0;
    for (const Component* part : effect.Components()) {
        if (auto* curve = dynamic_cast<const CurveAnimation*>(part))
            length = std::max(length, (curve->delay + curve->duration) / curve->speed);
    }
    for (const Transform* child : effect.GetTransform().Children()) length = std::max(length, LengthOf(child->Owner()));
    return length;
}

void CurveAnimation::OnEnabled() {
    Shared<AnimationSteps>().curves.Add(*this);
    startedAt_ = Runtime::Current().Time().time;
    hasEnded_ = false;
    firstScale_ = GetTransform().LocalScale();
    firstAngles_ = GetTransform().LocalAngles();
}

void CurveAnimation::OnDisabled() {
    Shared<AnimationSteps>().curves.Remove(*this);
    speed = 1;
    // Without this, the next OnEnabled would take the scaled size as the new starting point.
    if (scale) GetTransform().SetLocalScale(firstScale_);
    if (turn != Vec3()) GetTransform().SetLocalAngles(firstAngles_);
}

void CurveAnimation::Step() {
    // With delay 1, duration 2 and speed 2, one second after enabling gives 1 * 2 - 1 = 1, which
    // is half way.
    double playedSeconds = (Runtime::Current().Time().time - startedAt_) * speed - delay;
    if (hasEnded_) return;
    // The step that reaches the end still writes progress 1, and later ones return above. A
    // duration of 0 ends here before it could be a divisor.
    hasEnded_ = playedSeconds >= duration && playedSeconds >= 0;
    float progress = hasEnded_           ? 1
                     : playedSeconds > 0 ? float(playedSeconds / duration)
                                         : 0;  // during the delay it looks as at its start
    if (scale) GetTransform().SetLocalScale(firstScale_ * scale->Evaluate(progress));
    if (turn != Vec3()) GetTransform().SetLocalAngles(firstAngles_ + turn * progress);
    if (Renderer* renderer = color ? GetComponent<Renderer>() : nullptr) {
        if (auto material = renderer->OwnMaterial()) material->SetMainColor(color->Evaluate(progress));
    }
}

}  // namespace engine
