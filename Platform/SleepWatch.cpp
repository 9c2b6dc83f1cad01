#include "Platform/SleepWatch.h"

#include "Platform/Clock.h"

#include <ctime>
#include <utility>

namespace Platform {

namespace {

constexpr int64_t Second = 1'000'000'000;

/// Since the computer was switched on. Our clock stands still meanwhile, and this one goes on.
int64_t GetTimeAsleep() {
    const uint64_t awake = Nanoseconds();
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec * Second + now.tv_nsec - static_cast<int64_t>(awake);
}

} // namespace

/// Between the two clocks, the program may have had to wait.
bool SleepWatch::HasSlept() {
    const int64_t timeAsleep = GetTimeAsleep();
    return timeAsleep - std::exchange(timeAsleep_, timeAsleep) > Second;
}

} // namespace Platform
