#pragma once

#include <cstdint>
#include <cstdlib>
#include <new>

/// Counts what this thread allocates with `new` from now on. It replaces that, so include this header in one
/// source file of a test program only.
class AllocationCounter {
public:
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    static constexpr bool IsAvailable = false;
#else
    static constexpr bool IsAvailable = true;
#endif

    uint64_t GetCount() const {
        return allocations - start_;
    }

    static inline thread_local uint64_t allocations = 0;

private:
    const uint64_t start_ = allocations;
};

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
// All other forms end in these. Inlined, g++ 12 would see the two halves apart.

[[gnu::noinline]] void* operator new(size_t size) {
    ++AllocationCounter::allocations;
    if (void* memory = std::malloc(size != 0 ? size : 1))
        return memory;
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
#endif
