#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace Core::Concurrency {

/// A lock with a shared side for readers and an exclusive side for writers. Waiting writers hold back new
/// readers.
///
/// The exclusive side may be taken again by the thread that has it. The shared side may not: a thread that
/// asks for it while it has the exclusive one, or asks twice while a writer waits, waits for itself for ever.
class SharedMutex {
public:
    void LockExclusive();
    void UnlockExclusive();
    void LockShared();
    void UnlockShared();

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    uint32_t sharedHolders_ = 0;
    uint32_t owner_ = 0; ///< Thread that has the exclusive side, or 0.
    uint32_t recursion_ = 0;
    uint32_t waitingWriters_ = 0;
};

/// Has the exclusive side for as long as it lives.
class ExclusiveGuard {
public:
    explicit ExclusiveGuard(SharedMutex& mutex) : mutex_(mutex) { mutex_.LockExclusive(); }
    ~ExclusiveGuard() { mutex_.UnlockExclusive(); }
    ExclusiveGuard(const ExclusiveGuard&) = delete;
    ExclusiveGuard& operator=(const ExclusiveGuard&) = delete;

private:
    SharedMutex& mutex_;
};

/// Has the shared side for as long as it lives.
class SharedGuard {
public:
    explicit SharedGuard(SharedMutex& mutex) : mutex_(mutex) { mutex_.LockShared(); }
    ~SharedGuard() { mutex_.UnlockShared(); }
    SharedGuard(const SharedGuard&) = delete;
    SharedGuard& operator=(const SharedGuard&) = delete;

private:
    SharedMutex& mutex_;
};

} // namespace Core::Concurrency
