// Moves an object in an arc, as something that is thrown.
#pragma once

#include "engine/tween/Tweener.h"

namespace QEND {

class TweenPositionY : public engine::Tweener {
public:
    using SceneObject = engine::SceneObject;
    using Vec3 = engine::Vec3;

    static void Describe(engine::Type<TweenPositionY>& type);

    // Moves the object from its present place in an arc, in game time. It ends a fifth of `height` above `target`.
    static TweenPositionY* Begin(SceneObject& go, float duration, const Vec3& target, float height = defaultHeight);
    // Does what Begin does, with the object's position in the world plus `offset` as the target. Without `worldSpace`
    // the target counts in the parent's coordinates, so this is right only below a parent that lies at the origin.
    static TweenPositionY* BeginOffset(SceneObject& go, float duration, const Vec3& offset,
                                       float height = defaultHeight);
    // Returns the curve of the arc, from 0 to 1 in the middle, and down to 0.2. It ends at `scaleTime`.
    static engine::Ptr<engine::Curve> CreateMoveCuve(float scaleTime);

    Vec3 from, to;
    bool worldSpace = false;  // false: places are relative to the parent

    float Height() const { return m_height; }
    void SetHeight(float height) { m_height = height; }
    Vec3 value() const;
    void SetValue(const Vec3& position);

    void OnUpdate(float factor, bool isFinished) override;
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() { SetValue(from); }
    void SetCurrentValueToEnd() { SetValue(to); }

private:
    static constexpr float defaultHeight = 5;

    engine::Ptr<engine::Curve> m_heightCurve;
    float m_height = defaultHeight;
};

}  // namespace QEND
