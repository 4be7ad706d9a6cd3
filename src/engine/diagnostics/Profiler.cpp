#include "engine/diagnostics/Profiler.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/text/Format.h"

namespace engine {

Profiler::Profiler() {
    Runtime& runtime = Runtime::Current();
    runtime.OnPhase(Phase::Events, -100, [this] { frameStart_ = Runtime::Current().RealTime(); });
    runtime.OnPhase(Phase::Present, 100, [this] {
        if (on && frameStart_ > 0) MeasureFrame();
        LogEachSecond();
    });
}

void Profiler::MeasureFrame() {
    const double milliseconds = (Runtime::Current().RealTime() - frameStart_) * 1000;
    sum_ += milliseconds;
    longest_ = std::max(longest_, milliseconds);
    ++frames_;
}

void Profiler::LogEachSecond() {
    const double time = Runtime::Current().Time().unscaledTime;
    if (time < nextLine_) return;
    if (frames_ > 0)
        log::Info(Format("{0} frames, {1:0.00} ms each, the longest {2:0.00} ms", frames_, sum_ / frames_, longest_));
    nextLine_ = time + 1;
    sum_ = longest_ = 0;
    frames_ = 0;
}

}  // namespace engine
