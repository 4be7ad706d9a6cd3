/*
 * Computes from the clock how far a tween has come, eases that share and passes it to the setter.
 * Begin notes the start time, and each Step derives the progress from it anew, so that no rounding
 * errors add up over the frames. Finish and Cancel both clear running_, but only Finish sets the
 * last value, calls the callbacks and starts the rest of a sequence. The callbacks stay in place
 * until ReleaseCallbacks, because a tween may be ended from within one of them.
 */
#include "engine/tween/Tween.h"

#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

void Tween::Describe(Type<Tween>& type) {
    type.Methods<&Tween::Delay>()
        .Method<Tween, Tween&, Easing>("Ease", &Tween::Ease)
        .Method<Tween, Tween&, Ptr<Curve>>("Ease", &Tween::Ease)
        .Methods<&Tween::Loops>()
        .Defaults(false)
        .Methods<&Tween::IgnoreTimeScale, &Tween::OnStep, &Tween::OnEnd>()
        .Property("running", &Tween::Running)
        .Methods<&Tween::Finish, &Tween::Cancel>();
}

Tween::Tween(SceneObject& object, float seconds, Setter set)
    : object_(&object), seconds_(seconds), setter_(std::move(set)) {}

double Tween::Now() const {
    const Clock& clock = Runtime::Current().Time();
    return ignoresTimeScale_ ? clock.unscaledTime : clock.time;
}

Tween& Tween::Delay(float seconds) {
    delay_ = seconds;
    return *this;
}

Tween& Tween::Ease(Easing easing) {
    easing_ = easing;
    return *this;
}

Tween& Tween::Ease(Ptr<Curve> curve) {
    curve_ = std::move(curve);
    return *this;
}

Tween& Tween::Loops(int32_t count, bool backAndForth) {
    loops_ = count;
    backAndForth_ = backAndForth;
    return *this;
}

Tween& Tween::IgnoreTimeScale() {
    ignoresTimeScale_ = true;
    // The two clocks show different times, so the start has to be taken again from the one now in
    // use.
    startedAt_ = Now();
    return *this;
}

Tween& Tween::OnStep(Callback<void()> call) {
    if (running_) onStep_ = std::move(call);
    return *this;
}

// A tween of 0 seconds has ended before its caller can set this callback, hence the call at once.
// After a cancel the callback is dropped.
Tween& Tween::OnEnd(Callback<void()> call) {
    if (running_)
        onEnd_ = std::move(call);
    else if (hasReachedTarget_ && call)
        RunAndLogFailure("tween", [&] { call(); });
    return *this;
}

void Tween::Begin() {
    running_ = true;
    startedAt_ = Now();
    // Written as a negation so that NaN ends the tween as well. Step can therefore divide by
    // seconds_.
    if (!(seconds_ > 0)) Finish();
}

void Tween::Cancel() {
    running_ = false;
    startNext_ = nullptr;
}

void Tween::ReleaseCallbacks() {
    setter_ = nullptr;
    onStep_ = onEnd_ = nullptr;
    startNext_ = nullptr;
}

void Tween::Finish() {
    if (!running_) return;
    if (!object_) return Cancel();
    // Cleared before the callbacks, so that a callback that calls Finish again has no effect.
    running_ = false;
    // Back and forth, an even number of rounds ends at the start: 2 loops end at 0, 3 loops at 1.
    if (!SetProgress(backAndForth_ && loops_ > 0 && loops_ % 2 == 0 ? 0 : 1)) return;
    hasReachedTarget_ = true;
    if (onStep_) RunAndLogFailure("tween", [&] { onStep_(); });
    if (onEnd_) RunAndLogFailure("tween", [&] { onEnd_(); });
    // Comes after the end callback, which can still stop the sequence by calling Cancel.
    if (auto next = std::exchange(startNext_, nullptr)) next();
}

bool Tween::SetProgress(float share) {
    float eased = curve_ ? curve_->Evaluate(share) : ApplyEasing(easing_, share);
    try {
        setter_(eased);
    } catch (const ObjectDestroyed&) {
        Cancel();
        return false;
    } catch (...) {
        log::WriteCurrentException("tween");
    }
    return true;
}

void Tween::Step() {
    if (!object_) return Cancel();
    // With 2 seconds, a delay of 1 and 3.5 seconds since the start, rounds is 1.25: the second
    // round at share 0.25, or 0.75 when it runs backwards.
    double rounds = (Now() - startedAt_ - delay_) / seconds_;
    if (rounds < 0) return;
    // A count of 0 plays once like 1; a negative count doesn't end here.
    if (loops_ >= 0 && rounds >= std::max(loops_, 1)) return Finish();
    double finishedRounds = std::floor(rounds);
    float share = float(rounds - finishedRounds);
    SetProgress(backAndForth_ && std::fmod(finishedRounds, 2) == 1 ? 1 - share : share);
    // The setter may have cancelled or finished the tween, so running_ is checked again.
    if (running_ && onStep_) RunAndLogFailure("tween", [&] { onStep_(); });
}

}  // namespace engine
