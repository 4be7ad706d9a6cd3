/*
 * Moves a tweener on by the clock's step in each frame and passes the eased progress to OnUpdate
 * of the derived class. The delay is used up first, then cycleProgress_ grows by the share of the
 * duration that has passed. The style decides whether it stops at 1 or wraps around.
 */
#include "engine/tween/Tweener.h"

#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

void Tweener::Describe(Type<Tweener>& type) {
    type.Base<Component>()
        .Fields<&Tweener::duration, &Tweener::delay, &Tweener::style, &Tweener::ignoresTimeScale, &Tweener::easing>()
        .ScriptOnlyFields<&Tweener::finished>()
        .Property("factor", &Tweener::Progress)
        .Methods<&Tweener::Sample, &Tweener::SetStartToCurrentValue, &Tweener::SetEndToCurrentValue>();
}

// Leaves ignoresTimeScale as it was, unlike the other settings.
void Tweener::Restart(float seconds) {
    duration = seconds;
    delay = 0;
    style = Style::Once;
    easing = nullptr;
    finished.clear();
    cycleProgress_ = delayPassed_ = 0;
    SetEnabled(true);
}

void Tweener::Sample(float progress, bool isFinished) {
    progress = Clamp(progress, 0, 1);
    // Clamped before the easing only, so a curve can still overshoot.
    OnUpdate(easing ? easing->Evaluate(progress) : progress, isFinished);
}

void Tweener::OnFrame() {
    const Clock& clock = Runtime::Current().Time();
    auto step = float(ignoresTimeScale ? clock.unscaledStep : clock.step);
    if (delayPassed_ < delay) {
        delayPassed_ += step;
        if (delayPassed_ < delay) return;
        // Only the time beyond the delay counts: with a delay of 0.5, going from 0.48 to 0.52
        // leaves 0.02.
        step = delayPassed_ - delay;
    }
    cycleProgress_ += duration > 0 ? step / duration : 1;
    bool isFinished = style == Style::Once && cycleProgress_ >= 1;
    if (isFinished) {
        cycleProgress_ = 1;
        // Comes before the callbacks, so that one that begins the tweener anew leaves it enabled.
        SetEnabled(false);
    } else if (style != Style::Once) {
        // A cycle there and back is 2 long: 1.3 is shown as 0.7, and 2.1 wraps to 0.1.
        cycleProgress_ = std::fmod(cycleProgress_, style == Style::PingPong ? 2.0f : 1.0f);
    }
    Sample(Progress(), isFinished);
    if (!isFinished) return;
    // A callback may begin this tweener anew, which clears the list.
    auto callbacks = finished;
    for (const auto& call : callbacks) RunAndLogFailure(GetType().Name(), [&] { call(); });
}

}  // namespace engine
