/*
 * Times callables against each other and counts the heap requests they make. The plain global
 * operator new is replaced for the whole program and bumps a counter of the calling thread;
 * CountAllocations compares that counter before and after one call. MeasureRatio picks a batch
 * size for each side, then times the two in turns. FrameCosts gathers processor times of single
 * calls and sorts them for its summary.
 */
#include "Compare.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <new>

namespace {

// Counts per thread, so it needs no lock, and requests from other threads or straight to malloc do
// not show up.
thread_local int64_t allocations = 0;

double Seconds(const std::function<void()>& call, int64_t times) {
    auto start = std::chrono::steady_clock::now();
    for (int64_t i = 0; i < times; ++i) call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Returns how many calls take at least a millisecond.
int64_t FindCallCount(const std::function<void()>& call) {
    // Doubles until a batch is long enough for the clock: a call of 300 ns ends at 4096 calls, as
    // 2048 take only 0.61 ms.
    int64_t times = 1;
    while (Seconds(call, times) < 0.001) times *= 2;
    return times;
}

}  // namespace

void* operator new(size_t size) {
    ++allocations;
    // malloc(0) may return null, which would look like a lack of memory here, so at least one byte
    // is requested.
    if (void* memory = std::malloc(std::max<size_t>(size, 1))) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

double MeasureRatio(const std::string& name, const std::function<void()>& plain,
                    const std::function<void()>& measured) {
    int64_t plainTimes = FindCallCount(plain), measuredTimes = FindCallCount(measured);
    double plainBest = std::numeric_limits<double>::max(), measuredBest = plainBest;
    for (int round = 0; round < 100; ++round) {
        plainBest = std::min(plainBest, Seconds(plain, plainTimes) / static_cast<double>(plainTimes));
        measuredBest = std::min(measuredBest, Seconds(measured, measuredTimes) / static_cast<double>(measuredTimes));
    }
    double ratio = measuredBest / plainBest;
    std::printf("%s: %.1f ns against %.1f ns, ratio %.2f\n", name.c_str(), measuredBest * 1e9, plainBest * 1e9, ratio);
    return ratio;
}

int64_t CountAllocations(const std::function<void()>& call) {
    // Lets buffers and caches grow to their lasting size first; only the 101st call is counted.
    for (int i = 0; i < 100; ++i) call();
    int64_t before = allocations;
    call();
    return allocations - before;
}

int64_t AllocationsSoFar() { return allocations; }

double CpuMillisecondsSoFar(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

void FrameCosts::Measure(const std::function<void()>& frame) {
    const double before = CpuMillisecondsSoFar(CLOCK_THREAD_CPUTIME_ID);
    frame();
    costs_.push_back(CpuMillisecondsSoFar(CLOCK_THREAD_CPUTIME_ID) - before);
}

FrameCosts::Summary FrameCosts::PrintSummary(const std::string& name) {
    // Sorts in place and keeps the values, so a later summary covers earlier frames too.
    std::ranges::sort(costs_);
    auto share = [&](double part) {
        // Rounds the index down: of 500 values, 0.99 picks index 494 and leaves five above it. At
        // least one frame must have been measured.
        return costs_[static_cast<size_t>(static_cast<double>(costs_.size() - 1) * part)];
    };
    Summary summary{share(0.5), share(0.99), costs_.back()};
    std::printf("%s: %.2f ms in the middle, %.2f in one of 100, %.2f at worst\n", name.c_str(), summary.median,
                summary.percentile99, summary.worst);
    return summary;
}
