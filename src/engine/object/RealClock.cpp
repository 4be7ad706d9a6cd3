/*
 * Adds a shared offset to the steady device clock; the first StoppedClock moves the device's
 * reading into that offset, and the last one takes the reading of its own end out again.
 */
#include "engine/object/RealClock.h"

#include <atomic>
#include <chrono>

namespace engine {
namespace {

std::atomic<double> skipped = 0;
std::atomic<int> stopped = 0;

double OfDevice() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}  // namespace

double RealClock() { return (stopped ? 0 : OfDevice()) + skipped; }

void SkipRealTime(double seconds) { skipped += seconds; }

StoppedClock::StoppedClock() {
    if (stopped++ == 0) skipped += OfDevice();
}
StoppedClock::~StoppedClock() {
    if (--stopped == 0) skipped -= OfDevice();
}

}  // namespace engine
