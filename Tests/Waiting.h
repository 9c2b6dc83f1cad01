#pragma once

#include "Platform/Clock.h"
#include "Platform/Threads.h"
#include "Stopwatch.h"

#include <filesystem>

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

inline size_t CountThreads() {
    const std::filesystem::directory_iterator threads("/proc/self/task");
    return static_cast<size_t>(std::distance(begin(threads), end(threads)));
}

/// What all threads of this process have used so far.
inline double ProcessorSeconds() {
    return GetSeconds(CLOCK_PROCESS_CPUTIME_ID);
}
