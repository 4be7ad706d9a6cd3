#include "engine/object/RealSeconds.h"

#include <atomic>
#include <chrono>

namespace engine {
namespace {

std::atomic<double> skipped = 0;
std::atomic<int> stopped = 0;

double DeviceSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace

double RealSeconds() { return (stopped ? 0 : DeviceSeconds()) + skipped; }

void SkipRealTime(double seconds) { skipped += seconds; }

StoppedClock::StoppedClock() {
    if (stopped++ == 0) skipped += DeviceSeconds();
}
StoppedClock::~StoppedClock() {
    if (--stopped == 0) skipped -= DeviceSeconds();
}

}  // namespace engine
