// A date with its time of day, in ticks of 100 nanoseconds. It has no time zone: "local" in a function's name means
// that of the device.
#pragma once

#include <compare>
#include <cstdint>

#include "engine/type/Type.h"

namespace engine {

struct DateTime {
    static constexpr int64_t ticksPerSecond = 10'000'000;
    static constexpr int64_t unixEpochTicks = 62'135'596'800 * ticksPerSecond;  // 1970-01-01 00:00

    static void Describe(Type<DateTime>& type);

    static DateTime LocalNow();
    static DateTime UniversalNow();
    // Since 1970-01-01 00:00 universal time.
    static int64_t UnixMilliseconds();
    static int64_t UnixSeconds() { return UnixMilliseconds() / 1000; }
    // Returns the local time at that many seconds since 1970-01-01 00:00 universal time, with the offset valid then.
    static DateTime LocalFromUnix(int64_t seconds);
    // Returns the seconds since 1970-01-01 00:00 universal time, for a date in local time.
    int64_t LocalToUnix() const;

    int32_t Year() const;
    int32_t Month() const;
    int32_t Day() const;
    int32_t Hour() const;
    int32_t Minute() const;
    int32_t Second() const;

    auto operator<=>(const DateTime&) const = default;

    int64_t ticks = 0;  // since the year 1
};

// The difference in seconds.
inline double operator-(const DateTime& a, const DateTime& b) {
    return static_cast<double>(a.ticks - b.ticks) / DateTime::ticksPerSecond;
}

}  // namespace engine
