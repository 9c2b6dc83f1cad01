#pragma once

#include <cstdint>

/// Counts what this thread allocates with `new` from now on.
class AllocationCounter {
public:
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    static constexpr bool IsAvailable = false;
#else
    static constexpr bool IsAvailable = true;
#endif

    AllocationCounter() : start_(CountAllocations()) {}
    uint64_t GetCount() const {
        return CountAllocations() - start_;
    }

private:
    static uint64_t CountAllocations();

    uint64_t start_;
};
