#pragma once

#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <ctime>

/// Waits for what other threads do; false when it takes so long that it will not happen any more.
template <typename Condition>
bool HappensSoon(Condition condition) {
    const uint64_t end = Platform::Milliseconds() + 30'000;
    while (!condition()) {
        if (Platform::Milliseconds() > end)
            return false;
        Platform::SleepUntil(Platform::Nanoseconds() + 1'000'000);
    }
    return true;
}

/// What all threads of this process have used so far.
inline double ProcessorSeconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}
