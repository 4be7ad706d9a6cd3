// Moves an object to a place relative to its parent.
#pragma once

#include "engine/tween/Tweener.h"

namespace engine {

class TweenPosition : public Tweener {
public:
    static void Describe(Type<TweenPosition>& type);

    // Starts from the present position.
    static TweenPosition* Begin(SceneObject& object, float duration, const Vec3& position);

    Vec3 from, to;

    const Vec3& Value() const { return GetTransform().LocalPosition(); }

    void OnUpdate(float factor, bool isFinished) override;
    void SetStartToCurrentValue() override { from = Value(); }
    void SetEndToCurrentValue() override { to = Value(); }
};

}  // namespace engine
