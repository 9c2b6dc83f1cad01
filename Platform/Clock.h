#pragma once

#include <cstdint>

namespace Platform {

/// A steady clock. It says nothing about the time of day.
uint64_t Nanoseconds();
uint64_t Milliseconds();

struct DateTime {
    int year = 0;
    int month = 0; ///< 1 to 12
    int day = 0;   ///< 1 to 31
    int hour = 0;
    int minute = 0;
    int second = 0;
    int millisecond = 0;
    int weekday = 0; ///< 0 is Sunday
};

// The time of day where the user is.

DateTime LocalTime();
DateTime LocalTime(int64_t unixTime); ///< in units of 100 ns

} // namespace Platform
