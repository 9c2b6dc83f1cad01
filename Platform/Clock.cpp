#include "Platform/Clock.h"

#include <ctime>

namespace Platform {
namespace {

constexpr int64_t UnitsPerSecond = 10'000'000;

} // namespace

uint64_t Nanoseconds() {
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<uint64_t>(now.tv_sec) * 1'000'000'000 + static_cast<uint64_t>(now.tv_nsec);
}

uint64_t Milliseconds() {
    return Nanoseconds() / 1'000'000;
}

DateTime LocalTime() {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return LocalTime(now.tv_sec * UnitsPerSecond + now.tv_nsec / 100);
}

DateTime LocalTime(int64_t unixTime) {
    const int64_t part = (unixTime % UnitsPerSecond + UnitsPerSecond) % UnitsPerSecond;
    const time_t seconds = (unixTime - part) / UnitsPerSecond;
    tm local{};
    localtime_r(&seconds, &local);
    return {local.tm_year + 1900,
            local.tm_mon + 1,
            local.tm_mday,
            local.tm_hour,
            local.tm_min,
            local.tm_sec,
            static_cast<int>(part / 10'000),
            local.tm_wday};
}

} // namespace Platform
