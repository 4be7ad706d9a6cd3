// A number on its way to a target in game time, told to whoever started it, on an object of its own that goes at the
// end:
//
//     TweenFloat::Begin(0.5f, 0, 100, showGold, done);
//
// or on an object that is there already. Many may run on one object. Only scripts start them.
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

    // Without time, or where both values are the same, both tell the target at once and give none.
    static SceneObject* Begin(float duration, float fromValue, float toValue, ChangeValueDelegate changeValueDelegate,
                              FinishCallBackDelegate finishCallBack = nullptr, bool destroyObjWhenFinish = true);
    static TweenFloat* Begin(SceneObject& obj, float duration, float fromValue, float toValue,
                             ChangeValueDelegate changeValueDelegate, FinishCallBackDelegate finishCallBack = nullptr,
                             bool destroyObjWhenFinish = true);
    // Starts this one anew.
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
    float m_fromValue = 0, m_toValue = 0;  // the first one moves
    float m_addNumber = 0;                 // a second
    int32_t m_begun = 0;                   // times
    ChangeValueDelegate m_ChangeValueDelegate;
    FinishCallBackDelegate m_FinishCallBack;
    bool DestroyObjWhenFinish = true;  // else this component alone goes
};

}  // namespace QEND
