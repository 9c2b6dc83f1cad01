/*
 * Counts from the first call, whose reading becomes the start for good.
 */
#include "Core/Clock.h"

#include "Platform/Clock.h"

namespace Core {

uint32_t GetMilliseconds() {
    static const uint64_t start = Platform::Milliseconds();
    return static_cast<uint32_t>(Platform::Milliseconds() - start + 10'000);
}

} // namespace Core
