#pragma once

#include <algorithm>
#include <ctime>
#include <vector>

/// CLOCK_MONOTONIC is the time. The others tell what one thread, or the whole process, has used of the
/// processors, which is less disturbed by what else the machine does.
inline double GetSeconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

inline double GetMedian(std::vector<double> times) {
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

/// How long something takes that is done again and again, in milliseconds.
class Stopwatch {
public:
    explicit Stopwatch(clockid_t clock) : clock_(clock) {}

    template <typename Function>
    void Measure(Function function) {
        const double start = GetSeconds(clock_);
        function();
        times_.push_back((GetSeconds(clock_) - start) * 1e3);
    }
    double GetMedian() const { return ::GetMedian(times_); }

private:
    const clockid_t clock_;
    std::vector<double> times_;
};
