#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace Core {

/// A lock that its holder may enter again, with a condition to wait for. It is for locks that are held while
/// others are called, who may come back; where nobody does, std::mutex is enough.
///
/// Waiting gives back one level only: nobody waits while holding the lock twice.
class CriticalSection {
public:
    void Enter() { mutex_.lock(); }
    void Leave() { mutex_.unlock(); }

    /// Call these with the lock held; waiting may also end without a reason, so test the condition again.
    void Wait() { condition_.wait(mutex_); }
    /// False when the time is up.
    bool Wait(uint32_t milliseconds) {
        return condition_.wait_for(mutex_, std::chrono::milliseconds(milliseconds)) ==
               std::cv_status::no_timeout;
    }
    void WakeAll() { condition_.notify_all(); }

private:
    std::recursive_mutex mutex_;
    std::condition_variable_any condition_;
};

/// Holds a critical section as long as it lives.
class CriticalSectionGuard {
public:
    explicit CriticalSectionGuard(CriticalSection& section) : section_(section) { section_.Enter(); }
    CriticalSectionGuard(const CriticalSectionGuard&) = delete;
    CriticalSectionGuard& operator=(const CriticalSectionGuard&) = delete;
    ~CriticalSectionGuard() { section_.Leave(); }

private:
    CriticalSection& section_;
};

} // namespace Core
