/*
 * Changes a number at a constant speed, reports it each frame and removes itself at the target.
 * Both Begin functions let FinishIfInstant() deal with the cases that need no frames, then add a
 * component and fill it through BeginTweenFloat(). From there OnFrame() drives SetValueCallback()
 * and at last FinishAndCallback(). Callbacks may destroy the tween or start it again, so the code
 * checks for that after calling them.
 */
#include "ui/TweenFloat.h"

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Calls a callback, unless its object is gone. If it fails, the tween goes on.
template <class F, class... A>
void InvokeCallback(const F& callback, A... arguments) {
    if (callback && !callback.IsTargetGone()) engine::RunAndLogFailure("TweenFloat", [&] { callback(arguments...); });
}

// Returns whether there is nothing to animate. Then the callbacks have got the target already.
bool FinishIfInstant(float duration, float from, float to, const TweenFloat::ChangeValueDelegate& change,
                     const TweenFloat::FinishCallBackDelegate& finish) {
    if (duration > 0 && from != to) return false;
    // The target comes before the finish, the same order as at the end of OnFrame().
    InvokeCallback(change, to);
    InvokeCallback(finish);
    return true;
}

}  // namespace

void TweenFloat::Describe(engine::Type<TweenFloat>& type) {
    using Self = TweenFloat;
    using Change = ChangeValueDelegate;
    using Finish = FinishCallBackDelegate;
    // Begin has two overloads, so the template arguments spell out the signature of each.
    // Defaults() repeats the default arguments, which a function pointer doesn't carry.
    type.Base<engine::Component>()
        .Static<SceneObject*, float, float, float, Change, Finish, bool>("Begin", &Self::Begin)
        .Defaults(Finish(), true)
        .Static<TweenFloat*, SceneObject&, float, float, float, Change, Finish, bool>("Begin", &Self::Begin)
        .Defaults(Finish(), true)
        .Methods<&Self::BeginTweenFloat>()
        .Defaults(Finish(), true)
        .Properties<&Self::m_CurrentValue>()
        .Methods<&Self::SetValueCallback, &Self::FinishAndCallback, &Self::PauseTweenFloat, &Self::ContinueTweenFloat>()
        .ScriptOnlyFields<&Self::IsAdd, &Self::m_fromValue, &Self::m_toValue, &Self::m_addNumber,
                          &Self::m_ChangeValueDelegate, &Self::m_FinishCallBack, &Self::DestroyObjWhenFinish>();
}

engine::SceneObject* TweenFloat::Begin(float duration, float fromValue, float toValue,
                                       ChangeValueDelegate changeValueDelegate, FinishCallBackDelegate finishCallBack,
                                       bool destroyObjWhenFinish) {
    if (FinishIfInstant(duration, fromValue, toValue, changeValueDelegate, finishCallBack)) return nullptr;
    SceneObject* object = engine::Runtime::Current().Create("TweenFloat");
    // With destroyObjWhenFinish false, just the component goes at the end, and the object created
    // here stays.
    object->AddComponent<TweenFloat>()->BeginTweenFloat(duration, fromValue, toValue, std::move(changeValueDelegate),
                                                        std::move(finishCallBack), destroyObjWhenFinish);
    return object;
}

TweenFloat* TweenFloat::Begin(SceneObject& obj, float duration, float fromValue, float toValue,
                              ChangeValueDelegate changeValueDelegate, FinishCallBackDelegate finishCallBack,
                              bool destroyObjWhenFinish) {
    if (FinishIfInstant(duration, fromValue, toValue, changeValueDelegate, finishCallBack)) return nullptr;
    // Adds a new component even if the object has one, so tweens run side by side. By default the
    // end destroys `obj` itself; pass false for destroyObjWhenFinish to keep it.
    auto* tween = obj.AddComponent<TweenFloat>();
    tween->BeginTweenFloat(duration, fromValue, toValue, std::move(changeValueDelegate), std::move(finishCallBack),
                           destroyObjWhenFinish);
    return tween;
}

void TweenFloat::BeginTweenFloat(float duration, float fromValue, float toValue,
                                 ChangeValueDelegate changeValueDelegate, FinishCallBackDelegate finishCallBack,
                                 bool destroyObjWhenFinish) {
    // Lets FinishAndCallback() notice a restart from within the finish callback.
    ++m_startCount;
    // Without a duration the tween starts on its target at speed 0, which avoids a division by
    // zero and makes the next OnFrame() finish it.
    m_fromValue = duration > 0 ? fromValue : toValue;
    m_toValue = toValue;
    // From 0 to 100 in 0.5 seconds is 200 a second, so a frame of 0.02 seconds adds 4.
    m_addNumber = duration > 0 ? (toValue - fromValue) / duration : 0;
    IsAdd = fromValue < toValue;
    m_ChangeValueDelegate = std::move(changeValueDelegate);
    m_FinishCallBack = std::move(finishCallBack);
    DestroyObjWhenFinish = destroyObjWhenFinish;
}

void TweenFloat::OnFrame() {
    m_fromValue += m_addNumber * FrameTime();
    SetValueCallback(m_fromValue);
    // The change callback may have destroyed the tween, and then no finish is reported. IsAdd
    // picks the comparison for a rising or a falling number.
    if (WillBeDestroyed() || (IsAdd ? m_fromValue < m_toValue : m_fromValue > m_toValue)) return;
    // A step can pass the target, as from 98 to 102 with a target of 100, so the exact target is
    // reported last.
    m_fromValue = m_toValue;
    SetValueCallback(m_toValue);
    FinishAndCallback();
}

void TweenFloat::SetValueCallback(float value) { InvokeCallback(m_ChangeValueDelegate, value); }

// A script can call this to end the tween early; the target isn't passed on then.
void TweenFloat::FinishAndCallback() {
    const engine::Ref<TweenFloat> self(this);
    const int32_t startCountBefore = m_startCount;
    // Calls a copy, because a restart from the callback overwrites m_FinishCallBack while it is
    // still running.
    InvokeCallback(FinishCallBackDelegate(m_FinishCallBack));
    if (!self || m_startCount != startCountBefore) return;  // the callback has started it anew
    if (DestroyObjWhenFinish)
        engine::Runtime::Current().Destroy(&Owner());
    else
        engine::Runtime::Current().Destroy(this);
}

}  // namespace QEND
