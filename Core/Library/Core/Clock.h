#pragma once

#include <cstdint>

namespace Core {

/// The one clock of the process, in milliseconds. It never jumps, but it wraps after 49 days: compare two of
/// its values by their difference only. It starts at 10,000, so 0 can stand for "never".
uint32_t GetMilliseconds();

} // namespace Core
