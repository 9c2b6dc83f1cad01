#pragma once

#include <atomic>
#include <cstdint>

namespace Platform::Gx {

/// Names a piece of data for good: the same serial always means the same bytes. Never 0.
inline uint64_t NewSerial() {
    static std::atomic<uint64_t> last = 0;
    return last.fetch_add(1, std::memory_order_relaxed) + 1;
}

} // namespace Platform::Gx
