/*
 * Turns the platform's local time into a calendar date, orders such dates and writes them. Now and
 * FromFileTime both go through FromPlatform, so they fill the same fields.
 */
#include "Core/Types/DateTime.h"

#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"

#include <tuple>

namespace Core::Types {

namespace {

DateTime FromPlatform(const Platform::DateTime& now) {
    DateTime result;
    result.year = static_cast<uint16_t>(now.year);
    result.month = static_cast<uint16_t>(now.month);
    result.dayOfWeek = static_cast<uint16_t>(now.weekday);
    result.day = static_cast<uint16_t>(now.day);
    result.hour = static_cast<uint16_t>(now.hour);
    result.minute = static_cast<uint16_t>(now.minute);
    result.second = static_cast<uint16_t>(now.second);
    result.milliseconds = static_cast<uint16_t>(now.millisecond);
    return result;
}

} // namespace

DateTime DateTime::Now() {
    return FromPlatform(Platform::LocalTime());
}

DateTime DateTime::FromFileTime(int64_t time) {
    // The platform counts from 1970 in the same steps of 100 ns, so just the start moves:
    // UnixEpoch + 10,000,000 is one second after it.
    return FromPlatform(Platform::LocalTime(time - UnixEpoch));
}

int DateTime::Compare(const DateTime& other) const {
    // The tuples hold references and compare from the year down, so a later year wins whatever the
    // month.
    const auto order = [](const DateTime& time) {
        return std::tie(time.year, time.month, time.day, time.hour, time.minute, time.second,
                        time.milliseconds);
    };
    return order(*this) < order(other) ? -1 : order(other) < order(*this) ? 1 : 0;
}

String DateTime::ToString() const {
    return StringFormatter(U"{0}-{1}-{2}")
        .AppendNumber(year, 4)
        .AppendNumber(month, 2)
        .AppendNumber(day, 2)
        .ToString();
}

String DateTime::ToTimestampString() const {
    // The date fills the first place as a finished text.
    return StringFormatter(U"{0} {1}:{2}:{3}")
        .AppendArgument(ToString())
        .AppendNumber(hour, 2)
        .AppendNumber(minute, 2)
        .AppendNumber(second, 2)
        .ToString();
}

} // namespace Core::Types
