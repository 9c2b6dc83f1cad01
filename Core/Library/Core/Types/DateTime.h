#pragma once

#include "Core/Types/String.h"

namespace Core::Types {

/// A time of day on a calendar day, where the user is.
struct DateTime {
    static DateTime Now();
    /// From the time of a file: 100 ns since the beginning of 1601.
    static DateTime FromFileTime(int64_t time);
    static constexpr int64_t UnixEpoch = 116444736000000000; ///< the beginning of 1970, as such a time

    /// -1, 0 or 1. The day of the week doesn't count.
    int Compare(const DateTime& other) const;
    /// "2024-03-05"
    String ToString() const;
    /// "2024-03-05 09:04:03"
    String ToTimestampString() const;

    uint16_t year = 0;
    uint16_t month = 0;     ///< 1 to 12
    uint16_t dayOfWeek = 0; ///< 0 is Sunday
    uint16_t day = 0;       ///< 1 to 31
    uint16_t hour = 0;
    uint16_t minute = 0;
    uint16_t second = 0;
    uint16_t milliseconds = 0;
};

} // namespace Core::Types
