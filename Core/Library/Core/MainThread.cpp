/*
 * Lets the main thread run a service function at intervals while it waits for a condition; other
 * threads just wait.
 */
#include "Core/MainThread.h"

#include "Platform/Threads.h"

#include <atomic>
#include <chrono>

namespace Core {

namespace {

constexpr std::chrono::milliseconds ServicePeriod{5};

std::atomic<void (*)()> service = nullptr;
std::atomic<uint32_t> mainThread = 0;

} // namespace

void SetMainThreadService(void (*serve)()) {
    // Set before the service, so whoever sees the service also knows its thread.
    mainThread = Platform::ThreadId();
    service = serve;
}

void WaitServing(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                 const std::function<bool()>& condition) {
    void (*const serve)() = service;
    if (!serve || Platform::ThreadId() != mainThread) {
        changed.wait(lock, condition);
        return;
    }
    // The condition is tested before each wait, so a notification that comes while serving isn't
    // lost.
    while (!changed.wait_for(lock, ServicePeriod, condition)) {
        lock.unlock();
        serve();
        lock.lock();
    }
}

} // namespace Core
