/*
 * Replaces the global new and delete with malloc and free and counts each new per thread, except
 * in builds with the address or thread sanitizer.
 */
#include "UI/Gx/AllocationCounter.h"

#include <cstdlib>
#include <new>

namespace {
thread_local uint64_t allocations = 0;
}

uint64_t AllocationCounter::CountAllocations() {
    return allocations;
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
// All other forms end in these.

void* operator new(size_t size) {
    ++allocations;
    // malloc(0) may return null, which would throw here.
    if (void* memory = std::malloc(size != 0 ? size : 1))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
#endif
