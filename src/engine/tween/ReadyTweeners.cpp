// The ready-made tweeners: alpha, position and scale.
#include "engine/tween/TweenAlpha.h"
#include "engine/tween/TweenPosition.h"
#include "engine/tween/TweenScale.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace engine {
namespace {

// V is the type of the last parameter of T::Begin and has to match it exactly, since it is part of
// the signature under which Begin is registered.
template <class T, class V>
void DescribeEnds(Type<T>& type) {
    type.template Base<Tweener>()
        .Field("from", &T::from)
        .Field("to", &T::to)
        .template Static<T*, SceneObject&, float, V>("Begin", &T::Begin);
}

// Starts a tweener from the present value to this one. With a duration of 0 or less, the value is set at once.
template <class T, class V>
T* BeginTo(SceneObject& object, float duration, const V& to) {
    // This restarts a tweener that the object already has, so a second call redirects the running
    // one instead of adding another. `from` is then read from the object, which continues from
    // wherever the earlier run had got to.
    T* tweener = Tweener::Begin<T>(object, duration);
    tweener->from = tweener->Value();
    tweener->to = to;
    if (duration <= 0) {
        // The restart has cleared the easing, so progress 1 lands on `to`. Sample doesn't run the
        // finished callbacks.
        tweener->Sample(1, true);
        tweener->SetEnabled(false);
    }
    return tweener;
}

}  // namespace

void TweenAlpha::Describe(Type<TweenAlpha>& type) { DescribeEnds<TweenAlpha, float>(type); }
void TweenPosition::Describe(Type<TweenPosition>& type) { DescribeEnds<TweenPosition, const Vec3&>(type); }
void TweenScale::Describe(Type<TweenScale>& type) { DescribeEnds<TweenScale, const Vec3&>(type); }

TweenAlpha* TweenAlpha::Begin(SceneObject& object, float duration, float alpha) {
    return BeginTo<TweenAlpha>(object, duration, alpha);
}
TweenPosition* TweenPosition::Begin(SceneObject& object, float duration, const Vec3& position) {
    return BeginTo<TweenPosition>(object, duration, position);
}
TweenScale* TweenScale::Begin(SceneObject& object, float duration, const Vec3& scale) {
    return BeginTo<TweenScale>(object, duration, scale);
}

// An object with neither a canvas group nor a graphic counts as opaque.
float TweenAlpha::Value() const {
    if (const auto* group = GetComponent<CanvasGroup>()) return group->alpha;
    const auto* graphic = GetComponent<Graphic>();
    return graphic ? graphic->Alpha() : 1;
}

// Looks in the same order as Value, so that reading and writing concern the same alpha. Does
// nothing if the object has neither.
void TweenAlpha::SetValue(float alpha) {
    if (auto* group = GetComponent<CanvasGroup>())
        group->alpha = alpha;
    else if (auto* graphic = GetComponent<Graphic>())
        graphic->SetAlpha(alpha);
}

// The factor may leave 0 to 1 when the easing curve does: from 0 to 0.5, a factor of 1.2 gives
// 0.6.
void TweenAlpha::OnUpdate(float factor, bool) { SetValue(from + (to - from) * factor); }
void TweenPosition::OnUpdate(float factor, bool) { GetTransform().SetLocalPosition(from + (to - from) * factor); }
void TweenScale::OnUpdate(float factor, bool) { GetTransform().SetLocalScale(from + (to - from) * factor); }

}  // namespace engine
