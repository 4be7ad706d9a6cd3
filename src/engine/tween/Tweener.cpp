#include "engine/tween/Tweener.h"

#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

void Tweener::Describe(Type<Tweener>& type) {
    type.Base<Component>()
        .Fields<&Tweener::duration, &Tweener::delay, &Tweener::style, &Tweener::ignoresTimeScale, &Tweener::easing>()
        .ScriptOnlyFields<&Tweener::finished>()
        .Property("factor", &Tweener::Factor)
        .Methods<&Tweener::Sample, &Tweener::SetStartToCurrentValue, &Tweener::SetEndToCurrentValue>();
}

void Tweener::Restart(float seconds) {
    duration = seconds;
    delay = 0;
    style = Style::Once;
    easing = nullptr;
    finished.clear();
    progress_ = delayPassed_ = 0;
    SetEnabled(true);
}

void Tweener::Sample(float factor, bool isFinished) {
    factor = Clamp(factor, 0, 1);
    OnUpdate(easing ? easing->Evaluate(factor) : factor, isFinished);
}

void Tweener::OnFrame() {
    const Clock& clock = Runtime::Current().Time();
    auto step = float(ignoresTimeScale ? clock.unscaledStep : clock.step);
    if (delayPassed_ < delay) {
        delayPassed_ += step;
        if (delayPassed_ < delay) return;
        step = delayPassed_ - delay;
    }
    progress_ += duration > 0 ? step / duration : 1;
    bool isFinished = style == Style::Once && progress_ >= 1;
    if (isFinished) {
        progress_ = 1;
        SetEnabled(false);
    } else if (style != Style::Once) {
        progress_ = std::fmod(progress_, style == Style::PingPong ? 2.0f : 1.0f);
    }
    Sample(Factor(), isFinished);
    if (!isFinished) return;
    // A callback may begin this tweener anew, which clears the list.
    auto callbacks = finished;
    for (const auto& call : callbacks) RunAndLogFailure(GetType().Name(), [&] { call(); });
}

}  // namespace engine
