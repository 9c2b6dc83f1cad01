#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>

namespace Core {

/// While the main thread waits for another one, that one may wait for the main thread. So the main thread
/// calls this function every few milliseconds then; it serves what others want of it. Install it on the main
/// thread. Null removes it.
void SetMainThreadService(void (*serve)());

/// Waits for the condition, and on the main thread serves others meanwhile, without the lock.
void WaitServing(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                 const std::function<bool()>& condition);

} // namespace Core
