// The device's clock, which games read by Runtime::RealTime. Tests, whose frames stand for more time than they take,
// set it ahead or stop it.
#pragma once

namespace engine {

// In seconds from any time on, and for any thread.
double RealClock();

// Sets it ahead for all games.
void SkipRealTime(double seconds);

// While there is one, the clock moves by SkipRealTime alone: what comes of a test doesn't depend on how busy the
// machine is.
class StoppedClock {
public:
    StoppedClock();
    StoppedClock(const StoppedClock&) = delete;
    ~StoppedClock();
};

}  // namespace engine
