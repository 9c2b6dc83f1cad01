/*
 * Runs a subclass's work on its own thread, with a handshake at either end. Start waits on a
 * promise for the result of Initialise, and Join waits until the thread has cleared running_.
 * RunAtFixedRate paces a loop on the calling thread.
 */
#include "Core/Thread.h"

#include "Core/MainThread.h"
#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <algorithm>
#include <future>
#include <system_error>

namespace Core {

namespace {

/// The system wakes a thread up to so much late. The rest of a wait is spent yielding.
constexpr uint64_t WakeUpDelay = 200'000;

void WaitUntil(uint64_t nanoseconds) {
    // Added on this side, because the subtraction would wrap around for a time smaller than the
    // delay.
    if (Platform::Nanoseconds() + WakeUpDelay < nanoseconds)
        Platform::SleepUntil(nanoseconds - WakeUpDelay);
    while (Platform::Nanoseconds() < nanoseconds)
        Platform::YieldProcessor();
}

} // namespace

bool Thread::Start() {
    std::promise<bool> initialised;
    std::future<bool> result = initialised.get_future();
    running_ = true;
    try {
        thread_ = std::thread([this, initialised = std::move(initialised)]() mutable {
            if (!name_.IsNullOrEmpty())
                Platform::SetThreadName(name_.ToStdString());
            const bool ready = Initialise();
            initialised.set_value(ready);
            if (ready)
                Run();
            const std::lock_guard lock(mutex_);
            running_ = false;
            ended_.notify_all();
        });
    } catch (const std::system_error&) {
        return false;
    }
    if (result.get())
        return true;
    Join();
    return false;
}

void Thread::Join() {
    // Also the way out when no thread could be created: running_ is still true then, and nobody
    // would clear it.
    if (!thread_.joinable())
        return;
    std::unique_lock lock(mutex_);
    // Joining at once would block the main thread without serving others.
    WaitServing(ended_, lock, [this] { return !running_; });
    lock.unlock();
    thread_.join();
}

void RunAtFixedRate(uint32_t callsPerSecond, std::function<bool()> function) {
    // Zero counts as one call a second, so nothing divides by zero; 60 gives 16'666'666 ns.
    const uint64_t period = 1'000'000'000 / std::max(callsPerSecond, 1u);
    for (uint64_t begin = Platform::Nanoseconds(); function(); begin = Platform::Nanoseconds())
        WaitUntil(begin + period);
}

} // namespace Core
