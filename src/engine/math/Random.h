// Random numbers for the game, not for secrets. Each thread has a generator of its own, which code and tests may seed.
// Also works with the standard library's shuffles and distributions.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <random>

#include "engine/math/Vector.h"

namespace engine {

class Random {
public:
    using result_type = uint64_t;

    explicit Random(int32_t seed = 0) { Seed(seed); }

    // The generator of the calling thread, seeded by the time of its first use.
    static Random& OfThread();

    // The same seed gives the same numbers again.
    void Seed(int32_t seed) { state_ = static_cast<uint32_t>(seed); }

    // Returns a number from `from` up to, but not including, `to`; `from` if there is nothing between them.
    int32_t Range(int32_t from, int32_t to) {
        return from < to ? std::uniform_int_distribution<int32_t>(from, to - 1)(*this) : from;
    }
    // Returns a number from `from` to `to`; both ends are possible.
    float Range(float from, float to) { return std::lerp(from, to, Value()); }
    // Returns a number from 0 to 1; both are possible.
    float Value() { return float((*this)() >> 40) / 0xFFFFFF; }
    // Returns a number from 0 up to, but not including, 1: for multiplying with a count.
    float Fraction() { return float((*this)() >> 40) / 0x1000000; }
    // Returns a point within the ball with radius 1. All places in it are equally likely.
    Vec3 PointInUnitSphere();

    static constexpr uint64_t min() { return 0; }
    static constexpr uint64_t max() { return std::numeric_limits<uint64_t>::max(); }
    // A counter that grows in large odd steps. Its bits are mixed until neighbours have nothing in common (SplitMix64).
    uint64_t operator()() {
        uint64_t bits = state_ += 0x9E3779B97F4A7C15;
        bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
        return bits ^ bits >> 31;
    }

private:
    uint64_t state_;
};

}  // namespace engine
