// Measures in one run how much slower one thing is than another:
//
//     EXPECT_LE(MeasureRatio("event", [&] { tenFunctions(); }, [&] { events.TriggerEvent(7); }), 3);
//     EXPECT_EQ(CountAllocations([&] { events.TriggerEvent(7); }), 0);
#pragma once

#include <benchmark/benchmark.h>
#include <gtest/gtest.h>

#include <ctime>
#include <functional>
#include <string>
#include <vector>

// Returns how many times as long `measured` takes as `plain`, and prints both times. Each side runs many times in turns
// and counts with its best time, so that other work on the machine hardly matters.
double MeasureRatio(const std::string& name, const std::function<void()>& plain, const std::function<void()>& measured);

// Returns how often the call asks for memory, after it has run a few times.
int64_t CountAllocations(const std::function<void()>& call);
// Returns how often this thread has asked for memory so far.
int64_t AllocationsSoFar();

// Returns the processor time so far in milliseconds: of this thread with CLOCK_THREAD_CPUTIME_ID, of all threads with
// CLOCK_PROCESS_CPUTIME_ID.
double CpuMillisecondsSoFar(clockid_t clock);

// Measures the processor time of this thread in each frame of a game, in milliseconds. The middle frame tells how fast
// the game is, the others whether it stutters.
class FrameCosts {
public:
    void Measure(const std::function<void()>& frame);
    // The times of the middle frame, of one that only a hundredth of all exceed, and of the worst. PrintSummary prints
    // them.
    struct Summary {
        double median, percentile99, worst;
    };
    Summary PrintSummary(const std::string& name);

private:
    std::vector<double> costs_;
};
