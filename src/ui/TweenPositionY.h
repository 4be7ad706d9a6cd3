// Moves an object in a straight line with an arc above it, as something that is thrown.
#pragma once

#include "engine/tween/Tweener.h"

namespace QEND {

class TweenPositionY : public engine::Tweener {
public:
    using SceneObject = engine::SceneObject;
    using Vec3 = engine::Vec3;

    static void Describe(engine::Type<TweenPositionY>& type);

    // From where it is now; `height` is that of the arc. It goes with the game's time.
    static TweenPositionY* Begin(SceneObject& go, float duration, const Vec3& pos, float height = usualHeight);
    // To a place as far from here.
    static TweenPositionY* BeginOffset(SceneObject& go, float duration, const Vec3& pos, float height = usualHeight);
    // The arc: from 0 to 1 in the middle, and down to 0.2.
    static engine::Ptr<engine::Curve> CreateMoveCuve(float scaleTime);

    Vec3 from, to;
    bool worldSpace = false;  // else relative to the parent

    float Height() const { return m_height; }
    void SetHeight(float height) { m_height = height; }
    Vec3 value() const;
    void SetValue(const Vec3& place);

    void OnUpdate(float factor, bool isFinished) override;
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() { SetValue(from); }
    void SetCurrentValueToEnd() { SetValue(to); }

private:
    static constexpr float usualHeight = 5;

    engine::Ptr<engine::Curve> m_heightCurve;
    float m_height = usualHeight;
};

}  // namespace QEND
