// Scales an object.
#pragma once

#include "engine/tween/Tweener.h"

namespace engine {

class TweenScale : public Tweener {
public:
    static void Describe(Type<TweenScale>& type);

    // Starts from the present scale.
    static TweenScale* Begin(SceneObject& object, float duration, const Vec3& scale);

    // With both ends at 1, a tweener that isn't set up shows the object unscaled instead of
    // shrinking it to nothing.
    Vec3 from{1, 1, 1}, to{1, 1, 1};

    const Vec3& Value() const { return GetTransform().LocalScale(); }

    void OnUpdate(float factor, bool isFinished) override;
    // Copies the scale, so later changes of the object don't move this end.
    void SetStartToCurrentValue() override { from = Value(); }
    void SetEndToCurrentValue() override { to = Value(); }
};

}  // namespace engine
