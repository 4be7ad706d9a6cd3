/*
 * Sums the steady device clock and a shared offset, which alone counts while a StoppedClock
 * exists.
 */
#include "engine/object/RealSeconds.h"

#include <atomic>
#include <chrono>

namespace engine {
namespace {

std::atomic<double> offsetSeconds = 0;
std::atomic<int> stoppedClockCount = 0;

double DeviceSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace

double RealSeconds() { return (stoppedClockCount ? 0 : DeviceSeconds()) + offsetSeconds; }

void SkipRealTime(double seconds) { offsetSeconds += seconds; }

StoppedClock::StoppedClock() {
    if (stoppedClockCount++ == 0) offsetSeconds += DeviceSeconds();
}
StoppedClock::~StoppedClock() {
    // Stopped at 105 and resumed at device time 130, the offset becomes -25, so the clock goes on
    // from 105.
    if (--stoppedClockCount == 0) offsetSeconds -= DeviceSeconds();
}

}  // namespace engine
