// Changes one value until it reaches a target. A tween belongs to an object and ends with it. `Tweens` starts tweens.
//
//     Tweens::LocalPosition(panel, {0, 0, 0}, 0.3f)->Delay(0.1f).Ease(Easing::QuadraticIn).OnEnd(done);
#pragma once

#include "engine/math/Curve.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/Easing.h"
#include "engine/type/Callback.h"

namespace engine {

class Tween : public Record {
public:
    static void Describe(Type<Tween>& type);

    // Sets the value: 0 = the value at the start, 1 = the target; curves may lead beyond.
    using Setter = std::function<void(float share)>;
    Tween(SceneObject& object, float seconds, Setter set);

    Tween& Delay(float seconds);
    Tween& Ease(Easing easing);
    Tween& Ease(Ptr<Curve> curve);  // from time 0 to 1
    // Plays the tween `count` times, or forever with -1. With `backAndForth`, every second time it goes from the target
    // back to the start.
    Tween& Loops(int32_t count, bool backAndForth = false);
    // Lets the tween go by real time: it goes on when the game's time stands still.
    Tween& IgnoreTimeScale();
    Tween& OnStep(Callback<void()> call);
    // Called when the target is reached, but not when the tween is cancelled; at once if the target has been reached
    // already. Like OnStep, it replaces the function that was given before.
    Tween& OnEnd(Callback<void()> call);

    bool Running() const { return running_; }
    // Jumps to the end (the target, or the start when the last round leads back there) and calls the step and end
    // callbacks.
    void Finish();
    void Cancel();

private:
    friend class Tweens;

    double Now() const;
    void Begin();
    void Step();
    bool SetProgress(float share);  // returns false when the object that it changes is gone
    // Releases the callbacks after the end, so that whoever keeps the tween doesn't keep the things alive that they
    // hold. Must not be called from within one of them.
    void ReleaseCallbacks();

    Ref<SceneObject> object_;
    float seconds_;
    Setter setter_;
    float delay_ = 0;
    Easing easing_ = Easing::QuadraticOut;
    Ptr<Curve> curve_;
    int32_t loops_ = 1;
    bool backAndForth_ = false;
    bool ignoresTimeScale_ = false;
    Callback<void()> onStep_, onEnd_;
    std::function<void()> startNext_;  // starts the rest of a sequence
    double startedAt_ = 0;
    bool running_ = false;
    bool hasReachedTarget_ = false;
};

}  // namespace engine
