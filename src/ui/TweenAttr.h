// Tweeners that change a number over time and pass each value to a callback:
//
//     TweenAttr::Begin(camera, {this, &CameraFollow::SetHeight}, 3, 10, 2);
//
// There are two of them, so that two numbers can change at the same time on one object. Only scripts and templates use
// them.
#pragma once

#include "engine/tween/Tweener.h"

namespace QEND {

class TweenNumber : public engine::Tweener {
public:
    using SetAttr = engine::Callback<void(float attr)>;
    static void Describe(engine::Type<TweenNumber>& type);

    float from = 0, to = 100;
    float count = 0;  // `to` minus `from` at the start
    SetAttr fnAttr;

    float value() const { return mCurValue; }
    void SetValue(float v);

    void OnCreated() override;
    void OnUpdate(float factor, bool isFinished) override;
    void SetStartToCurrentValue() override { from = mCurValue; }
    void SetEndToCurrentValue() override { to = mCurValue; }

protected:
    template <class T>
    static T* BeginAs(engine::SceneObject& go, SetAttr fnAttr, float duration, float from, float to) {
        T* tweener = Tweener::Begin<T>(go, duration);
        tweener->Start(std::move(fnAttr), from, to);
        return tweener;
    }

private:
    void Start(SetAttr callback, float startValue, float endValue);

    float mCurValue = 0;
};

class TweenAttr : public TweenNumber {
public:
    static void Describe(engine::Type<TweenAttr>& type);
    static TweenAttr* Begin(engine::SceneObject& go, SetAttr fnAttr, float duration, float from, float to);
};

class TweenAttr2 : public TweenNumber {
public:
    static void Describe(engine::Type<TweenAttr2>& type);
    static TweenAttr2* Begin(engine::SceneObject& go, SetAttr fnAttr, float duration, float from, float to);
};

}  // namespace QEND
