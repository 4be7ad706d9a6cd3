/*
 * Moves an object along a straight line and adds a height curve to y, which bends the line into an
 * arc. Begin() takes the present place as the start, sets up the curve and leaves the steps to
 * OnUpdate(). Reading and writing both go through value() and SetValue(), so `from` and `to` have
 * to be in the space that worldSpace selects.
 */
#include "ui/TweenPositionY.h"

namespace QEND {

void TweenPositionY::Describe(engine::Type<TweenPositionY>& type) {
    using Self = TweenPositionY;
    type.Base<Tweener>()
        .Statics<&Self::Begin>()
        .Defaults(defaultHeight)
        .Statics<&Self::BeginOffset>()
        .Defaults(defaultHeight)
        .Statics<&Self::CreateMoveCuve>()
        .Fields<&Self::from, &Self::to, &Self::worldSpace, &Self::m_height>()
        .ScriptOnlyFields<&Self::m_heightCurve>()
        .Property<&Self::Height, &Self::SetHeight>()
        .Property<&Self::value, &Self::SetValue>()
        .Property("position", &Self::value, &Self::SetValue)
        .Property("cachedTransform", &Self::GetTransform)
        .Methods<&Self::OnUpdate, &Self::SetCurrentValueToStart, &Self::SetCurrentValueToEnd>();
}

TweenPositionY* TweenPositionY::Begin(SceneObject& go, float duration, const Vec3& target, float height) {
    auto* tweener = Tweener::Begin<TweenPositionY>(go, duration);
    tweener->from = tweener->value();
    tweener->to = target;
    tweener->m_height = height;
    // The curve spans 0 to 1 because OnUpdate() evaluates it by the factor, not by seconds.
    tweener->m_heightCurve = CreateMoveCuve(1);
    tweener->ignoresTimeScale = false;
    // Without a duration the object is put at the end of the arc at once. This needs all the
    // fields above.
    if (duration <= 0) {
        tweener->Sample(1, true);
        tweener->SetEnabled(false);
    }
    return tweener;
}

TweenPositionY* TweenPositionY::BeginOffset(SceneObject& go, float duration, const Vec3& offset, float height) {
    return Begin(go, duration, go.GetTransform().Position() + offset, height);
}

engine::Ptr<engine::Curve> TweenPositionY::CreateMoveCuve(float scaleTime) {
    // The slope shrinks as the time grows, which keeps the shape: 5 for a scaleTime of 1, 2.5 for
    // 2. scaleTime must be greater than 0.
    const float slope = 5 / scaleTime;
    return engine::New<engine::Curve>(std::vector<engine::CurveKey>{
        {0, 0, slope, slope}, {scaleTime / 2, 1, 0, 0}, {scaleTime, 0.2f, -slope, -slope}});
}

engine::Vec3 TweenPositionY::value() const {
    return worldSpace ? GetTransform().Position() : GetTransform().LocalPosition();
}

void TweenPositionY::SetValue(const Vec3& position) {
    if (worldSpace)
        GetTransform().SetPosition(position);
    else
        GetTransform().SetLocalPosition(position);
}

void TweenPositionY::OnUpdate(float factor, bool) {
    Vec3 position = from * (1 - factor) + to * factor;
    // From y 0 to y 10 with a height of 5, the middle lies at 5 + 5 = 10 and the end at 10 + 1 =
    // 11. Without a curve the move is straight.
    if (m_heightCurve) position.y += m_heightCurve->Evaluate(factor) * m_height;
    SetValue(position);
}

}  // namespace QEND
