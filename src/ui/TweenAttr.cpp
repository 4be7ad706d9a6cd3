/*
 * Moves a number from `from` to `to` and reports it to a callback. Begin gets a tweener for the
 * object and Start() fills it in; OnUpdate() then turns a factor into a value, which SetValue()
 * stores and passes on.
 */
#include "ui/TweenAttr.h"

#include "engine/object/Runtime.h"

namespace QEND {

void TweenNumber::Describe(engine::Type<TweenNumber>& type) {
    using Self = TweenNumber;
    type.Base<Tweener>()
        .Fields<&Self::from, &Self::to>()
        .ScriptOnlyFields<&Self::count, &Self::fnAttr, &Self::mCurValue>()
        .Property<&Self::value, &Self::SetValue>()
        .Methods<&Self::OnUpdate>();
}

void TweenAttr::Describe(engine::Type<TweenAttr>& type) { type.Base<TweenNumber>().Statics<&TweenAttr::Begin>(); }
void TweenAttr2::Describe(engine::Type<TweenAttr2>& type) { type.Base<TweenNumber>().Statics<&TweenAttr2::Begin>(); }

TweenAttr* TweenAttr::Begin(engine::SceneObject& go, SetAttr fnAttr, float duration, float from, float to) {
    return BeginAs<TweenAttr>(go, std::move(fnAttr), duration, from, to);
}
TweenAttr2* TweenAttr2::Begin(engine::SceneObject& go, SetAttr fnAttr, float duration, float from, float to) {
    return BeginAs<TweenAttr2>(go, std::move(fnAttr), duration, from, to);
}

// Start() isn't called for a tweener that comes from a template.
void TweenNumber::OnCreated() { count = to - from; }

void TweenNumber::Start(SetAttr callback, float startValue, float endValue) {
    from = startValue;
    to = endValue;
    count = to - from;
    fnAttr = std::move(callback);
    // Without a duration the end value is passed on at once. The callback and the range must be
    // set by then, since Sample() uses them.
    if (duration > 0) return;
    Sample(1, true);
    SetEnabled(false);
}

void TweenNumber::SetValue(float v) {
    // Stored first, so a callback that reads value() sees the new number.
    mCurValue = v;
    if (fnAttr) engine::RunAndLogFailure(GetType().Name(), [&] { fnAttr(v); });
}

// From 10 to 2, `count` is -8, and a factor of 0.25 gives 8.
void TweenNumber::OnUpdate(float factor, bool) { SetValue(from + count * factor); }

}  // namespace QEND
