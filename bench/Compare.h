// How much slower one thing is than another, measured in the same run:
//
//     EXPECT_LE(Ratio("an event with 10 listeners", [&] { tenFunctions(); }, [&] { events.TriggerEvent(7); }), 3);
//     EXPECT_EQ(Allocations([&] { events.TriggerEvent(7); }), 0);
#pragma once

#include <benchmark/benchmark.h>
#include <gtest/gtest.h>

#include <ctime>
#include <functional>
#include <string>
#include <vector>

// Prints both times and their ratio. Each side is taken many times in turns and counts with its best time, so that
// other work on the machine hardly matters.
double Ratio(const std::string& name, const std::function<void()>& plain, const std::function<void()>& measured);

// Memory that the call asks for, after it ran a few times.
int64_t Allocations(const std::function<void()>& call);
// How often this thread has asked for memory.
int64_t AllocationsSoFar();

// Milliseconds of work so far: of this thread with CLOCK_THREAD_CPUTIME_ID, of all with CLOCK_PROCESS_CPUTIME_ID.
double WorkedSoFar(clockid_t clock);

// What the frames of a game cost this thread, in milliseconds of work. The middle one tells how fast the game is, the
// others whether it stutters.
class FrameCosts {
public:
    void Measure(const std::function<void()>& frame);
    // Prints all three.
    struct Summary {
        double middle, oneOfAHundred, worst;
    };
    Summary Tell(const std::string& name);

private:
    std::vector<double> costs_;
};
