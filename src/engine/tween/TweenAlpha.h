// Fades the graphics of an object to an alpha.
#pragma once

#include "engine/tween/Tweener.h"

namespace engine {

class TweenAlpha : public Tweener {
public:
    static void Describe(Type<TweenAlpha>& type);

    // Starts from the present alpha.
    static TweenAlpha* Begin(SceneObject& object, float duration, float alpha);

    float from = 1, to = 1;

    // The alpha of the object's canvas group, else of its graphic.
    float Value() const;
    void SetValue(float alpha);

    void OnUpdate(float factor, bool isFinished) override;
    void SetStartToCurrentValue() override { from = Value(); }
    void SetEndToCurrentValue() override { to = Value(); }
};

}  // namespace engine
