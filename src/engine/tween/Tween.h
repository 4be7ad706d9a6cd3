// One value on its way to a target. `Tweens` starts them:
//
//     Tweens::LocalPosition(panel, {0, 0, 0}, 0.3f)->Delay(0.1f).Ease(Easing::QuadraticIn).OnEnd(done);
//
// A tween belongs to an object and ends with it.
#pragma once

#include "engine/math/Curve.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/Easing.h"
#include "engine/type/Callback.h"

namespace engine {

class Tween : public Record {
public:
    static void Describe(Type<Tween>& type);

    // Changes the value: 0 = where it was at the start, 1 = the target; curves may lead beyond.
    using Setter = std::function<void(float share)>;
    Tween(SceneObject& object, float seconds, Setter set);

    Tween& Delay(float seconds);
    Tween& Ease(Easing easing);
    Tween& Ease(Ptr<Curve> curve);  // over 0 to 1
    // As often as told, -1 without end; back and forth counts as two.
    Tween& Loops(int32_t count, bool backAndForth = false);
    // Goes on when the game's time stands still.
    Tween& IgnoreTimeScale();
    Tween& OnStep(Callback<void()> call);
    // When the target is reached, but not when the tween is cancelled. At once if that is past already.
    Tween& OnEnd(Callback<void()> call);

    bool Running() const { return running_; }
    // Jumps to the target and calls the end callback.
    void Finish();
    void Cancel();

private:
    friend class Tweens;

    double Now() const;
    void Begin();
    void Step();
    bool Set(float share);  // false when what it changes is gone
    // After the end, so that whoever keeps the tween does not keep what its calls hold. Not from within those calls.
    void DropCalls();

    Ref<SceneObject> object_;
    float seconds_;
    Setter set_;
    float delay_ = 0;
    Easing easing_ = Easing::QuadraticOut;
    Ptr<Curve> curve_;
    int32_t loops_ = 1;
    bool backAndForth_ = false;
    bool ignoresTimeScale_ = false;
    Callback<void()> onStep_, onEnd_;
    std::function<void()> next_;  // the rest of a sequence
    double startedAt_ = 0;
    bool running_ = false;
    bool reached_ = false;
};

}  // namespace engine
