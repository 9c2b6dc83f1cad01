#include "Platform/Random.h"

#include <cerrno>
#include <cstdlib>

#include <sys/random.h>
#include <unistd.h>

namespace Platform {

void RandomBytes(void* data, size_t size) {
    auto* next = static_cast<unsigned char*>(data);
    while (size > 0) {
        const ssize_t count = TEMP_FAILURE_RETRY(getrandom(next, size, 0));
        if (count < 0)
            std::abort(); // The system has no random source: identities would repeat.
        next += count;
        size -= static_cast<size_t>(count);
    }
}

} // namespace Platform
