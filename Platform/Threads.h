#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Platform {

/// The identity of the calling thread, never 0.
uint32_t ThreadId();

/// Names the calling thread for debuggers and process lists, which show the first 15 bytes.
void SetThreadName(std::string_view utf8);

/// Runs the function on a thread of its own, for whose end nobody waits. False when there is no thread for
/// it.
bool RunDetached(std::string name, std::function<void()> function);

/// The processors that this process may run on; at least 1.
uint32_t LogicalProcessorCount();

/// The cores that these processors belong to; at least 1.
uint32_t PhysicalCoreCount();

/// Lets the thread sleep until Nanoseconds() has reached the time.
void SleepUntil(uint64_t nanoseconds);

/// Offers the processor to other threads that are ready to run.
void YieldProcessor();

} // namespace Platform
