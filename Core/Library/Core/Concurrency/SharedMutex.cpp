/*
 * Counts holders of both sides under a mutex that is held only while the counts change; waiters
 * test them again when the last holder goes.
 */
#include "Core/Concurrency/SharedMutex.h"

#include "Platform/Threads.h"

namespace Core::Concurrency {

void SharedMutex::LockExclusive() {
    const uint32_t self = Platform::ThreadId();
    std::unique_lock lock(mutex_);
    // Counted before the wait, so that LockShared already holds back new readers while the old
    // ones finish.
    waitingWriters_++;
    changed_.wait(lock, [&] { return sharedHolders_ == 0 && (recursion_ == 0 || owner_ == self); });
    waitingWriters_--;
    recursion_++;
    owner_ = self;
}

void SharedMutex::UnlockExclusive() {
    const std::lock_guard lock(mutex_);
    if (--recursion_ > 0)
        return;
    owner_ = 0;
    changed_.notify_all();
}

void SharedMutex::LockShared() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return recursion_ == 0 && waitingWriters_ == 0; });
    sharedHolders_++;
}

void SharedMutex::UnlockShared() {
    const std::lock_guard lock(mutex_);
    if (--sharedHolders_ == 0)
        changed_.notify_all();
}

} // namespace Core::Concurrency
