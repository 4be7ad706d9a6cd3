/*
 * Converts between ticks since the year 1, Unix time and calendar fields. Local times are
 * universal times shifted by the device's offset at that moment. The shift isn't stored in the
 * value, so the way back to Unix time leaves it to the C library to work out the offset from the
 * date. The calendar fields are computed from the ticks at each call.
 */
#include "engine/time/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace engine {
namespace {

constexpr int64_t ticksPerDay = 86'400 * DateTime::ticksPerSecond;

std::chrono::year_month_day DateOf(int64_t ticks) {
    // Taking off the time of day first makes the division exact, also before 1970. Noon on
    // 1969-12-31 gives -1 day; dividing the half day directly would round to 0 and yield
    // 1970-01-01.
    int64_t days = (ticks - ticks % ticksPerDay - DateTime::unixEpochTicks) / ticksPerDay;
    return std::chrono::sys_days(std::chrono::days(days));
}

int64_t UtcOffsetSeconds(std::time_t moment) {
    std::tm local{};
    localtime_r(&moment, &local);
    // Seconds east of universal time, with daylight saving included if it applies at that moment.
    return local.tm_gmtoff;
}

}  // namespace

void DateTime::Describe(Type<DateTime>& type) {
    type.Fields<&DateTime::ticks>()
        .Properties<&DateTime::Year, &DateTime::Month, &DateTime::Day, &DateTime::Hour, &DateTime::Minute,
                    &DateTime::Second>()
        .StaticProperties<&DateTime::LocalNow, &DateTime::UniversalNow, &DateTime::UnixMilliseconds,
                          &DateTime::UnixSeconds>()
        .Statics<&DateTime::LocalFromUnix>()
        .Methods<&DateTime::LocalToUnix>();
}

DateTime DateTime::UniversalNow() {
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, ticksPerSecond>>;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return {unixEpochTicks + std::chrono::duration_cast<Ticks>(now).count()};
}

DateTime DateTime::LocalNow() {
    int64_t ticks = UniversalNow().ticks;
    return {ticks + UtcOffsetSeconds((ticks - unixEpochTicks) / ticksPerSecond) * ticksPerSecond};
}

int64_t DateTime::UnixMilliseconds() { return (UniversalNow().ticks - unixEpochTicks) / (ticksPerSecond / 1000); }

DateTime DateTime::LocalFromUnix(int64_t seconds) {
    constexpr int64_t first = -unixEpochTicks / ticksPerSecond, last = 253'402'300'799;  // of the years 1 to 9999
    // Clamping comes before the multiplication, which could overflow for arbitrary seconds.
    seconds = std::clamp(seconds, first, last);
    return {unixEpochTicks + (seconds + UtcOffsetSeconds(seconds)) * ticksPerSecond};
}

int64_t DateTime::LocalToUnix() const {
    std::tm local{};
    // std::tm counts years from 1900 and months from 0, so March 2024 becomes 124 and 2.
    local.tm_year = Year() - 1900;
    local.tm_mon = Month() - 1;
    local.tm_mday = Day();
    local.tm_hour = Hour();
    local.tm_min = Minute();
    local.tm_sec = Second();
    // A negative value lets mktime find out whether daylight saving applies on that date; 0 would
    // force standard time.
    local.tm_isdst = -1;
    return std::mktime(&local);
}

int32_t DateTime::Year() const { return static_cast<int32_t>(DateOf(ticks).year()); }
int32_t DateTime::Month() const { return static_cast<int32_t>(static_cast<unsigned>(DateOf(ticks).month())); }
int32_t DateTime::Day() const { return static_cast<int32_t>(static_cast<unsigned>(DateOf(ticks).day())); }
int32_t DateTime::Hour() const { return static_cast<int32_t>(ticks % ticksPerDay / (3600 * ticksPerSecond)); }
// No need to strip the days first as Hour does: a day has a whole number of hours, so the
// remainder by 60 is the same.
int32_t DateTime::Minute() const { return static_cast<int32_t>(ticks / (60 * ticksPerSecond) % 60); }
int32_t DateTime::Second() const { return static_cast<int32_t>(ticks / ticksPerSecond % 60); }

}  // namespace engine
