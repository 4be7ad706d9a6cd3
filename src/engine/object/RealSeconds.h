// The device's clock, which games read by Runtime::RealTime. Tests set it ahead or stop it, as their frames stand for
// more time than they take.
#pragma once

namespace engine {

// Returns seconds, counted from some fixed moment. Any thread may call it.
double RealSeconds();

// Sets the clock ahead, for all games of the process.
void SkipRealTime(double seconds);

// While one exists, the clock moves only by SkipRealTime, so that the result of a test doesn't depend on how busy the
// machine is.
class StoppedClock {
public:
    StoppedClock();
    StoppedClock(const StoppedClock&) = delete;
    ~StoppedClock();
};

}  // namespace engine
