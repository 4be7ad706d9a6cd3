// Changes a number over game time and passes each value to a callback. It runs on an object of its own, which is
// destroyed at the end, or on an object that is there already. Many may run on one object. Only scripts start them:
//
//     TweenFloat::Begin(0.5f, 0, 100, showGold, done);
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/type/Callback.h"

namespace QEND {

class TweenFloat : public engine::Component {
public:
    using ChangeValueDelegate = engine::Callback<void(float number)>;
    using FinishCallBackDelegate = engine::Callback<void()>;
    using SceneObject = engine::SceneObject;

    static void Describe(engine::Type<TweenFloat>& type);

    // If `duration` is 0 or both values are the same, both functions pass on the target at once, and return null.
    static SceneObject* Begin(float duration, float fromValue, float toValue, ChangeValueDelegate changeValueDelegate,
                              FinishCallBackDelegate finishCallBack = nullptr, bool destroyObjWhenFinish = true);
    static TweenFloat* Begin(SceneObject& obj, float duration, float fromValue, float toValue,
                             ChangeValueDelegate changeValueDelegate, FinishCallBackDelegate finishCallBack = nullptr,
                             bool destroyObjWhenFinish = true);
    // Starts this tween anew.
    void BeginTweenFloat(float duration, float fromValue, float toValue, ChangeValueDelegate changeValueDelegate,
                         FinishCallBackDelegate finishCallBack = nullptr, bool destroyObjWhenFinish = true);

    float m_CurrentValue() const { return m_fromValue; }
    void SetValueCallback(float value);
    void FinishAndCallback();
    void PauseTweenFloat() { SetEnabled(false); }
    void ContinueTweenFloat() { SetEnabled(true); }

    void OnFrame() override;

private:
    bool IsAdd = true;
    float m_fromValue = 0, m_toValue = 0;  // m_fromValue is also the present value
    float m_addNumber = 0;                 // change in a second
    int32_t m_startCount = 0;              // how often it was started
    ChangeValueDelegate m_ChangeValueDelegate;
    FinishCallBackDelegate m_FinishCallBack;
    bool DestroyObjWhenFinish = true;  // false: only this component is destroyed
};

}  // namespace QEND
