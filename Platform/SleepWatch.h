#pragma once

#include <cstdint>

namespace Platform {

/// Notices when the computer has slept.
class SleepWatch {
public:
    SleepWatch() { HasSlept(); }

    /// Since the last time that somebody asked, or else since the beginning.
    bool HasSlept();

private:
    int64_t timeAsleep_ = 0; ///< in nanoseconds, when it was last asked
};

} // namespace Platform
